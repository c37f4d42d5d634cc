// Notices at the base: a clan has accepted, refused or expelled the player, or has a new leader instead of the
// player, or the player has become the leader. The changes come with the player's data from the server.
#pragma once
#include "kit/context.h"

namespace clans {

class MembershipNotices : public engine::Owner {
 public:
  static constexpr int WITHDRAWN = -1;  // value of clan_id_temp after the player has withdrawn the request
  MembershipNotices(engine::App&, kit::Context&);

 private:
  struct State {
    std::int64_t player, clan, asked, leads;
  };
  State now() const;
  void compare();
  void say(const char* text);
  void tell();  // shows the waiting notice, even one of an earlier session
  kit::Context& context;
  State known;
  bool isComparing = false;
};

}
