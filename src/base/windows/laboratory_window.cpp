#include "base/windows/laboratory_window.h"

#include <algorithm>

#include "base/open_base.h"
#include "base/windows/labels.h"
#include "core/constants.h"
#include "core/lessons.h"
#include "kit/animations.h"
#include "kit/countdown.h"
#include "kit/icon.h"
#include "kit/price_button.h"
#include "kit/tutor.h"
#include "player/army.h"
#include "player/home_base.h"
#include "player/lessons.h"
#include "player/player.h"
#include "player/wallet.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace base {

using namespace engine;
using kit::Pane;

namespace {

constexpr Vec PLAN{268, 122};
// BADGES: width of the column with the levels. APART: width of each other column. LINE: height of a row. The list is
// a little higher than three rows, so that the top of the fourth one shows that it goes on.
constexpr float BADGES = 50, APART = 272, LINE = 122;

std::string researchGain(const kit::Context& context, int building) {
  const player::Building& row = *context.player.homeBase.buildings.find(building);
  const home::Upgrade next = home::upgradeOf(context.player, row);
  if (next.state == home::Upgrade::levelNeeded) return context.texts["upgrade_hq_first"];
  if (!next.isAvailable()) return context.texts["upgrade_info_research_need"];
  const auto& all = context.player.dict.research;
  if (std::ranges::all_of(all, [&](const store::dict::Research& research) {
        return context.player.army.isResearched(research.id);
      }))
    return context.texts["all_researched"];
  const double faster = player::HomeBase::levelBonus(row.level).percentNext;
  const std::string percent = context.texts.percent(context.texts.number(core::decimal(faster)));
  const bool isNews = std::ranges::any_of(
      all, [&](const store::dict::Research& research) { return research.level > row.level; });
  return core::fill(context.texts[isNews ? "upgrade_info_research" : "upgrade_info_faster"], "##1", percent);
}

}

LaboratoryWindow::LaboratoryWindow(Parent parent, kit::Context& context, int building, int wanted)
    : BuildingWindow(parent, context, building, researchGain) {
  addColumns(context.texts.list("lab_column_headers"), BADGES, APART);
  drawHorns(room()).place({24, 14});
  rebuild();
  list().jumpTo(LINE * float(rowsToScroll(wanted)));
  listen<store::Changed<player::Research>>([this](const auto&) { rebuild(); });
  onNewLevel([this] { rebuild(); });
  teach(wanted);
}

void LaboratoryWindow::teach(int wanted) {
  const auto isStarted = [this](int research) {
    return player.army.researches.find(&player::Research::dict_research_id, research) != nullptr;
  };
  const auto light = [this](int research, std::string words) {
    const auto isUseful = [this, research] {
      return home::researchOf(player, research, building).state == home::ResearchState::available &&
             player.wallet.canPay(home::priceOf(player.dict.research[research]));
    };
    context.tutor.light(*this,
                        {.lesson = research == core::LIGHT_TANKS_RESEARCH ? core::lesson::FIRST_RESEARCH
                                                                          : core::lesson::NEXT_RESEARCH,
                         .target = {*firstButtons[std::size_t(research - 1)], isUseful},
                         .size = 0.12f,
                         .words = std::move(words)});
  };
  const auto isDue = [&](int research) {
    return !isStarted(research) && firstButtons[std::size_t(research - 1)] && (!wanted || wanted == research);
  };
  if (isDue(core::LIGHT_TANKS_RESEARCH)) return light(core::LIGHT_TANKS_RESEARCH, {});
  if (player.lessons.isPassed(core::lesson::NEXT_RESEARCH) && row().level > 1 &&
      isDue(core::FIELD_GUNS_RESEARCH)) {
    const std::string& name = player.dict.research[core::FIELD_GUNS_RESEARCH].name.text;
    return light(core::FIELD_GUNS_RESEARCH, core::fill(context.texts["update_note3"], "##1", name));
  }
  if (wanted || (row().level > 1 && !player.lessons.isPassed(core::lesson::UPGRADE_LABORATORY)) ||
      player.getSetting("nii_upgrade_show"))
    return;
  if (guideToUpgrade(core::lesson::UPGRADE_LABORATORY, context.texts["upgrade_laboratory"]))
    player.setSetting("nii_upgrade_show", 1);
}

