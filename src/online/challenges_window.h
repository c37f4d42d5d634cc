// The window for battles against chosen players: past opponents, received challenges, and a field for the
// name of a player to challenge.
#pragma once
#include "api/friends.h"
#include "engine/widgets.h"
#include "kit/input_box.h"
#include "kit/pane.h"
#include "kit/window.h"

namespace online {

class ChallengesWindow : public kit::Popup {
 public:
  ChallengesWindow(engine::Parent, kit::Context&);

 private:
  void load();
  engine::ScrollView& addPanel(float x, const char* title, const char* icon);
  void fill(engine::ScrollView&, const std::vector<api::GetDuels::Duel>&, bool isOpen);
  void drawRow(kit::Pane row, const api::GetDuels::Duel&, bool isOpen);
  void search();
  void challenge(std::int64_t player, const std::string& opponent);
  engine::ScrollView *history, *active;
  kit::InputBox* name;
  kit::Button* button;  // searches for the player; hidden until the answer comes
  std::string shown;    // the server's answer that the lists show, as text
};

}
