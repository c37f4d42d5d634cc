// Adds the pages of clans, wars and the cup to the online window. Owns the objects that also work while these
// pages are closed.
#pragma once
#include "clans/award_claims.h"
#include "clans/founding.h"
#include "clans/membership_notices.h"

namespace clans {

class Clans {
 public:
  Clans(engine::App&, kit::Context&, online::Lobby&, shop::Checkout&);

 private:
  AwardClaims awardClaims;
  Founding founding;
  MembershipNotices membershipNotices;
};

}