void LaboratoryWindow::rebuild() {
  list().content().clear();
  firstButtons.fill(nullptr);

  // Skips the first levels if all their research is finished.
  int first = 99, last = 0;
  for (const store::dict::Research& research : player.dict.research) {
    last = std::max(last, research.level);
    if (!player.army.isResearched(research.id)) first = std::min(first, research.level);
  }
  Pane rows(list());
  for (int level = std::min(first, last); level <= last; ++level) {
    constexpr float CELLS[] = {BADGES, APART, APART, APART};
    const auto cells = rows.top(LINE).cells(CELLS);
    cells[0].add<Badge>(core::roman(level));
    for (const store::dict::Research& research : player.dict.research)
      if (research.level == level)
        card(cells[std::size_t(std::clamp(research.type, 1, 3))].add<Group>(), research);
  }
  list().returnToEnd();  // a finished level has left
}

// Returns by how many rows the list scrolls down when the window opens: to the row above the `wanted` research.
// Without one, it scrolls past a row at the top if all unfinished research there needs research of a higher
// level first.
int LaboratoryWindow::rowsToScroll(int wanted) const {
  int first = 99, next = 99;
  for (const store::dict::Research& research : player.dict.research) {
    if (player.army.isResearched(research.id)) continue;
    const int needed = research.research[0];
    const bool isLater =
        player.dict.research[needed].level > research.level && !player.army.isResearched(needed);
    first = std::min(first, research.level);
    if (!isLater) next = std::min(next, research.level);
  }
  if (wanted) next = std::max(first, player.dict.research[wanted].level - 1);
  return next - first;
}

void LaboratoryWindow::card(Group& place, const store::dict::Research& research) {
  Group& front = place.add<Group>();
  drawFront(front, research);
  // Buttons take their own taps; a tap anywhere else turns the card over.
  const auto turn = [this, &front, back = Ref<Group>(), isTurning = false, &place,
                     id = research.id](const Tap&) mutable {
    if (isTurning) return true;
    if (!back) back = Ref<Group>(drawBack(place, player.dict.research[id]));
    isTurning = true;
    const bool isFront = front.visible;
    kit::flip(isFront ? front : *back, isFront ? *back : front, [&isTurning] { isTurning = false; });
    return true;
  };
  place.onTap(turn);
}

// Shows at most three units that need this research.
Group& LaboratoryWindow::drawBack(Group& place, const store::dict::Research& research) {
  constexpr std::size_t SHOWN = 3;
  Group& back = place.add<Group>();
  back.visible = false;
  back.add<Picture>("gui/building/block-back", PLAN);
  std::vector<const store::dict::Unit*> units;
  for (const store::dict::Unit& unit : player.dict.units)
    if (unit.country == player.edition.party && std::ranges::count(unit.research, research.id))
      units.push_back(&unit);
  while (units.size() > SHOWN) units.erase(units.begin() + app().random.whole(0, int(units.size()) - 1));

  Pane rest(back, {240, 108});
  rest.top(20).write(context.texts.withColon("needed_for"), 19);
  Pane caption = rest.bottom(24);
  if (units.size() == 1) caption.write(units.front()->name, 19);
  if (units.size() > 1) caption.write(std::to_string(units.size()) + ' ' + context.texts["units1"], 19);
  rest.left((rest.width() - 78 * float(units.size())) / 2);
  for (const store::dict::Unit* unit : units)
    rest.left(78).inside(2, 6).fit<kit::Icon>(context, kit::Icon::unit, unit->id,
                                              kit::IconStyle{.mode = kit::IconMode::big});
  return back;
}

