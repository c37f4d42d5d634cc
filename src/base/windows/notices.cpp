#include "base/windows/notices.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "home/economy.h"
#include "home/orders.h"
#include "kit/colours.h"
#include "kit/countdown.h"
#include "kit/icon.h"
#include "kit/tutor.h"
#include "player/army.h"
#include "player/building_kind.h"
#include "player/home_base.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace base {

using namespace engine;
using kit::TextShadow;

namespace {

using kit::CREAM, kit::GOLD, kit::GREEN;

kit::PopupStyle small(std::string title) {
  return {.frame = "gui/popups/popup-small", .frameSize = {570, 469}, .title = std::move(title)};
}

// The field for the message and the button below it.
void furnish(kit::Popup& window, kit::Context& context) {
  window.body().add<Picture>("gui/popups/popup-small-bg", Vec{522, 252}).y = -22;
  auto& ok = window.body().add<kit::Button>(context, kit::plateButton(context.texts["ok"]),
                                            [&window] { window.hide(); });
  ok.y = 164;
  window.answersAtOnce(ok);
}

double rounded(double value) { return std::round(value * 10) / 10; }

}

UpgradeCompletedWindow::UpgradeCompletedWindow(Parent parent, kit::Context& context, int building)
    : Popup(parent, context, small(context.texts["congratulations"])) {
  furnish(*this, context);
  const player::Player& player = context.player;
  const player::Building& row = *player.homeBase.buildings.find(building);
  body()
      .add<kit::RichText>(std::string(player.dict.buildings[row.dict_building_id].name) + ' ' +
                              context.texts["was_upgraded_text"] + "\n@" +
                              context.texts.numbered("level", row.level) + '@',
                          kit::RichStyle{.size = 27, .width = 480, .height = 84, .colour = CREAM})
      .y = -96;

  float y = -16;
  const auto line = [&](const char* icon, const char* text, double now, double before) {
    std::string more = context.texts.number(core::decimal(rounded(std::max(now - before, 0.0))));
    more.insert(0, 1, '+');
    body().add<Picture>(std::string("gui/building/upgrade-popup-icon-") + icon, Vec{52, 52}).place({-222, y});
    auto& words = body().add<TextShadow>(context.texts[text],
                                         TextStyle{.size = 25, .colour = CREAM, .align = Align::left});
    words.place({-184, y});
    words.fit(210);
    auto& value = body().add<TextShadow>(context.texts.number(core::decimal(rounded(now))),
                                         TextStyle{.size = 32, .colour = GOLD, .align = Align::right});
    value.place({148, y});
    body()
        .add<TextShadow>(more, TextStyle{.size = 26, .colour = GREEN, .align = Align::left})
        .place({164, y});
    y += 68;
  };
  const int before = std::max(row.level - 1, 1);
  const player::BuildingRole role = player::roleOf(row.dict_building_id);
  if (role == player::BuildingRole::oilRig) {
    const auto &now = player.dict.pump_price.level(row.level), &old = player.dict.pump_price.level(before);
    line("speed", "production_speed", now.oil_fill_speed, old.oil_fill_speed);
    line("capacity", "oil_reserve", now.oil_store_limit, old.oil_store_limit);
  } else if (role == player::BuildingRole::station) {
    line("weight", "income_value_rw", player.dict.railway.level(row.level).resource_total_count,
         player.dict.railway.level(before).resource_total_count);
  }
}

// The news appear side by side, one after another.
CongratulationWindow::CongratulationWindow(Parent parent, kit::Context& context,
                                           const kit::open::Congratulation& notice)
    : Popup(parent, context, small(context.texts["congratulations"])) {
  furnish(*this, context);
  const player::Player& player = context.player;
  std::string words;
  if (notice.subject == kit::open::Congratulation::researched) {
    const store::dict::Research& research = player.dict.research[notice.id];
    words = context.texts["researched"] + "\n@" + std::string(research.name) + '@';
    for (const store::dict::Unit* unit : home::unlockedBy(player, research.id))
      if (blocks.size() < 3)
        addBlock(unit->name)
            .add<kit::Icon>(context, kit::Icon::unit, unit->id, kit::IconStyle{.mode = kit::IconMode::big});
    if (blocks.empty()) addBlock(research.name).add<kit::Icon>(context, kit::Icon::research, research.id);
  } else {
    const int level = notice.level;
    const bool isHQ = notice.id == player.edition.hqId;
    words = context.texts[isHQ ? "hq_upgraded" : "lab_upgraded"] + "\n@" +
            context.texts.numbered("level", level) + '@';
    if (isHQ) {
      // Of all headquarters together.
      const player::HomeBase::HQLimits limits = player.homeBase.calcHQLimits();
      const std::tuple<int, const char*, int> news[] = {
          {1, "hq_param_text_1", limits.building_max_upgrade},
          {3, "hq_param_text_3", limits.buiding_at_the_same_time},
          {4, "hq_param_text_4", limits.base_expansion}};
      for (const auto& [icon, text, value] : news) {
        Group& block = addBlock(context.texts[text]);
        block.add<Picture>("gui/hq/icon-" + std::to_string(icon), Vec{58, 58}).x = -30;
        block.add<TextShadow>(std::to_string(value), TextStyle{.size = 40, .colour = GOLD}).x = 34;
      }
    } else {
      for (const store::dict::Research& research : player.dict.research)
        if (research.level == level && blocks.size() < 2)
          addBlock(research.name).add<kit::Icon>(context, kit::Icon::research, research.id);
      if (blocks.empty()) {  // no new research, but all research is faster
        const double more = player::HomeBase::calcBuildingLevel(level - 1).percentNext;
        Group& block = addBlock(context.texts["boost_research"]);
        block.add<Picture>("gui/building/upgrade-popup-icon-speed", Vec{58, 58}).x = -46;
        block
            .add<TextShadow>('+' + context.texts.percent(context.texts.number(core::decimal(more))),
                             TextStyle{.size = 36, .colour = GOLD})
            .x = 30;
      }
    }
  }
  body()
      .add<kit::RichText>(words, kit::RichStyle{.size = 27, .width = 490, .height = 70, .colour = CREAM})
      .y = -106;
  arrange();
}

