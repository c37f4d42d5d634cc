#include "base/windows/hq_window.h"

#include <algorithm>
#include <array>

#include "base/open_base.h"
#include "core/constants.h"
#include "core/lessons.h"
#include "home/lessons.h"
#include "kit/colours.h"
#include "kit/countdown.h"
#include "kit/icon.h"
#include "kit/message_box.h"
#include "kit/open_windows.h"
#include "kit/pane.h"
#include "kit/price_button.h"
#include "player/home_base.h"
#include "player/player.h"
#include "player/wallet.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace base {

using namespace engine;
using kit::Pane, kit::Label;
using player::Player;

namespace {

using kit::CREAM, kit::GOLD, kit::GREEN, kit::RED;
using Limits = player::HomeBase::Limits;
enum { highestLevel, copies, atOnce, extensions, LIMITS };  // indexes of LIMIT_TEXTS and LIMIT
constexpr const char* LIMIT_TEXTS[LIMITS] = {"hq_param_text_1", "hq_param_text_2", "hq_param_text_3",
                                             "hq_param_text_4"};
constexpr Vec BUTTON{390, 84};
constexpr int Limits::* LIMIT[LIMITS] = {&Limits::buildingLevel, &Limits::copies, &Limits::upgradesAtOnce,
                                         &Limits::extensions};

}

static std::string limitsGain(const kit::Context& context, int building) {
  const player::HomeBase& base = context.player.homeBase;
  const player::Building& headquarters = *base.buildings.find(building);
  const int next = headquarters.level + 1;
  int useful = next;  // only the best headquarters raises a limit with every level
  while (useful < context.player.dict.headquarters.size() &&
         base.limitsWith(headquarters, useful) == base.limits())
    ++useful;
  return useful == next ? context.texts["complete_all_objectives"]
                        : core::fill(context.texts["limits_rise_at"], "##1", std::to_string(useful));
}

HQWindow::HQWindow(Parent parent, kit::Context& context, int building)
    : BuildingWindow(parent, context, building, limitsGain), profile(&room().add<Group>()) {
  context.windows.open(kit::open::Invites{.isAbove = true});
  drawLimits(Pane(room(), {532, ROOM.y - 10}, {268, ROOM.y / 2}));
  drawPlayer();
  listen<store::SettingChanged>([this](const store::SettingChanged& changed) {
    if (changed.is("premium_end") || changed.isText("username") || changed.is("avatar")) drawPlayer();
  });
  const bool isFirst = player.homeBase.count(player.edition.hqId) == 1;
  if (isFirst && row().level == 1 && !row().isUpgrading() && player.getSetting("badges") >= 5)
    guideToUpgrade(core::lesson::UPGRADE_HEADQUARTERS, context.texts["upgrade_hq"]);
}

void HQWindow::drawLimits(Pane rest) {
  constexpr float CELLS[] = {80, 0, 98, 98, 2};  // widths: picture, text, current limit, next limit, margin
  rest.frame();
  const bool isLast = home::upgradeOf(player, row()).state == home::Upgrade::last;
  const auto heads = rest.top(46).cells(CELLS);
  heads[2].write(context.texts["current"], 21, CREAM);
  if (!isLast) heads[3].inside(4).write(context.texts["next_lvl"], 21, CREAM);
  const Limits limits = player.homeBase.limits(), raised = player.homeBase.limitsWith(row(), row().level + 1);
  for (int i = 0; i < LIMITS; ++i) {
    const int now = limits.*LIMIT[i], next = raised.*LIMIT[i];
    Pane line = rest.top(84);
    auto [picture, words, present, later, edge] = line.cells(CELLS);
    if (i > 0) line.top(0).add<Picture>("gui/kit/divider-h", Vec{500, 3});
    picture.add<Picture>("gui/hq/icon-" + std::to_string(i + 1), Vec{60, 60});
    words.text(context.texts[LIMIT_TEXTS[i]],
               {.size = 23, .height = 60, .align = Align::left, .colour = CREAM});
    present.write(std::to_string(now), 34, GOLD);
    if (isLast) continue;
    later.left(0).add<Picture>("gui/kit/arrow-right", Vec{32, 33});
    later.write(std::to_string(next), 34, next > now ? GREEN : GOLD);
  }
}

