#pragma once
#include "clans/claims.h"
#include "clans/founding.h"
#include "clans/membership.h"

namespace clans {

// What lies behind the tabs of clans and tournaments, and the awards that they bring.
class Clans {
 public:
  Clans(engine::App&, kit::Context&, online::Lobby&, shop::Provider&);

 private:
  Claims claims;
  Founding founding;
  Membership membership;
};

}
