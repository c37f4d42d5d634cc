// The list of the members of a clan: its three posts, the other members, and players who ask to join. Members
// with a post can accept them; the leader can also expel members. A player whose own request waits for an
// answer sees the request instead, except in the own clan.
#pragma once
#include "api/clans.h"
#include "engine/widgets.h"
#include "kit/overlays.h"
#include "kit/pane.h"

namespace clans {

class MembersList : public kit::Group {
 public:
  // Calls `changed` when the server has accepted or expelled a player.
  MembersList(kit::Parent, kit::Context&, kit::Vec size, std::function<void()> changed);
  void show(const api::GetClanFullInfo::Answer&);
  void wait();
  void fail();

 private:
  void drawHeading(kit::Group& row);
  void draw(kit::Group& row, int place);
  // Draws the victories and the buttons, and takes their room off `row`.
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