void HQWindow::drawPlayer() {
  profile->clear();
  Pane rest(*profile, {324, ROOM.y - 10}, {706, ROOM.y / 2});
  rest.frame();
  rest = rest.inside(16);
  Pane head = rest.top(136, 5);
  auto& portrait = head.left(104, 14).add<kit::Avatar>(std::to_string(player.getSetting("avatar")), 104);
  if (context.windows.has<ChooseAvatar>())
    kit::onPress(context, portrait, [this] { context.windows.open(ChooseAvatar{}); });
  drawStatus(head);
  rest.top(0).add<Picture>("gui/kit/divider-h", Vec{296, 3});
  drawStatistics(rest);
}

void HQWindow::drawStatus(Pane rest) {
  const bool isPremium = player.isPremium();
  rest.top(17);
  Pane name = rest.top(28);
  if (context.windows.has<kit::open::Nickname>())
    kit::onPress(context, name.right(44).add<Picture>("gui/popups/edit-btn", Vec{44, 46}),
                 [this] { context.windows.open(kit::open::Nickname{}); });
  name.write(player.getText("username"), 27, isPremium ? GOLD : Colour{}, Align::left);
  rest.top(24).write('[' + context.texts[isPremium ? "premium_user" : "common_user"] + ']', 18,
                     isPremium ? GOLD : CREAM, Align::left);
  Pane term = rest.top(20);
  if (isPremium) {
    const player::Time days = (player.getSetting("premium_end") - player.now() + core::DAY - 1) / core::DAY;
    term.write(core::fill(context.texts["renewal_premium_short"], "##1", kit::daysText(context.texts, days)),
               17, GOLD, Align::left);
  }
  if (!context.windows.has<kit::open::Premium>()) return;
  Group& place = rest.add<Group>();
  place.scale(0.62f);
  place.add<kit::Button>(context,
                         kit::plateButton(isPremium ? context.texts["extend"] + ' ' + context.texts["premium"]
                                                    : context.texts["upgrade_status"],
                                          kit::ButtonColour::orange),
                         [this] { context.windows.open(kit::open::Premium{}); });
}

void HQWindow::drawStatistics(Pane rest) {
  rest.top(41).write(context.texts["statistics"], 24, rgb(0xDCC381));
  const std::int64_t battles = player.getSetting("battles"), wins = player.getSetting("wins");
  const std::int64_t rate = battles > 0 ? wins * 1000 / battles : 0;
  const struct {
    const char* text;
    std::int64_t value;
    Colour colour;
  } lines[] = {{"battles", battles, CREAM},
               {"wins_count", wins, GREEN},
               {"loses", player.getSetting("loses"), RED},
               {"units_destroyed", player.getSetting("units_destroyed"), CREAM},
               {"units_lost", player.getSetting("units_lost"), CREAM}};
  for (const auto& line : lines) {
    Pane value = rest.top(42);
    value.left(164).write(context.texts[line.text], 22, line.colour, Align::left);
    if (line.text == std::string_view("wins_count")) {
      const std::string share = context.texts.percent(context.texts.number(core::decimal(double(rate) / 10)));
      value.right(value.write('(' + share + ')', 23, rate < 500 ? RED : GREEN, Align::right).width, 6);
    }
    value.write(core::formatNumber(line.value), 23, {}, Align::right);
  }
}

// --- limits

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
  const int limit = player.homeBase.limits().*LIMIT[i];
  const bool isReached = present >= limit && (i != extensions || kind == 0);
  const int needed = isReached ? player.homeBase.hqLevelFor(LIMIT[i], present + 1) : 0;
  // The player can wait until a running upgrade is finished.
  const bool mayWait = isReached && i == atOnce;
  const auto wait = [this, limit] { return context.texts["building_upgrade"] + ": " + untilFree(limit); };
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
  words.text(context.texts[LIMIT_TEXTS[i]],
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
      next.price, [this, best = headquarters.id] { upgrade(best); });
}

// The time until the next upgrade can begin, if `limit` upgrades may run at once.
std::string HQLimitsWindow::untilFree(int limit) const {
  std::vector<player::Time> ends;
  for (const player::Building& building : player.homeBase.buildings)
    if (building.isUpgrading()) ends.push_back(building.time_end);
  std::ranges::sort(ends);
  const std::size_t most = std::size_t(std::max(limit, 1));
  const player::Time end = ends.size() < most ? 0 : ends[ends.size() - most];
  return kit::timeText(context.texts, std::max<player::Time>(end - player.now(), 0));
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

}
