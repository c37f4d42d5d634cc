#include "clans/award_claims.h"

#include "api/server.h"
#include "clans/award_window.h"
#include "player/device_data.h"
#include "player/records.h"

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

void AwardClaims::ask(kit::Group& place) {
  using namespace api;
  if (isAsking || shown) return;  // one award at a time
  constexpr engine::Ms LOOK_AGAIN = 250;
  if (context.windows.isShowingGoods()) return void(place.after(LOOK_AGAIN, [this, &place] { ask(place); }));
  isAsking = true;
  const engine::Ref<kit::Group> view(place);
  context.server.ask(*this, CheckRewardsNew{}, [this, view](const Result<CheckRewardsNew>& waiting) {
    if (!waiting || waiting->rewards.empty()) return askForStage(view);
    context.server.ask(
        *this, GetRewardNew{}, [this, view, award = *waiting](const Result<GetRewardNew>& given) {
          constexpr std::string_view BATTLES[] = {"royal", "clans", "superbowl", "best", "champ"};
          isAsking = false;
          if (given && given->isYes())
            payAndShow(view, BATTLES[std::size_t(award.battle)],
                       award.battle == CheckRewardsNew::Answer::champ ? 1 : award.place,
                       goodsOf(award.rewards), award.reached);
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
      return stage == 0 || payAndShow(view, "stage", stage);
    });
  });
}

namespace {

constexpr int ALL = int(std::size(api::STAGES));

std::int64_t cupNow(const player::Player& player, const api::GetTournamentInfo::Answer& cup) {
  return std::max(cup.id, player.getSetting("tournament_id"));
}

std::vector<api::GetTournamentInfo::Answer::Won> wonIn(const api::GetTournamentInfo::Answer& cup) {
  return cup.won.value_or(std::vector<api::GetTournamentInfo::Answer::Won>());
}

// The last stage of this cup for which the player was rewarded on this server. If a record names no server,
// it counts on every server, and the player gets no more prizes for earlier cups.
player::CupPrize prizeOf(const player::Player& player, std::int64_t cup) {
  player::CupPrize last{.server = player.deviceData.server, .cup = cup};
  for (const player::CupPrize& prize : player.records.cup_prizes) {
    if (prize.server == last.server && prize.cup == cup) return prize;
    if (prize.server.empty() && cup <= prize.cup) last.stage = cup < prize.cup ? ALL : prize.stage;
  }
  return last;
}

bool noteStage(player::Player& player, std::int64_t cup, int stage) {
  player::CupPrize prize = prizeOf(player, cup);
  prize.stage = stage;
  auto& prizes = player.records.cup_prizes;
  return prize.id ? prizes.update(prize) : prizes.add(prize) != 0;
}

// Takes over the settings of former versions, which stored only the last cup. Earlier cups count as fully
// rewarded. If the stored cup is in a future week, because the server's date was wrong, the current cup
// counts as not rewarded yet.
bool takeOverNote(player::Player& player, const api::GetTournamentInfo::Answer& cup) {
  const std::int64_t last = player.getSetting("last_tournament_id"), now = cupNow(player, cup);
  const int stage = int(player.getSetting("tournament_round_award"));
  std::vector<player::CupPrize> prizes;
  const auto stages = wonIn(cup);
  for (const auto& won : stages)
    if (const bool isLast = won.cup == last; isLast || won.cup < std::min(last, now))
      prizes.push_back({.server = player.deviceData.server, .cup = won.cup, .stage = isLast ? stage : ALL});
  // Former versions didn't store the server. If this server doesn't list the stage as won, the record leaves
  // `server` empty and counts for all servers.
  if (std::ranges::none_of(stages, [&](const auto& won) { return won.cup == last && won.last >= stage; }))
    prizes.push_back({.cup = std::min(last, now), .stage = last > now ? 0 : stage});
  return player.records.cup_prizes.addAll(std::move(prizes));
}

// Removes the records of cups in future weeks. These cups were played while the server's date was wrong, and
// will be played again.
bool forgetFuture(player::Player& player, std::int64_t now) {
  std::vector<int> future;
  for (const player::CupPrize& prize : player.records.cup_prizes)
    if ((prize.server == player.deviceData.server || prize.server.empty()) && prize.cup > now)
      future.push_back(prize.id);
  if (future.empty()) return true;
  player.setSetting("last_tournament_id",
                    now);  // else takeOverNote() could read the id of a removed cup later
  player.setSetting("tournament_round_award", 0);
  return player.records.cup_prizes.removeAll(future);
}

}

// If an older server doesn't list the won stages, finds them in the cup's pairs: a player who is in a pair of
// one stage has won the stage before.
int AwardClaims::takeStage(player::Player& player, const api::GetTournamentInfo::Answer& cup) {
  if (player.records.cup_prizes.empty() ? !takeOverNote(player, cup)
                                        : !forgetFuture(player, cupNow(player, cup)))
    return 0;
  const auto stages = wonIn(cup);
  for (const auto& won : stages) {
    const int next = std::max(prizeOf(player, won.cup).stage + 1, won.first);
    if (next > won.last) continue;
    if (!noteStage(player, won.cup, next)) return 0;
    player.setSetting("last_tournament_id", won.cup);
    player.setSetting("tournament_round_award", next);
    return next;
  }
  if (!stages.empty()) return 0;
  if (!cup.left || !cup.centre || cup.left->number() < 0) return 0;
  const std::int64_t id = player.getSetting("id"), known = player.getSetting("last_tournament_id");
  if (cup.id != known && cup.id != player.getSetting("tournament_id")) return 0;
  std::int64_t taken = cup.id == known ? player.getSetting("tournament_round_award") : 0;
  if (taken == 0) taken = cup.left->number();  // stages before `cup.left` get no prize
  int won = 0;
  for (const auto& stage : {*cup.left, *cup.centre})
    for (const api::CupPair& pair : stage.pairs)
      if (pair.player1 == id || pair.player2 == id) won = stage.number() + (pair.winner == id);
  const bool isNew = !cup.won && won > taken;
  // After an update, the server may list this stage as won. The saved record prevents a second reward.
  if (isNew && !noteStage(player, cup.id, int(taken + 1))) return 0;
  player.setSetting("last_tournament_id", cup.id);
  player.setSetting("tournament_round_award", taken + isNew);
  return isNew ? int(taken + 1) : 0;
}

bool AwardClaims::payAndShow(engine::Ref<kit::Group> view, std::string_view battle, int place,
                             const store::GoodsList& goods, std::optional<int> reached) {
  const auto prizes = player::giveWarPrizes(context.player, battle, place, goods);
  if (!prizes) return false;
  if (!view || prizes->own.empty()) return true;
  const Award award{*prizes, "you_ranked_" + std::string(battle),
                    battle == "stage" ? std::string(api::STAGES[std::size_t(place - 1)])
                                      : std::to_string(reached.value_or(place))};
  auto& keeper = view->add<engine::Group>();  // a placeholder, so that ask() shows no other award meanwhile
  shown = keeper;
  keeper.after(500, [this, view, &keeper, award] {
    auto& window = view->add<AwardWindow>(context, checkout, award);
    shown = window;
    window.onRemove([this, view] { view->after(0, [this, view] { ask(*view); }); });
    window.show();
    keeper.remove();
  });
  return true;
}

}
