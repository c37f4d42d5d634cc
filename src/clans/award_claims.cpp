#include "clans/award_claims.h"

#include "api/server.h"
#include "base/news.h"
#include "clans/award_window.h"

namespace clans {

namespace {

store::GoodsList goodsOf(const std::vector<api::ServerPrize>& prizes) {
  using store::Goods, api::ServerPrize;
  store::GoodsList goods;
  int medals = 0;
  for (const ServerPrize& prize : prizes) {
    if (prize.type == ServerPrize::unit) goods.push_back({Goods::unit, prize.count, prize.id});
    if (prize.type == ServerPrize::building) {
      goods.push_back({Goods::building, 1, prize.id});
      goods.push_back({Goods::buildingParts, prize.count, prize.id});
    }
    if (prize.type == ServerPrize::gadget) goods.push_back({Goods::gadget, prize.count, prize.id});
    medals += prize.type == ServerPrize::medal;
  }
  if (medals) goods.push_back({Goods::badges, medals});
  return goods;
}

}

AwardClaims::AwardClaims(engine::App& app, kit::Context& context, shop::Checkout& checkout)
    : Owner(app), context(context), checkout(checkout) {}

void AwardClaims::claimNext(kit::Group& place) {
  using namespace api;
  if (isAsking || shown) return;  // one award at a time
  constexpr engine::Ms LOOK_AGAIN = 250;
  if (context.windows.isShowingGoods())
    return void(place.after(LOOK_AGAIN, [this, &place] { claimNext(place); }));
  isAsking = true;
  const engine::Ref<kit::Group> view(place);
  context.server.ask(*this, CheckRewardsNew{}, [this, view](const Result<CheckRewardsNew>& waiting) {
    if (!waiting || waiting->rewards.empty()) return askForStage(view);
    context.server.ask(
        *this, GetRewardNew{}, [this, view, award = *waiting](const Result<GetRewardNew>& answer) {
          isAsking = false;
          if (!answer || !answer->isYes()) return;
          // Keys of the texts about the player's place, by core::Contest.
          constexpr const char* RANKED[] = {"you_ranked_royal", "you_ranked_clans", "you_ranked_superbowl",
                                            "you_ranked_best", "you_ranked_champ"};
          show(view,
               player::giveContestPrizes(context.player, award.contest, award.place, goodsOf(award.rewards)),
               RANKED[std::size_t(award.contest)], std::to_string(award.reached.value_or(award.place)));
        });
  });
}

// Also asks between two cups, because a prize of the last cup may still be due.
void AwardClaims::askForStage(engine::Ref<kit::Group> view) {
  using namespace api;
  isAsking = context.player.getSetting("tournament_active") > CupState::open ||
             context.player.getSetting("last_tournament_id");
  if (!isAsking) return;
  context.server.ask(*this, GetTournamentInfo{}, [this, view](const Result<GetTournamentInfo>& cup) {
    isAsking = false;
    // If the prize can't be saved, the player gets it later.
    std::ignore = context.player.transaction([&] {
      const int stage = cup ? takeStage(context.player, *cup) : 0;
      return stage == 0 || show(view, player::giveStagePrizes(context.player), "you_ranked_stage",
                                std::string(api::STAGES[std::size_t(stage - 1)]));
    });
  });
}

int AwardClaims::takeStage(player::Player& player, const api::GetTournamentInfo::Answer& cup) {
  const std::int64_t current = player.getSetting("tournament_id");
  std::int64_t last = player.getSetting("last_tournament_id"),
               rewarded = player.getSetting("tournament_round_award");
  if (last > current) last = current, rewarded = 0;  // that cup was held while the date was ahead
  if (!cup.won) return 0;
  for (const auto& won : *cup.won) {
    const int next = std::max(won.cup == last ? int(rewarded) + 1 : 1, won.first);
    if (won.cup < last || next > won.last) continue;
    player.setSetting("last_tournament_id", won.cup);
    player.setSetting("tournament_round_award", next);
    return next;
  }
  return 0;
}

bool AwardClaims::show(engine::Ref<kit::Group> view, const std::optional<player::PrizeBoxes>& prizes,
                       const char* banner, std::string reached) {
  if (!prizes) return false;
  if (prizes->own.empty()) return true;
  context.player.whenSaved([this, view, award = Award{*prizes, banner, std::move(reached)}] {
    engine::Stage& stage = app().stage();
    auto& placeholder = stage.add<engine::Group>();  // so that claimNext() shows no other award meanwhile
    shown = placeholder;
    const auto open = [this, view, &stage, &placeholder, award] {
      auto& window = stage.add<AwardWindow>(context, checkout, award);
      shown = window;
      window.onRemove([this, view] {
        if (view) view->after(0, [this, view] { claimNext(*view); });
      });
      window.show();
      placeholder.remove();
    };
    placeholder.after(500, [this, view, &placeholder, open] {
      if (view) return open();
      base::whenHome(placeholder, context, open);  // the player has left the base meanwhile
    });
  });
  return true;
}

}
