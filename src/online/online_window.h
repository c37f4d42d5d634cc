// Where players meet: six tabs stand beside the frame, each with a page of its own. Pages are built when the
// player first looks at them. Those of clans and tournaments live in other rooms, which enter them in the
// lobby.
#pragma once
#include "api/clans.h"
#include "api/tournaments.h"
#include "kit/window.h"
#include "online/open_army.h"
#include "online/tab_column.h"

namespace online {

class OnlineWindow;

// Lies in the middle of the frame, which reaches from -frame()/2 to +frame()/2.
class Page : public kit::Group {
 public:
  explicit Page(kit::Parent parent) : Group(parent) {}
  virtual void chosen() {}  // the player looks at it, for the first time or again
};
using MakePage = std::function<Page&(kit::Group& body, OnlineWindow&)>;
using Pages = std::array<MakePage, TABS>;  // unset: nothing is behind this tab

class OnlineWindow : public kit::Window {
 public:
  OnlineWindow(kit::Parent, kit::Context&, const Pages&, Tab first);
  void choose(Tab);
  void renew(Tab);       // it needs another page now
  void fight(OpenArmy);  // into a battle: the army comes first

  // A war or a stage of the cup has ended: prizes may wait.
  std::function<void()> turned;

 private:
  void refreshed();   // what is known of the player
  void askForNews();  // what can be fought for now
  void turn();
  void markCup();  // he is invited, or an opponent waits
  void teach();
  const Pages& pages;
  TabColumn* tabs;
  bool isTurning = false;
  std::array<Page*, TABS> built{};
  Tab current;
  bool isLeaving = false;
  engine::Task again;  // what didn't come is asked for once more
};

}
