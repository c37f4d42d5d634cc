// Notices at the base: a clan has accepted, refused or expelled the player, or the player has become the
// clan's leader or is no longer its leader. The changes come with the player's data from the server.
#pragma once
#include "kit/context.h"

namespace clans {

class MembershipNotices : public engine::Owner {
 public:
  // Value of clan_id_temp after the player has withdrawn a request to join a clan.
  static constexpr int WITHDRAWN = -1;
  MembershipNotices(engine::App&, kit::Context&);

 private:
  struct State {
    std::int64_t player, clan, requestedClan, leads;
  };
  State currentState() const;
  void compare();
  void notify(const char* text);  // once the player is at the base
  kit::Context& context;
  State lastState;
  bool isComparing = false;
};

}
