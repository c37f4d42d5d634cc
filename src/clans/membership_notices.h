#pragma once
#include "kit/context.h"

namespace clans {

// Tells the player what others have decided about him: he was let into a clan, refused, has lost his place,
// or leads it now, or no longer. His refreshed data bring it; it is said as soon as he sees the base.
class MembershipNotices : public engine::Owner {
 public:
  static constexpr int WITHDRAWN = -1;  // clan_id_temp, when he himself has ended his request
  MembershipNotices(engine::App&, kit::Context&);

 private:
  struct State {
    std::int64_t player, clan, asked, leads;
  };
  State now() const;
  void compare();
  void say(const char* text);
  void tell();  // what he hasn't seen yet, if need be from the last time he played
  kit::Context& context;
  State known;
  bool isComparing = false;
};

}
