// The list of a clan's members: the leader, two deputies, the other members, and players who ask to join. The
// leader and the deputies can accept these players. The leader can also refuse them and expel members. A
// player who has asked to join a clan sees this request instead of the members. In the list of their own
// clan, they still see the members.
#pragma once
#include "api/clans.h"
#include "engine/widgets.h"
#include "kit/overlays.h"
#include "kit/pane.h"

namespace clans {

class MembersList : public kit::Group {
 public:
  // Calls `changed` when the player has accepted or expelled somebody, or has withdrawn their own request to
  // join.
  MembersList(kit::Parent, kit::Context&, kit::Vec size, std::function<void()> changed);
  void show(const api::GetClanFullInfo::Answer&);
  void wait();
  void fail();

 private:
  void drawHeading(kit::Group& row);
  void fillRow(kit::Group& row, int place);
  // Draws the victories and the buttons at the right end of `row`, and shortens `row` by their width.
  void drawWins(kit::Pane& row, const api::Member&);
  void drawButtons(kit::Pane& row, const api::Member&);
  void showRequest();
  void withdraw();
  kit::Context& context;
  const kit::Vec size;
  const std::function<void()> changed;
  engine::ListView& list;
  kit::Group* head;
  engine::Ref<kit::Spinner> spinner;
  engine::Ref<kit::Group> request;
  api::GetClanFullInfo::Answer clan;
  int post = 0;  // of the player: 1 leader, 2 and 3 deputies, 0 none
};

}
