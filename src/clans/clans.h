// Adds the pages of clans and tournaments to the online window, and owns the services behind them.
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
