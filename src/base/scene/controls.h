// Reacts to the buttons of the base and to taps on buildings, usually by opening a window.
#pragma once
#include "base/open_base.h"
#include "base/scene/hud.h"
#include "base/scene/traffic.h"
#include "kit/open_windows.h"
#include "player/player.h"

namespace base {

class Controls : public engine::Owner {
 public:
  Controls(Site&, Hud&, Traffic&);
  // Opens the online window at `tab`. During the war for the clan's posts or the battle of the best, the
  // window may open at the page of that war instead.
  void openLobby(kit::open::OnlineWindow::Tab tab);

 private:
  void pressed(const ButtonPressed&);
  void tapped(int building);
  void speedUp(const SpeedUp&);    // asks first if few horns are left, or if the tap may be a mistake
  void spendHorn(const SpeedUp&);  // also shows the horn
  bool endWait(const SpeedUp&);
  void askForClan();  // asks the server whether the war for the clan's posts is running
  template <class Request>
  void open(const Request&);  // opens another part's window
  template <class Window, class... Building>
  void show(Building...);  // opens a window of the base

  Site& site;
  Hud& hud;
  Traffic& traffic;
  kit::Context& context;
  player::Player& player;
  engine::Task pause;  // after a tap on a resource bar, ignores further taps on the bars for 1 s
  bool hasLeadersWar = false;
};

}
