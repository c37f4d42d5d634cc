#pragma once
#include "clans/award_claims.h"
#include "clans/founding.h"
#include "clans/membership_notices.h"

namespace clans {

// What lies behind the tabs of clans and tournaments, and the awards that they bring.
class Clans {
 public:
  Clans(engine::App&, kit::Context&, online::Lobby&, shop::Checkout&);

 private:
  AwardClaims awardClaims;
  Founding founding;
  MembershipNotices membershipNotices;
};

}