Group& CongratulationWindow::addBlock(const std::string& caption) {
  Group& block = body().add<Group>();
  blocks.push_back(&block);
  block.add<Picture>("gui/kit/card-bg-small", BLOCK);
  TextStyle style{.size = 20, .colour = CREAM, .lineHeight = 0.95f};
  style.size = kit::fittingSize(app(), caption, style, {BLOCK.x - 28, 44}, 11);
  block.add<TextShadow>(kit::wrap(app(), caption, style, BLOCK.x - 28), style).y = 42;
  return block.add<Group>();
}

void CongratulationWindow::arrange() {
  constexpr Ms STEP = 350;
  float x = -(BLOCK.x + 8) * float(blocks.size() - 1) / 2;
  Ms delay = STEP;
  for (Group* block : blocks) {
    block->place({x, 16});
    x += BLOCK.x + 8;
    kit::fitInto(block->child(block->count() - 1), {116, 84}, {0, -24});
    block->from({.scale = 0.01f, .alpha = 0}, {150, delay, ease::outBack});
    delay += STEP;
  }
}

ResearchRequiredWindow::ResearchRequiredWindow(Parent parent, kit::Context& context, int unit)
    : Popup(parent, context, small(context.texts["warning"])) {
  player::Player& player = context.player;
  const std::vector<int> missing = home::missingResearch(player, player.dict.units[unit]);
  const auto underWay = [&player](int id) {
    // Finished research isn't in `missing`.
    return player.army.researches.find(&player::Research::dict_research_id, id);
  };
  const bool isComing = std::ranges::all_of(missing, underWay);
  body().add<Picture>("gui/popups/popup-small-bg", Vec{522, 252}).y = -22;
  body()
      .add<kit::RichText>(context.texts[isComing ? "research_runs_text" : "research_required_text"],
                          kit::RichStyle{.size = 25, .width = 480, .height = 64, .colour = CREAM})
      .y = -110;
  float x = -120 * float(missing.size() - 1);
  for (int id : missing) {
    Group& tile = body().add<Group>();
    tile.place({x, 10});
    x += 240;
    auto& icon = tile.add<kit::Icon>(context, kit::Icon::research, id);
    auto& name = tile.add<TextShadow>(player.dict.research[id].name, TextStyle{.size = 23, .colour = GOLD});
    name.fit(220);
    const bool isRunning = underWay(id);
    kit::fitInto(icon, {116, isRunning ? 92.f : 116.f}, {0, isRunning ? -24.f : -12.f});
    name.y = isRunning ? 42 : 66;
    if (!isRunning) continue;
    auto& clock = kit::write(tile, "", 22, {0, 72}, CREAM, 220);
    const auto tick = [&context, &clock, underWay, id] {
      const player::Research* row = underWay(id);
      const player::Time left = row ? std::max<player::Time>(row->time_end - context.player.now(), 0) : 0;
      const std::string time =
          left < core::HOUR ? kit::timeLeft(context.texts, left) : kit::fullTime(context.texts, left);
      clock.setText(left > 0 ? context.texts.headed("researching") + ' ' + time
                             : context.texts["researching"]);
    };
    tick();
    clock.listen<core::SecondTicker>([tick](const core::SecondTicker&) { tick(); });
  }
  listen<home::ResearchDone>([this, &player, unit](const home::ResearchDone&) {
    if (home::missingResearch(player, player.dict.units[unit]).empty()) hide();
  });

  const player::Building* laboratory =
      player.homeBase.buildings.find(&player::Building::dict_building_id, player.edition.labId);
  kit::ButtonStyle style = kit::plateButton(context.texts["gotolab"],
                                            laboratory ? kit::ButtonColour::green : kit::ButtonColour::grey,
                                            kit::ButtonSize::wide);
  style.isActive = laboratory != nullptr;
  auto& button = body().add<kit::Button>(
      context, style,
      [this, &context, wish = kit::open::Research{laboratory ? laboratory->id : 0, missing.front()}] {
        closed = [&context, wish] { context.windows.open(wish); };
        app().bus.send(LeavingForLaboratory{});
        hide();
      });
  button.y = 164;
  if (isComing || player.getSetting("first_research_needed") || !laboratory || !context.tutor.isOn()) return;
  player.setSetting("first_research_needed", 1);
  context.tutor.light(*this, {.target = button, .size = 0.14f});
}

}
