#include "shop/enemy_army.h"

#include <map>
#include <nlohmann/json.hpp>

#include "api/battles.h"
#include "api/text.h"
#include "kit/card.h"
#include "kit/countdown.h"
#include "kit/open_windows.h"
#include "player/player.h"
#include "player/wallet.h"
#include "store/dictionary.h"

namespace shop {

using namespace engine;
using nlohmann::json;
using store::Goods;

namespace {

constexpr int FACTORS[] = {1, 3, 5};
constexpr const char* PRICES[] = {"0.99 USD", "2.99 USD", "4.99 USD"};

std::string keyOf(int factor) { return "enemyarmyx" + std::to_string(factor); }

}

store::GoodsList EnemyArmy::times(int factor) const {
  store::GoodsList all = goods;
  for (Goods& item : all) item.number *= factor;
  return all;
}

std::optional<EnemyArmy> readEnemyArmy(player::Player& player) {
  api::LastEnemy last;
  if (!api::read(std::string_view(player.getText("last_enemy_army")), last).empty()) return {};
  EnemyArmy army;
  std::map<int, int> counts;
  for (const api::ArmyEntry& unit : last.units) {
    if (!player.dict.units.find(unit.unit)) continue;
    ++counts[unit.unit];
  }
  if (counts.empty()) return {};
  for (const auto& [id, count] : counts) army.goods.push_back({Goods::unit, count, id});

  if (const store::dict::General* leader = player.dict.generals.find(last.general.id)) {
    // A general with `isvisible` would stay forever, not for DAYS days, so the offer contains another one.
    if (leader->isvisible) {
      std::vector<const store::dict::General*> others;
      for (const store::dict::General& other : player.dict.generals)
        if (other.type == store::dict::General::silver) others.push_back(&other);
      leader = others.empty() ? nullptr : player.random.pick(others);
    }
    if (leader) army.goods.push_back(store::generalFor(EnemyArmy::DAYS, leader->id));
  }
  for (const int id : last.general.gadgets)
    if (const store::dict::Gadget* gadget = player.dict.gadgets.find(id))
      army.goods.push_back({Goods::gadget, gadget->count, gadget->id});
  return army;
}

EnemyArmyWindow::EnemyArmyWindow(Parent parent, kit::Context& context, kit::Payments& payments,
                                 EnemyArmy enemyArmy)
    : Popup(parent, context, {.frame = "gui/basescene/popup-914x711", .title = context.texts["enemy_army"]}),
      payments(payments),
      army(std::move(enemyArmy)) {
  const std::int64_t bought = context.player.getSetting("pches");
  factor = FACTORS[bought == 0 ? 0 : bought <= 4 ? 1 : 2];
  content = &body().add<Group>();
  rebuild();
}

void EnemyArmyWindow::rebuild() {
  content->clear();
  store::GoodsList units = army.times(factor);
  std::erase_if(units, [](const Goods& item) { return item.kind != Goods::unit; });
  // With many kinds of units, cards in two rows would be too small to read.
  const int count = int(units.size()), rows = count <= 14 ? 2 : count <= 24 ? 3 : 4;
  const int inRow = std::max(4, (count + rows - 1) / rows);
  const Vec pitch{544 / float(inRow), 268 / float(rows)};
  for (int i = 0; i < count; ++i) {
    auto& card = content->add<kit::Card>(context, units[std::size_t(i)]);
    kit::fitInto(card, pitch - Vec{8, 6},
                 {-408 + pitch.x * (float(i % inRow) + 0.5f), -263 + pitch.y * (float(i / inRow) + 0.5f)});
  }
  if (std::ranges::find(army.goods, Goods::gadget, &Goods::kind) != army.goods.end())
    kit::write(*content, context.texts["gadgets"], 26, {-136, 62}, CREAM, 300);
  float x = -272;
  for (const Goods& item : army.times(factor)) {
    if (item.kind == Goods::gadget) {
      auto& card = content->add<kit::Card>(context, item);
      kit::fitInto(card, {124, 124}, {x, 142});
      x += 136;
    } else if (item.kind == Goods::general) {
      auto& card = content->add<kit::Card>(
          context, kit::Card::Props{.kind = kit::Card::Props::general, .dict_id = item.id});
      kit::fitInto(card, {200, 200}, {290, -130});
      kit::write(*content, kit::daysText(context.texts, store::daysOf(item)), 28, {290, -10}, GOLD, 200);
    }
  }
  for (std::size_t i = 0; i < std::size(FACTORS); ++i) {
    auto& box = content->add<kit::Button>(context, kit::ButtonStyle{.image = {"gui/kit/check-bg"}},
                                          [this, chosen = FACTORS[i]] {
                                            factor = chosen;
                                            after(0, [this] { rebuild(); });  // rebuild() removes this button
                                          });
    box.place({200 + 90 * float(i), 70});
    if (factor == FACTORS[i]) box.add<Picture>("gui/kit/check");
    kit::write(*content, "x" + std::to_string(FACTORS[i]), 28, {200 + 90 * float(i), 116}, GOLD, 80);
  }
  auto& button =
      content->add<kit::Button>(context, priceButton(payments.priceText(keyOf(factor))), [this] { buy(); });
  button.place({290, 190});
}

void EnemyArmyWindow::buy() {
  payments.buy(
      keyOf(factor), "popup-enemy-army",
      [self = Ref<EnemyArmyWindow>(*this), &context = context, &app = app(),
       goods = army.times(factor)](bool isBought) {
        if (isBought) showGoods(context, app, goods);
        if (self && isBought) self->hide();
      },
      writeGoods(army.times(factor)));
}

void addEnemyArmyWindow(kit::Context& context, kit::Payments& payments) {
  for (std::size_t i = 0; i < std::size(FACTORS); ++i)
    payments.addProduct({keyOf(FACTORS[i]), PRICES[i]},
                        [&player = context.player, factor = FACTORS[i]](const core::Purchase& purchase) {
                          store::GoodsList goods = readGoods(purchase.goods);
                          if (goods.empty())  // it's unknown which army was bought: gives the last opponent's
                            if (const auto army = readEnemyArmy(player)) goods = army->times(factor);
                          return player.wallet.credit(goods, [&] { return addWarehouseRoom(player, goods); });
                        });
  context.windows.add<kit::open::EnemyArmy>([&](Group& view, const kit::open::EnemyArmy&) -> Node* {
    std::optional<EnemyArmy> army = readEnemyArmy(context.player);
    return army ? &view.add<EnemyArmyWindow>(context, payments, std::move(*army)) : nullptr;
  });
}

}
