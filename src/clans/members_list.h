#pragma once
#include "api/clans.h"
#include "engine/widgets.h"
#include "kit/overlays.h"
#include "kit/pane.h"

namespace clans {

// Who belongs to a clan: its three posts, the members, and those who ask to join. Whoever holds a post takes
// them in; the leader may also send people away. A player who waits for an answer sees only that he does, but
// for the clan to which he still belongs.
class MembersList : public kit::Group {
 public:
  // `changed`: the server has accepted or expelled somebody.
  MembersList(kit::Parent, kit::Context&, kit::Vec size, std::function<void()> changed);
  void show(const api::GetClanFullInfo::Answer&);
  void wait();
  void fail();

 private:
  void drawHeading(kit::Group& row);
  void draw(kit::Group& row, int place);
  void drawWins(kit::Pane& row, const api::Member&);  // with the buttons; cuts off what they take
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
  int post = 0;  // the player's: 1 leader, 2 and 3 his deputies, 0 none
};

}
