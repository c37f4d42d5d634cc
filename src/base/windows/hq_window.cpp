#include "base/windows/hq_window.h"

#include "base/open_base.h"
#include "base/windows/limit_windows.h"
#include "core/lessons.h"
#include "kit/colours.h"
#include "kit/countdown.h"
#include "kit/icon.h"
#include "kit/open_windows.h"
#include "kit/pane.h"
#include "player/home_base.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace base {

using namespace engine;
using kit::Pane;

namespace {
using kit::CREAM, kit::GOLD, kit::GREEN, kit::RED;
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
  const auto draw = [this, &limits = room().add<Group>()] {
    limits.clear();
    drawLimits(Pane(limits, {532, ROOM.y - 10}, {268, ROOM.y / 2}));
  };
  draw();
  onNewLevel(draw);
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
  if (!isLast) {
    heads[1].write(context.texts["hq_upgrade_header"], 21, CREAM, Align::left);
    heads[3].inside(4).write(context.texts["next_lvl"], 21, CREAM);
  }
  const auto limits = player.homeBase.limits(), raised = player.homeBase.limitsWith(row(), row().level + 1);
  for (int i = 0; const HQLimit& limit : HQ_LIMITS) {
    const int now = limits.*limit.value, next = raised.*limit.value;
    Pane line = rest.top(84);
    auto [picture, words, present, later, edge] = line.cells(CELLS);
    if (i++ > 0) line.top(0).add<Picture>("gui/kit/divider-h", Vec{500, 3});
    picture.add<Picture>("gui/hq/icon-" + std::to_string(i), Vec{60, 60});
    words.text(context.texts[limit.text], {.size = 23, .height = 60, .align = Align::left, .colour = CREAM});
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
  place.add<kit::Button>(
      context,
      kit::plateButton(context.texts[isPremium ? "extend" : "upgrade_status"], kit::ButtonColour::orange),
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

}
