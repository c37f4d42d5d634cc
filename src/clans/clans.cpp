#include "clans/clans.h"

#include "clans/best_page.h"
#include "clans/clan_war_page.h"
#include "clans/clans_page.h"
#include "clans/cup_page.h"
#include "clans/leaders_war_page.h"

namespace clans {

Clans::Clans(engine::App& app, kit::Context& context, online::Lobby& lobby, shop::Checkout& checkout)
    : awardClaims(app, context, checkout), founding(app, context), membershipNotices(app, context) {
  lobby.awardsMayWait = [this](kit::Group& view) { awardClaims.claimNext(view); };
  using online::OnlineWindow, online::Page, online::Tab;
  lobby.addPage(Tab::clans, [&](kit::Group& body, OnlineWindow& window) -> Page& {
    return body.add<ClansPage>(context, window, founding);
  });
  lobby.addPage(Tab::clanWar, [&](kit::Group& body, OnlineWindow& window) -> Page& {
    return body.add<ClanWarPage>(context, window);
  });
  lobby.addPage(Tab::cup, [&](kit::Group& body, OnlineWindow& window) -> Page& {
    return CupPage::make(body, context, window);
  });
  lobby.addPage(Tab::leadersWar, [&](kit::Group& body, OnlineWindow& window) -> Page& {
    return body.add<LeadersWarPage>(context, window);
  });
  lobby.addPage(Tab::best, [&](kit::Group& body, OnlineWindow& window) -> Page& {
    return body.add<BestPage>(context, window);
  });
}

}
