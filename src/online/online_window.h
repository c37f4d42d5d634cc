// The online window. It has six tabs, each with its own page. A page is built when the player first opens its
// tab. The first page is GamePage. The clans library adds the other pages (see Lobby::addPage).
#pragma once
#include "api/clans.h"
#include "api/tournaments.h"
#include "kit/window.h"
#include "online/open_army.h"
#include "online/tab_column.h"

namespace online {

class OnlineWindow;

// The page's origin is the middle of the window's frame.
class Page : public kit::Group {
 public:
  explicit Page(kit::Parent parent) : Group(parent) {}
  virtual void load() {}  // called when the page opens, and again later if the server doesn't answer
  // Controls of the first page; lessons point at them.
  const Node* start = nullptr;  // the button for a battle
  engine::Ref<Node> pen;        // beside the player's name; empty until the server has sent the name
};
using MakePage = std::function<Page&(kit::Group& body, OnlineWindow&)>;
using Pages = std::array<MakePage, TABS>;  // an empty function: the tab has no page

class OnlineWindow : public kit::Window {
 public:
  OnlineWindow(kit::Parent, kit::Context&, const Pages&, Tab first);
  void choose(Tab);
  void renew(Tab);            // removes the tab's page; a new one is built when the tab is shown
  void chooseArmy(OpenArmy);  // opens the scene in which the player chooses an army
  // Marks the clans' tab if somebody asks to join the player's clan and waits for the player's answer.
  void markClans(const api::GetClanFullInfo::Answer& own);

  // Called after news about a war or the cup: prizes may be waiting.
  std::function<void()> awardsMayWait = [] {};

 private:
  void updateTabs();
  void askAboutEvents();
  void renewAll();
  void markCup();  // marks the cup's tab if the player can apply or has an opponent to beat
  void teach();
  void say(int lesson);
  const Pages& pages;
  TabColumn* tabs;
  bool isRenewing = false;
  std::array<Page*, TABS> built{};
  Tab current;
  bool isLeaving = false;
  engine::Task retry;  // asks again for answers that didn't come
};

}