void LaboratoryWindow::drawFront(Group& place, const store::dict::Research& research) {
  using State = home::ResearchState;
  const State now = home::researchOf(player, research.id, building);
  const bool isUnderWay = now.state == State::running || now.state == State::queued;
  place.add<Picture>(now.state == State::done        ? "gui/building/block-green"
                     : isUnderWay                    ? "gui/building/block-orange"
                     : now.state == State::available ? "gui/building/block-blue"
                                                     : "gui/building/block-grey",
                     PLAN);
  Pane rest(place, {254, 108}, {-7, -1});
  Pane picture = rest.left(108);
  picture.inside(12, 12).fit<kit::Icon>(context, kit::Icon::research, research.id);
  if (isUnderWay)
    addClock(picture.bottom(30), research.id);
  else
    place.add<Picture>("gui/basescene/info-icon", Vec{26, 26}).place({-50, 38});
  rest.top(46).text(research.name.text, {.size = 21, .height = 46, .lineHeight = 20});
  Pane foot = rest.bottom(46);
  if (isUnderWay || now.state == State::available)
    addButton(foot.add<Group>(), research, isUnderWay);
  else
    foot.text(reasonFor(now, research.level),
              {.size = 19, .height = 44, .lineHeight = 18, .colour = rgb(0xE8E2C4)});
}

void LaboratoryWindow::addClock(Pane place, int research) {
  showClock(place.write("", 20, rgb(0xFFF0A8)), [this, research] {
    const player::Research* running =
        player.army.researches.find(&player::Research::dict_research_id, research);
    const player::Time left =
        running && running->time_end > 0 ? std::max<player::Time>(running->time_end - player.now(), 0) : 0;
    return left >= core::HOUR ? kit::exactTimeText(context.texts, left) : kit::timeText(context.texts, left);
  });
}

void LaboratoryWindow::addButton(Group& place, const store::dict::Research& research, bool isUnderWay) {
  kit::PriceStyle style{.size = {156, 46}, .checksMoney = false};
  std::optional<store::Price> price;
  if (isUnderWay) {
    style.words = context.texts["accelerate"];
    style.sign = "gui/hq/icon-boost";
    style.colour = kit::ButtonColour::blue;
  } else {
    price = home::priceOf(research);
  }
  auto& button = place.add<kit::PriceButton>(
      context, style, price, [this, id = research.id, &place] { press(id, place.toScreen()); });
  if (!isUnderWay)
    ignoreEarlyTaps(button);  // other research may have ended and put this button under the player's finger
  if (research.id <= int(firstButtons.size())) firstButtons[std::size_t(research.id - 1)] = &button;
}

std::string LaboratoryWindow::reasonFor(const home::ResearchState& now, int level) const {
  const std::string needed = now.needed ? player.dict.research[now.needed].name.text : std::string();
  switch (now.state) {
    case home::ResearchState::done:
      return context.texts["researched_word"];
    case home::ResearchState::busy:
      return context.texts["please_wait"];
    case home::ResearchState::levelNeeded:
      return context.texts["lab_level_needed"] + "\u00a0" + std::to_string(level) +
             (now.needed ? " +\u00a0" + needed : "");
    default:
      return context.texts.withColon("required") + ' ' + needed;
  }
}

void LaboratoryWindow::press(int research, Vec at) {
  const home::ResearchState now = home::researchOf(player, research, building);
  if (now.state == home::ResearchState::available) {
    const store::Price price = home::priceOf(player.dict.research[research]);
    if (kit::offerMissingMoney(context, price)) return;
    kit::ignoreRepeatedTaps(app(), kit::TIME_TO_NOTICE);  // a second tap must not speed it up for a horn
    if (home::startResearch(player, research, building) && research == core::LIGHT_TANKS_RESEARCH) hide();
  } else if (const player::Research* row =
                 player.army.researches.find(&player::Research::dict_research_id, research)) {
    app().bus.send(SpeedUp{SpeedUp::research, row->id, at});
  }
}

}
