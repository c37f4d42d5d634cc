#include "base/windows/notices.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "base/windows/labels.h"
#include "base/windows/laboratory_window.h"
#include "home/deals.h"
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
using kit::Pane;

namespace {

using kit::CREAM, kit::GOLD, kit::GREEN;

kit::PopupStyle small(std::string title) {
  return {.frame = "gui/popups/popup-small", .frameSize = {570, 469}, .title = std::move(title)};
}

// Adds the field for the message and the button below it. Returns the inside of the field.
Pane furnish(kit::Popup& window, kit::Context& context) {
  Pane field(window.body(), {522, 252}, {0, -22});
  field.add<Picture>("gui/popups/popup-small-bg", field.size());
  auto& ok = window.body().add<kit::Button>(context, kit::plateButton(context.texts["ok"]),
                                            [&window] { window.hide(); });
  ok.y = 164;
  window.markHarmless(ok);
  return field.inside(15);
}

}

UpgradeCompletedWindow::UpgradeCompletedWindow(Parent parent, kit::Context& context, int building)
    : Popup(parent, context, small(context.texts["congratulations"])) {
  const player::Player& player = context.player;
  const player::Building& row = *player.homeBase.buildings.find(building);
  Pane rest = furnish(*this, context);
  rest.top(98).text(std::string(player.dict.buildings[row.dict_building_id].name) + ' ' +
                        context.texts["was_upgraded_text"] + "\n@" +
                        context.texts.numbered("level", row.level) + '@',
                    {.size = 27, .colour = CREAM});
  const auto line = [&](const char* icon, const char* text, double now, double before) {
    const auto written = [&context](double value) {
      return context.texts.number(core::decimal(std::round(value * 10) / 10));
    };
    constexpr float CELLS[] = {52, 12, 210, 0, 16, 82};  // picture, gap, words, value, gap, how much more
    const auto cells = rest.top(68).cells(CELLS);
    cells[0].add<Picture>(std::string("gui/building/upgrade-popup-icon-") + icon, Vec{52, 52});
    cells[2].write(context.texts[text], 25, CREAM, Align::left);
    cells[3].write(written(now), 32, GOLD, Align::right);
    cells[5].write('+' + written(std::max(now - before, 0.0)), 26, GREEN, Align::left);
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

CongratulationWindow::CongratulationWindow(Parent parent, kit::Context& context, const Congratulation& notice)
    : Popup(parent, context, small(context.texts["congratulations"])) {
  Pane rest = furnish(*this, context);
  const bool isResearch = notice.subject == Congratulation::researched;
  const bool isHQ = notice.id == context.player.edition.hqId;
  const std::string subject = isResearch ? context.player.dict.research[notice.id].name.text
                                         : context.texts.numbered("level", notice.level);
  const char* words = isResearch ? "researched" : isHQ ? "hq_upgraded" : "lab_upgraded";
  rest.top(84).text(context.texts[words] + "\n@" + subject + '@', {.size = 27, .colour = CREAM});
  if (isResearch)
    addUnits(notice.id);
  else if (isHQ)
    addLimits();
  else
    addResearch(notice.level);
  arrange();
}

void CongratulationWindow::addUnits(int research) {
  for (const store::dict::Unit* unit : home::unlockedBy(context.player, research))
    if (blocks.size() < 3)
      addBlock(unit->name)
          .fit<kit::Icon>(context, kit::Icon::unit, unit->id, kit::IconStyle{.mode = kit::IconMode::big});
  if (blocks.empty())
    addBlock(context.player.dict.research[research].name)
        .fit<kit::Icon>(context, kit::Icon::research, research);
}

void CongratulationWindow::addLimits() {
  const player::HomeBase::Limits limits = context.player.homeBase.limits();
  const std::tuple<int, const char*, int> news[] = {{1, "hq_param_text_1", limits.buildingLevel},
                                                    {3, "hq_param_text_3", limits.upgradesAtOnce},
                                                    {4, "hq_param_text_4", limits.extensions}};
  for (const auto& [icon, text, value] : news) {
    Pane picture = addBlock(context.texts[text]);
    picture.left(58).add<Picture>("gui/hq/icon-" + std::to_string(icon), Vec{58, 58});
    picture.write(std::to_string(value), 40, GOLD);
  }
}

void CongratulationWindow::addResearch(int level) {
  for (const store::dict::Research& research : context.player.dict.research)
    if (research.level == level && blocks.size() < 2)
      addBlock(research.name).fit<kit::Icon>(context, kit::Icon::research, research.id);
  if (!blocks.empty()) return;
  // This level allows no new research, but makes the laboratory faster.
  const double more = player::HomeBase::levelBonus(level - 1).percentNext;
  Pane picture = addBlock(context.texts["boost_research"]);
  picture.left(40).add<Picture>("gui/building/upgrade-popup-icon-speed", Vec{44, 44});
  picture.write('+' + context.texts.percent(context.texts.number(core::decimal(more))), 30, GOLD);
}

Pane CongratulationWindow::addBlock(const std::string& caption) {
  blocks.push_back(&body().add<Group>());
  Pane rest(*blocks.back(), BLOCK);
  rest.add<Picture>("gui/kit/card-bg-small", BLOCK);
  rest = rest.inside(14, 9);
  rest.bottom(48).text(caption, {.size = 20, .height = 44, .lineHeight = 19, .colour = CREAM});
  return rest.inside(6, 0);
}

void CongratulationWindow::arrange() {
  constexpr Ms STEP = 350;
  float x = -(BLOCK.x + 8) * float(blocks.size() - 1) / 2;
  Ms delay = STEP;
  for (Group* block : blocks) {
    block->place({x, 16});
    block->from({.scale = 0.01f, .alpha = 0}, {150, delay, ease::outBack});
    x += BLOCK.x + 8;
    delay += STEP;
  }
}

ResearchRequiredWindow::ResearchRequiredWindow(Parent parent, kit::Context& context, int unit)
    : Popup(parent, context, small(context.texts["warning"])) {
  player::Player& player = context.player;
  const std::vector<int> missing = home::missingResearch(player, player.dict.units[unit]);
  const auto underWay = [&player](int id) {
    // `missing` contains no finished research, so a row found here is queued or running.
    return player.army.researches.find(&player::Research::dict_research_id, id);
  };
  const bool isComing = std::ranges::all_of(missing, underWay);
  Pane rest(body(), {522, 252}, {0, -22});
  rest.add<Picture>("gui/popups/popup-small-bg", rest.size());
  rest = rest.inside(20, 5);
  rest.top(71).text(context.texts[isComing ? "research_runs_text" : "research_required_text"],
                    {.size = 25, .colour = CREAM});
  const float width = rest.width() / float(missing.size());
  for (int id : missing) {
    Pane tile = rest.left(width).inside(10, 0);
    if (underWay(id))
      showClock(tile.bottom(30).write("", 22, CREAM), [&context, underWay, id] {
        const player::Research* row = underWay(id);
        const player::Time left = row ? std::max<player::Time>(row->time_end - context.player.now(), 0) : 0;
        const std::string time =
            left < core::HOUR ? kit::timeText(context.texts, left) : kit::exactTimeText(context.texts, left);
        return left > 0 ? context.texts.withColon("researching") + ' ' + time : context.texts["researching"];
      });
    tile.bottom(30).write(player.dict.research[id].name, 23, GOLD);
    tile.inside(0, 16).fit<kit::Icon>(context, kit::Icon::research, id);
  }
  listen<store::Changed<player::Research>>([this, &player, unit](const auto&) {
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
      [this, &context, laboratory = laboratory ? laboratory->id : 0, wanted = missing.front()] {
        closed = [&context, laboratory, wanted] {
          context.windows.currentView().add<LaboratoryWindow>(context, laboratory, wanted);
        };
        app().bus.send(LeavingForLaboratory{});
        hide();
      });
  button.y = 164;
  if (isComing || player.getSetting("first_research_needed") || !laboratory || !context.tutor.isOn()) return;
  player.setSetting("first_research_needed", 1);
  context.tutor.light(*this, {.target = button, .size = 0.14f});
}

}
