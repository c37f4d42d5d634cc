// The online window: six tabs, each with a page of its own. A page is built when it is first opened. The
// clans library adds the pages of clans and tournaments to the lobby.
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
  virtual void chosen() {}  // the page was opened, for the first time or again
};
using MakePage = std::function<Page&(kit::Group& body, OnlineWindow&)>;
using Pages = std::array<MakePage, TABS>;  // an empty function: the tab has no page

class OnlineWindow : public kit::Window {
 public:
  OnlineWindow(kit::Parent, kit::Context&, const Pages&, Tab first);
  void choose(Tab);
  void renew(Tab);       // replaces the tab's page
  void fight(OpenArmy);  // opens the scene in which the player chooses an army

  // Called when a war or a stage of the cup has ended: prizes may be waiting then.
  std::function<void()> turned;

 private:
  void refreshed();
  void askForNews();
  void turn();
  void markCup();  // marks the cup's tab if the player is invited or an opponent is waiting
  void teach();
  const Pages& pages;
  TabColumn* tabs;
  bool isTurning = false;
  std::array<Page*, TABS> built{};
  Tab current;
  bool isLeaving = false;
  engine::Task again;  // asks again for answers that didn't come
};

}
