#include "base/windows/limit_windows.h"

#include <algorithm>
#include <array>
#include <map>

#include "base/open_base.h"
#include "base/windows/trade_window.h"
#include "core/constants.h"
#include "core/format.h"
#include "core/lessons.h"
#include "home/deals.h"
#include "home/lessons.h"
#include "kit/colours.h"
#include "kit/icon.h"
#include "kit/message_box.h"
#include "kit/press.h"
#include "kit/price_button.h"
#include "kit/sounds.h"
#include "player/army.h"
#include "store/dictionary.h"

namespace base {

using namespace engine;
using kit::Pane;
using player::Player;

namespace {

using kit::CREAM, kit::GOLD, kit::RED;
enum { highestLevel, copies, atOnce, extensions, LIMITS };  // indexes of HQ_LIMITS
constexpr Vec BUTTON{390, 84};
constexpr int PLACES = 4, LEVELS_FOR_ONE = 10;  // one more warehouse for every ten levels of the headquarters

}

// --- headquarters

HQLimitsWindow::HQLimitsWindow(Parent parent, kit::Context& context, int kind, int hqLevel)
    : Popup(parent, context,
            {.frame = "gui/building/building-popup", .title = context.texts["limit_reached"]}),
      player(context.player),
      kind(kind),
      hqLevel(hqLevel),
      content(&body().add<Group>()) {
  rebuild();
  listen<store::Changed<player::Building>>([this](const store::Changed<player::Building>&) { rebuild(); });
  closed = [&bus = app().bus, &player = player] {
    home::teachIfDue(bus, player, core::lesson::UPGRADE_HEADQUARTERS, home::Due::inTurn);
  };
}

// The player's present value for each limit.
static std::array<int, LIMITS> countPresent(const Player& player, int kind) {
  std::array<int, LIMITS> present{0, player.homeBase.count(kind), player.homeBase.upgradesRunning(),
                                  int(player.getSetting("base_location_size")) - 1};
  for (const player::Building& building : player.homeBase.buildings)
    present[highestLevel] = std::max(present[highestLevel], building.level);
  if (!kind)
    for (int id = core::ARTILLERY_FACTORY; id <= core::RAILWAY_STATION; ++id)
      present[copies] = std::max(present[copies], player.homeBase.count(id));
  return present;
}

constexpr float LIMIT_CELLS[] = {86, 0, 110, 50, 110, 20};  // widths of the columns; 0: the rest of the row

void HQLimitsWindow::rebuild() {
  content->clear();
  Pane rest(*content, {830, 532}, {0, 30});
  const auto heads = rest.top(44).cells(LIMIT_CELLS);
  heads[1].write(context.texts.withColon("reason"), 23, CREAM, Align::left);
  heads[2].write(context.texts["you_hq"], 23, CREAM);
  heads[4].write(context.texts["allowed"], 23, CREAM);
  const std::array<int, LIMITS> present = countPresent(player, kind);
  for (int i = 0; i < LIMITS; ++i) drawRow(rest.top(72, 8), i, present[std::size_t(i)]);
  addOffers(rest);
}

void HQLimitsWindow::drawRow(Pane row, int i, int present) {
  const int limit = player.homeBase.limits().*HQ_LIMITS[i].value;
  const bool isReached = present >= limit && (i != extensions || kind == 0);
  const int needed = isReached ? player.homeBase.hqLevelFor(HQ_LIMITS[i].value, present + 1) : 0;
  // The player can wait until a running upgrade is finished.
  const bool mayWait = isReached && i == atOnce;
  const auto wait = [this, limit] {
    return context.texts.withColon("building_upgrade") + ' ' + untilFree(limit);
  };
  row.darken();
  auto [picture, words, now, arrow, allowed, edge] = row.cells(LIMIT_CELLS);
  picture.add<Picture>("gui/hq/icon-" + std::to_string(i + 1), Vec{58, 58});
  if (mayWait || needed) {
    auto& help = words.bottom(36).write(
        mayWait ? wait() : core::fill(context.texts["hq_level_needed_short"], "##1", std::to_string(needed)),
        20, GOLD, Align::left);
    if (mayWait)
      help.listen<core::SecondTicker>([&help, wait](const core::SecondTicker&) { help.setText(wait()); });
  }
  words.text(context.texts[HQ_LIMITS[i].text],
             {.size = 24, .align = Align::left, .colour = isReached ? RED : CREAM});
  now.write(std::to_string(present), 34, isReached ? RED : GOLD);
  arrow.add<Picture>(present < limit ? "gui/kit/arrow-right" : "gui/kit/lock", Vec{32, 0});
  allowed.write(std::to_string(limit), 34, GOLD);
}

// What the player can do about the limits: build another headquarters, or upgrade the best one.
void HQLimitsWindow::addOffers(Pane rest) {
  const player::Building& headquarters = *player.homeBase.bestHeadquarters();
  const home::Upgrade next = home::upgradeOf(player, headquarters);
  Pane reason = rest.top(68);
  if (headquarters.level < hqLevel)
    reason.write(core::fill(context.texts["hq_level_needed_short"], "##1", std::to_string(hqLevel)), 26, RED);
  const int kindOfHQ = player.edition.hqId;
  rest.left(rest.width() / 2)
      .add<kit::PriceButton>(context,
                             kit::PriceStyle{.size = BUTTON,
                                             .words = context.texts["build_hq"],
                                             .colour = kit::ButtonColour::blue,
                                             .checksMoney = false},  // Placement::begin() checks the money
                             player.homeBase.priceOfNext(kindOfHQ), [this, kindOfHQ] {
                               closed = [&bus = app().bus, kindOfHQ] { bus.send(NewBuilding{kindOfHQ}); };
                               hide();
                             });
  rest.add<kit::PriceButton>(
      context,
      kit::PriceStyle{.size = BUTTON, .words = context.texts["upgrade"], .isOpen = next.isAvailable()},
      next.priceIfAny(), [this, best = headquarters.id] { upgrade(best); });
}

// The time until the next upgrade can begin, if `limit` upgrades may run at once.
std::string HQLimitsWindow::untilFree(int limit) const {
  std::vector<player::Time> ends;
  for (const player::Building& building : player.homeBase.buildings)
    if (building.isUpgrading()) ends.push_back(building.time_end);
  std::ranges::sort(ends);
  const std::size_t most = std::size_t(std::max(limit, 1));
  const player::Time end = ends.size() < most ? 0 : ends[ends.size() - most];
  return core::clockText(std::max<player::Time>(end - player.now(), 0));
}

void HQLimitsWindow::upgrade(int headquarters) {
  const player::Building* building = player.homeBase.buildings.find(headquarters);
  if (!building || closing()) return;
  const home::Upgrade next = home::upgradeOf(player, *building);
  if (!next.isAvailable()) return;
  kit::askToPay(context, app(),
                {.title = player.dict.buildings[building->dict_building_id].name.text,
                 .price = next.price,
                 .agreed = [self = Ref<HQLimitsWindow>(*this), headquarters] {
                   if (self && home::startUpgrade(self->player, headquarters)) self->hide();
                 }});
}

// --- warehouses

WarehousesWindow::WarehousesWindow(Parent parent, kit::Context& context, bool isOverview)
    : Popup(parent, context,
            {.frame = "gui/building/building-popup",
             .title = context.texts[isOverview ? "your_wh" : "wh_are_full"]}),
      player(context.player) {
  const std::vector<const player::Building*> owned = player.homeBase.warehouses();
  Pane shelf(body(), {860, 420});
  for (int i = 0; i < PLACES; ++i)
    place(shelf.left(206, 12), i + 1, i < int(owned.size()) ? owned[std::size_t(i)] : nullptr);
  kit::write(body(),
             context.texts.withColon("total_wh_capacity") + ' ' +
                 core::formatNumber(player.homeBase.warehouseSpace().total),
             28, {0, isOverview ? 262.f : 246.f}, CREAM);
  if (!isOverview) kit::write(body(), context.texts["sold_units_make_room"], 22, {0, 282}, CREAM, 820);
}

void WarehousesWindow::place(Pane rest, int number, const player::Building* building) {
  rest.frame();
  rest = rest.inside(8);
  rest.top(60).write(std::string(player.dict.buildings[core::WAREHOUSE].name) + ' ' + std::to_string(number),
                     23, building ? Colour{} : rgb(0x9C9878));
  Pane foot = rest.bottom(112), middle = rest.top(176);
  auto& picture = middle.fit<Picture>(
      "buildings-upg-screen/" +
      (building ? std::string(kit::buildingPicture(player.dict, core::WAREHOUSE, building->level))
                : "box-storage"));

  const auto limit = player.homeBase.warehouseSpace();
  const auto offer = [&](const char* sign, store::Price price, std::function<void()> action) {
    foot.add<kit::PriceButton>(context, kit::PriceStyle{.size = {190, 62}, .sign = sign}, price,
                               [this, action = std::move(action)] {
                                 if (!closing()) action();
                               });
  };
  const auto tell = [&](std::string words) { foot.text(words, {.size = 20, .colour = CREAM}); };

  if (!building) {
    if (number <= limit.maxNumber) {
      offer("gui/building/build-icon-green", player.homeBase.priceOfNext(core::WAREHOUSE), [this] {
        closed = [&bus = app().bus] { bus.send(NewBuilding{core::WAREHOUSE}); };
        hide();
      });
    } else {
      picture.look.saturation = 0;
      middle.add<Picture>("gui/kit/lock");
      tell(core::fill(context.texts["hq_level_needed_short"], "##1",
                      std::to_string((number - 1) * LEVELS_FOR_ONE)));
    }
    return;
  }
  rest.top(30).write(context.texts.numbered("level", building->level), 22, CREAM);
  rest.write(core::formatNumber(player.dict.storage.level(building->level).capacity), 38, GOLD);
  const home::Upgrade next = home::upgradeOf(player, *building);
  if (next.state == home::Upgrade::running) return tell(context.texts["building_upgrade"]);
  if (next.state == home::Upgrade::last) return tell(context.texts["limit_reached"]);
  if (next.state == home::Upgrade::levelNeeded)  // not every kind of factory counts, so this names one
    return tell(context.texts.withColon("required") + ' ' + player.dict.buildings[limit.factory].name.text +
                ", " + context.texts.numbered("level", building->level + 1));
  offer("gui/basescene/upgrade-arrow", next.price, [this, id = building->id] {
    if (home::startUpgrade(player, id)) hide();
  });
}

// --- too many units

ExcessWindow::ExcessWindow(Parent parent, kit::Context& context)
    : Popup(parent, context,
            {.frame = "gui/building/building-popup",
             .title = context.texts["wh_are_full"],
             .hideCloseButton = true}),
      player(context.player) {
  used = &kit::write(body(), "", 28, {0, -210}, CREAM);
  list = &body().add<ScrollView>(Vec{860, 400}, ScrollStyle{.across = true});
  list->y = 30;
  const kit::RichStyle words{.size = 25, .width = 540, .height = 60, .colour = CREAM};
  body().add<kit::RichText>(context.texts["tap_to_sell"], words).place({-150, 268});
  const auto decideLater = [this] {
    closed = [&context = this->context] {
      context.windows.currentView().add<WarehousesWindow>(context, true);
    };
    hide();
  };
  auto& later = body().add<kit::Button>(
      context, kit::plateButton(context.texts["your_wh"], kit::ButtonColour::blue), decideLater);
  later.place({280, 264});
  markHarmless(later);
  kit::backKeyPresses(context, later, decideLater);
  rebuild();
  listen<store::Changed<player::Unit>>([this](const store::Changed<player::Unit>&) { rebuild(); });
  listen<store::Changed<player::Building>>([this](const store::Changed<player::Building>&) { rebuild(); });
}

void ExcessWindow::rebuild() {
  const auto limit = player.homeBase.warehouseSpace();
  used->setText(context.texts.withColon("total_wh_capacity") + ' ' + std::to_string(limit.used) + '/' +
                std::to_string(limit.total));
  std::map<int, int, std::greater<>> army;
  for (const player::Unit& unit : player.army.units)
    if (unit.status == player::Unit::ready) ++army[unit.dict_unit_id];
  list->content().clear();
  Pane columns(*list), column = columns;
  const float gap = army.size() > 10 ? 24 : 6;  // half of the fifth column shows that the list goes on
  int place = 0;
  for (const auto& [id, count] : army) {
    if (place++ % 2 == 0) column = columns.left(166, gap);
    Group& card = column.top(190, 10).add<Group>();
    card.add<Picture>("gui/kit/card-bg-small", Vec{166, 190});
    Pane rest(card, {146, 170});
    rest.top(22).write(player.dict.units[id].name, 20);
    rest.bottom(30).write(std::to_string(count), 28, GOLD, Align::right);
    rest.inside(0, 4).fit<kit::Icon>(context, kit::Icon::unit, id,
                                     kit::IconStyle{.mode = kit::IconMode::big});
    card.onTap([this, id](const Tap&) {
      context.sounds.click();
      parent()->add<TradeWindow>(context, TradeWindow::sell, id);
      return true;
    });
  }
  list->returnToEnd();  // the last column has been sold
  if (limit.free >= 0 || army.empty()) hide();
}

}
