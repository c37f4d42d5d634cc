#include "player/prizes.h"

#include <algorithm>
#include <iterator>
#include <limits>

#include "core/tuning.h"
#include "player/home_base.h"
#include "player/offers.h"
#include "player/player.h"
#include "player/wallet.h"
#include "store/dictionary.h"

namespace player {

bool givePrize(Player& player, Goods prize, const std::function<bool()>& extraSteps) {
  if (player.isPremium()) prize.number *= 2;
  return player.wallet.credit({prize}, extraSteps);
}

bool giveBattlePrizes(Player& player, const BattleSuccess& battle) {
  player.addSettingValue("prize_turns", turnsForBattle(player));
  if (!battle.isWon) return true;
  // With these two settings, the base gives the steel and the clan's prize.
  player.addSettingValue("net_reward", 1);
  // A player who joins a clan later gets its prize only once.
  const std::int64_t waiting = player.getSetting("clan_id") > 0 ? player.getSetting("upclan") : 0;
  if (!battle.isHunt) return battle.isChosenOpponent || player.setSetting("upclan", waiting + 1);
  const int building = int(player.getSetting("zevo_building"));  // of a monument, another one each day
  if (building <= 0) return true;
  player.setSetting("show_pieces", building);
  return player.wallet.credit({{Goods::buildingParts, 1, building}});
}

// --- prize wheels

int turnsForBattle(const Player& player) { return player.getSetting("today_wins") == 1 ? 2 : 1; }

Wheel drawBattleWheel(Player& player) {
  if (player.getSetting("prize_seed") == 0)
    player.setSetting("prize_seed", player.random.whole(1, std::numeric_limits<int>::max()));
  engine::Random random(std::uint64_t(player.getSetting("prize_seed")));
  const core::Tuning::NetPrizes& table = player.tuning.net_prizes;
  const int level = player.homeBase.hqLevel();
  GoodsList pool;  // one entry for each per cent of probability
  const auto fill = [&](const core::Tuning::NetPrizes::Share& share, Goods::Kind kind, int times) {
    if (share.num * times > 0)
      pool.insert(pool.end(), std::size_t(share.prob), Goods{.kind = kind, .number = share.num * times});
  };
  fill(table.recruits, Goods::soldiers, level);
  fill(table.steel, Goods::steel, level);
  fill(table.coins, Goods::balance, level);
  fill(table.medals, Goods::badges, 1);
  for (const auto& units : table.ids)
    if (level >= units.from && (units.to == 0 || level <= units.to))
      for (int i = 0; i < table.units.prob; ++i)
        pool.push_back({.kind = Goods::unit,
                        .number = table.units.num,
                        .id = units.units[std::size_t(i) % units.units.size()]});

  GoodsList prizes{random.pick(pool)};
  while (prizes.size() < Wheel::SIZE) {
    std::erase_if(pool, [&](const Goods& entry) { return entry == prizes.back(); });
    prizes.push_back(pool.empty() ? random.pick(prizes) : random.pick(pool));
  }
  std::swap(prizes.front(), prizes[Wheel::STOP]);
  return {prizes};
}

bool turnBattleWheel(Player& player, const Wheel& wheel) {
  const std::int64_t turns = player.getSetting("prize_turns");
  return turns > 0 && givePrize(player, wheel.won(), [&] {
           return player.setSetting("prize_turns", turns - 1) && player.setSetting("prize_seed", 0);
         });
}

static Wheel drawGadgets(Player& player, GadgetBox box) {
  GoodsList kinds, pool;
  for (const dict::Gadget& gadget : player.dict.gadgets)
    if (gadget.type == 3 - int(box))  // in the dictionary, 1 is golden
      kinds.push_back({Goods::gadget, gadget.count, gadget.id});
  if (kinds.empty()) return {};
  while (pool.size() <= 100) pool.insert(pool.end(), kinds.begin(), kinds.end());
  Wheel wheel;
  while (wheel.prizes.size() < Wheel::SIZE) {
    const auto drawn = pool.begin() + player.random.whole(0, int(pool.size()) - 1);
    wheel.prizes.push_back(*drawn);
    pool.erase(drawn);
  }
  return wheel;
}

Price priceOf(const Player& player, GadgetBox box) {
  return {player.tuning.gadgets_price[std::size_t(box)], Currency::badges};
}

std::vector<Wheel> buyGadgetBox(Player& player, GadgetBox box) {
  constexpr int TURNS = 3;
  std::vector<Wheel> wheels;
  GoodsList won;
  for (int turn = 0; turn < TURNS; ++turn) {
    wheels.push_back(drawGadgets(player, box));
    if (wheels.back().prizes.empty()) return {};
    won.push_back(wheels.back().won());
  }
  const bool isBought =
      player.wallet.settle({priceOf(player, box), won}, [&] { return player.requestBackup(); });
  return isBought ? wheels : std::vector<Wheel>();
}

std::optional<Wheel> giveGoldenGadget(Player& player) {
  const Wheel wheel = drawGadgets(player, GadgetBox::golden);
  if (wheel.prizes.empty() || !player.wallet.credit({wheel.won()})) return {};
  return wheel;
}

GoodsList buyPrizeBox(Player& player) {
  const dict::Product* box = player.offers.getProduct("box_pack");
  if (!box) return {};
  // The chance of medals is 100 % in the first box, 33 % in the next nine, and 10 % in later ones.
  const std::int64_t number = player.getSetting("main_shop_counter");
  const int medals = number <= 1    ? 100
                     : number <= 10 ? 33
                                    : 10,
            coins = number <= 10 ? 66 : 55, roll = player.random.whole(1, 100);
  GoodsList prizes{roll <= medals  ? Goods{Goods::badges, 10}
                   : roll <= coins ? Goods{Goods::balance, 1000}
                                   : Goods{Goods::steel, 1000}};
  prizes.push_back(
      {Goods::gadget, 10, player.random.pick(std::vector<int>{4, 10, 11, 17, 18, 22, 26, 27, 31, 32})});
  std::vector<int> tanks = player.tuning.rare_tanks[0], generals;
  tanks.insert(tanks.end(), player.tuning.rare_tanks[1].begin(), player.tuning.rare_tanks[1].end());
  if (!tanks.empty()) prizes.push_back({Goods::unit, 5, player.random.pick(tanks)});
  for (const dict::General& general : player.dict.generals)
    if (general.type == dict::General::silver) generals.push_back(general.id);
  if (!generals.empty()) prizes.push_back(store::generalFor(1, player.random.pick(generals)));
  const bool isBought = player.wallet.settle({priceOf(*box), prizes}, [&] {
    return player.addSettingValue("main_shop_counter", 1) && player.setSetting("show_tanks_offer", 1) &&
           player.requestBackup();
  });
  return isBought ? prizes : GoodsList();
}

// --- two boxes of prizes

GoodsList drawPrizes(Player& player, const core::Prizes& prizes, const GoodsList& remote) {
  using Item = core::PrizeItem;
  GoodsList goods;
  const auto resource = [&](Item::Kind kind, int number) {
    static constexpr std::pair<Item::Kind, Goods::Kind> RESOURCES[] = {{Item::badge, Goods::badges},
                                                                       {Item::coin, Goods::balance},
                                                                       {Item::steel, Goods::steel},
                                                                       {Item::soldier, Goods::soldiers},
                                                                       {Item::horn, Goods::horns}};
    for (const auto& [item, good] : RESOURCES)
      if (item == kind) goods.push_back({good, number});
  };
  // Returns the item's id. If the item has none, returns the id of a random row of its type.
  const auto row = [&](const auto& table, const Item& item) {
    if (item.id) return item.id;
    std::vector<int> ids;
    for (const auto& candidate : table)
      if (candidate.type == item.type) ids.push_back(candidate.id);
    return ids.empty() ? 0 : player.random.pick(ids);
  };
  const auto add = [&](Goods::Kind kind, int number, int id) {
    if (id) goods.push_back({kind, number, id});
  };
  for (const Item& item : prizes) switch (item.kind) {
      case Item::gadget:
        add(Goods::gadget, item.num, row(player.dict.gadgets, item));
        break;
      case Item::general:
        add(Goods::general, item.num * player.tuning.generals_active_time, row(player.dict.generals, item));
        break;
      case Item::unit:
        add(Goods::unit, item.num, row(player.dict.units, item));
        break;
      case Item::rare_tank: {
        if (item.rare.empty()) break;
        const std::size_t level = std::size_t(player.random.pick(item.rare));
        if (level >= 1 && level <= player.tuning.rare_tanks.size())
          add(Goods::unit, item.num, player.random.pick(player.tuning.rare_tanks[level - 1]));
        break;
      }
      case Item::remote:  // a newer server can also give goods that this game doesn't know
        std::ranges::copy_if(remote, std::back_inserter(goods),
                             [&](const Goods& one) { return player.wallet.isValid(one); });
        break;
      case Item::random:
        if (!item.among.empty()) resource(player.random.pick(item.among), item.num);
        break;
      default:
        resource(item.kind, item.num);
    }
  return goods;
}

static PrizeBoxes drawBoxes(Player& player, const core::Prizes& table, const GoodsList& remote = {}) {
  return {drawPrizes(player, table, remote), drawPrizes(player, table, remote)};
}

static std::optional<PrizeBoxes> give(Player& player, const PrizeBoxes& boxes) {
  GoodsList all = boxes.own;
  if (player.isPremium()) all.insert(all.end(), boxes.premium.begin(), boxes.premium.end());
  return player.wallet.credit(all) ? std::optional(boxes) : std::nullopt;
}

PrizeBoxes drawDailyPrizes(Player& player) { return drawBoxes(player, player.tuning.daily_prizes); }

std::optional<PrizeBoxes> giveDailyPrizes(Player& player, const GoodsList& reward) {
  PrizeBoxes boxes = drawDailyPrizes(player);
  for (GoodsList* box : {&boxes.own, &boxes.premium}) box->insert(box->begin(), reward.begin(), reward.end());
  return give(player, boxes);
}

std::optional<PrizeBoxes> giveTopPrizes(Player& player, int tier) {
  core::Prizes table;  // of this tier and all lower ones
  for (std::size_t i = std::size_t(tier - 1); i < player.tuning.top_prizes.size(); ++i)
    table.insert(table.end(), player.tuning.top_prizes[i].begin(), player.tuning.top_prizes[i].end());
  return give(player, drawBoxes(player, table));
}

std::optional<PrizeBoxes> giveContestPrizes(Player& player, core::Contest contest, int place,
                                            const GoodsList& remote) {
  const std::vector<core::Prizes>& places = player.tuning.contest_prizes[std::size_t(contest)];
  PrizeBoxes boxes;
  if (place <= int(places.size())) boxes = drawBoxes(player, places[std::size_t(place) - 1], remote);
  constexpr int CHAMPION = 2;  // id in the dictionary table `rewards`
  if (contest == core::Contest::cup) boxes.own.push_back({Goods::reward, 1, CHAMPION});
  return give(player, boxes);
}

std::optional<PrizeBoxes> giveStagePrizes(Player& player) {
  return give(player, drawBoxes(player, player.tuning.stage_prizes));
}

}
