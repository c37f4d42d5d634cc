#include "campaign/mission_list.h"

#include <algorithm>

#include "campaign/colours.h"
#include "core/format.h"
#include "kit/icon.h"
#include "kit/message_box.h"
#include "kit/pane.h"
#include "kit/press.h"
#include "kit/price_button.h"
#include "kit/text.h"
#include "player/player.h"
#include "player/quests.h"
#include "player/records.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace campaign {

using engine::Align, engine::Group, engine::Picture, engine::rgb, engine::Vec;
using kit::Pane;

namespace {

// Distances: `PITCH` from row to row, `DRAWER` from a pack to its first mission.
constexpr float PITCH = 92, DRAWER = 96, ASIDE = 400;
constexpr engine::Ms STEP = 50, SLIDE = 300;
constexpr Vec PLATE{360, 88}, PRICE{114, 39};
constexpr engine::Colour WHITE = rgb(0xFFFFFF), GREY = rgb(0x8C8878);

}

MissionList::MissionList(engine::Parent parent, kit::Context& context, const Progress& progress,
                         std::function<void(MissionChoice)> tapped)
    : ScrollView(parent, {WIDTH, parent.group.app().stage().height}),
      context(context),
      tapped(std::move(tapped)) {
  padding = 8;
  const player::Player& player = context.player;
  int skipped = 0;
  for (const store::dict::Mission& mission : player.dict.missions) {
    if (!progress.isListed(mission.id)) {
      ++skipped;
    } else {
      Group& row = addMission(addRow(), mission, {mission.id, false}, progress.isOpen(mission.id));
      if (!progress.isOpen(mission.id))
        addVictoryCount(row, progress.wonCount(), progress.victoriesNeeded(mission.id));
    }
    for (const store::dict::Pack& pack : player.dict.packs)
      if (pack.position == mission.id && player.records.isPackOffered(pack.id)) addPack(pack);
  }
  length = PITCH * float(rows.size());
  const int first = progress.highestWon() - skipped;
  if (first > 0) scrollTo(PITCH * float(first - 1), {.time = 1000, .ease = engine::ease::inOutCubic});
}

Group& MissionList::addRow() {
  auto& row = content().add<Group>();
  row.place({WIDTH / 2, PITCH * (float(rows.size()) + 0.5f)});
  rows.push_back(&row);
  return row;
}

Group& MissionList::addMission(Group& row, const store::dict::Mission& mission, MissionChoice choice,
                               bool isOpen) {
  Pane rest(row, PLATE);
  auto& plate = rest.add<Picture>(isOpen ? "gui/missions/entry-open" : "gui/missions/entry-locked", PLATE);
  rest.left(74, 2).write(std::to_string(mission.id), 34, isOpen ? AMBER : GREY);
  rest = rest.inside(0, 9);
  rest.top(24).write(mission.name, 25, isOpen ? WHITE : GREY, Align::left);
  rest.top(20).write(mission.dates, 17, isOpen ? PALE : GREY, Align::left);
  const auto reached = context.player.records.reachedObjectives(mission.id, choice.isPacked);
  for (const core::Objective objective : core::OBJECTIVES)
    rest.left(24, 3).add<Picture>(
        reached.contains(objective) ? "gui/missions/medal" : "gui/missions/medal-bw", Vec{22, 23});
  if (context.isDeveloper && context.windows.has<EditFront>()) {
    auto& editor = row.add<Picture>("gui/missions/medal-big", Vec{44, 45});
    editor.place({150, 16});
    kit::onPress(context, editor, [this, choice] { context.windows.open(EditFront{choice}); });
  }
  if (!isOpen) return row;

  plates.push_back({choice, &plate});
  kit::onPress(context, row, [this, choice] { tapped(choice); });
  return row;
}

void MissionList::addVictoryCount(Group& row, int won, int needed) {
  if (needed != 0)
    addCondition(row, context.texts.withColon("missions_won") + ' ' + std::to_string(won) + '/' +
                          std::to_string(needed));
}

void MissionList::addCondition(Group& row, const std::string& words) {
  constexpr Vec ROOM{120, 44};  // beside date and medals
  const kit::RichStyle style{
      .size = 20, .width = ROOM.x, .height = ROOM.y, .align = Align::right, .colour = PALE};
  row.add<kit::RichText>(words, style).place({160 - ROOM.x / 2, 10});
}

void MissionList::select(MissionChoice choice) {
  for (const Plate& plate : plates)
    plate.picture->set(plate.choice == choice ? "gui/missions/entry-sel" : "gui/missions/entry-open", PLATE);
}

bool MissionList::show(MissionChoice choice) {
  const auto plate = std::ranges::find(plates, choice, &Plate::choice);
  if (plate == plates.end()) return false;
  const engine::Node* row = plate->picture->parent();
  float y = row->y - PITCH * 1.5f;
  for (const auto& pack : packs)
    if (choice.isPacked && row->parent() == pack->drawer) {
      if (!pack->isOpen) toggle(*pack);
      y += pack->entry->y + DRAWER;
    }
  scrollTo(std::max(y, 0.f), {.time = 1000, .ease = engine::ease::inOutCubic});
  return true;
}

// --- packs

void MissionList::addPack(const store::dict::Pack& row) {
  auto& pack = *packs.emplace_back(new Pack{.row = row, .rowIndex = rows.size(), .entry = &addRow()});
  for (const store::dict::Mission& mission : context.player.dict.pack_missions)
    if (mission.pack == row.id) pack.missions.push_back(&mission);
  std::ranges::sort(pack.missions, {}, &store::dict::Mission::mission_number);

  Pane rest(*pack.entry, PLATE);
  rest.add<Picture>("gui/missions/pack", PLATE);
  rest.left(76);
  rest = rest.inside(0, 9);
  rest.top(24).write(row.name, 25, WHITE, Align::left);
  rest.top(20).left(140).write(context.texts["missions_kit"], 17, PALE, Align::left);
  rest.top(22).left(140).write(countText(pack), 18, PALE, Align::left);
  addPrice(pack);

  pack.drawer = &content().add<Group>();
  pack.drawer->visible = false;
  fill(pack);
  if (context.player.records.ownsPack(row.id)) unlock(pack);
}

std::string MissionList::countText(const Pack& pack) const {
  const auto count = pack.missions.size();
  return std::to_string(count) + ' ' +
         context.texts[count >= 1 && count <= 4 ? "missions" : "missions_mnozh"];
}

void MissionList::addPrice(Pack& pack) {
  Group& button = pack.entry->add<Group>();
  pack.price = &button;
  button.place({106, 14});
  button.add<Picture>("gui/kit/btn-small-orange", PRICE);
  button.add<kit::Icon>(context, store::Currency::badges, 0.42f).place({-30, -1});
  button.add<kit::Label>(std::to_string(pack.row.price), engine::TextStyle{.size = 25}).place({16, -2});
  pack.buyTap = kit::onPress(context, button, [this, &pack] { buy(pack); });
}

const store::dict::BigQuest* MissionList::questFor(const Pack& pack) const {
  for (const store::dict::BigQuest* quest : context.player.quests.offeredBigQuests(false))
    for (const store::Goods& prize : context.player.quests.prizeOf(*quest))
      if (prize.kind == store::Goods::missionPack && prize.id == pack.row.id) return quest;
  return nullptr;
}

void MissionList::buy(Pack& pack) {
  player::Player& player = context.player;
  if (player.records.ownsPack(pack.row.id)) return;
  std::string goods = countText(pack) + context.texts.colon() + '\n' + pack.missions.front()->name.text +
                      " – " + pack.missions.back()->name.text;
  const store::dict::BigQuest* quest = questFor(pack);
  if (quest && player.quests.canTakeBigQuestPrize(*quest)) {  // the player has earned the pack as a prize
    kit::showNotice(context, app(),
                    {.title = pack.row.name,
                     .text = goods,
                     .button = context.texts["pick_up_prize"],
                     .pressed = [list = engine::Ref<MissionList>(*this), &pack, quest = quest->id] {
                       if (list && list->context.player.quests.takeBigQuestPrize(quest))
                         list->showOwned(pack);
                     }});
    return;
  }
  if (quest) goods += '\n' + core::fill(context.texts["task_brings_them"], "##1", quest->name.text);
  const store::Price price = priceOf(pack.row);
  if (kit::offerMissingMoney(context, price)) return;
  kit::askToPay(context, app(),
                {.title = pack.row.name,
                 .goods = goods,
                 .price = price,
                 .agreed =
                     [list = engine::Ref<MissionList>(*this), &pack] {
                       if (list && buyPack(list->context.player, pack.row)) list->showOwned(pack);
                     },
                 .isLong = bool(quest)});
}

void MissionList::showOwned(Pack& pack) {
  fill(pack);
  unlock(pack);
  show({pack.missions.front()->id, true});
}

void MissionList::fill(Pack& pack) {
  pack.drawer->clear();
  const player::Player& player = context.player;
  for (std::size_t i = 0; i < pack.missions.size(); ++i) {
    const store::dict::Mission& mission = *pack.missions[i];
    auto& row = pack.drawer->add<Group>();
    row.place({WIDTH / 2 + ASIDE, PITCH * float(i)});
    const bool isOpen = isPackMissionOpen(player, mission);
    addMission(row, mission, {mission.id, true}, isOpen);
    if (!isOpen && player.records.ownsPack(pack.row.id))
      addCondition(row, context.texts.withColon("required") + ' ' + pack.missions[i - 2]->name.text);
  }
}

void MissionList::unlock(Pack& pack) {
  pack.buyTap.cancel();
  pack.price->clear();
  pack.price->add<Picture>("gui/kit/btn-small-grey", PRICE);
  pack.price->add<Picture>("gui/missions/check", Vec{40, 38});
  kit::onPress(context, *pack.entry, [this, &pack] { toggle(pack); });
}

void MissionList::toggle(Pack& pack) {
  if (pack.isMoving) return;
  pack.isOpen = !pack.isOpen;
  pack.isMoving = true;
  const int count = pack.drawer->count();
  for (int i = 0; i < count; ++i)
    pack.drawer->child(i).to({.x = WIDTH / 2 + (pack.isOpen ? 0 : ASIDE)},
                             {SLIDE, STEP * (pack.isOpen ? i + 1 : count - i), engine::ease::inOutCubic});
  arrange(pack.isOpen ? 0 : STEP * count);
  pack.drawer->visible = true;
  after(SLIDE + STEP * (count + 1), [&pack] {
    pack.isMoving = false;
    pack.drawer->visible = pack.isOpen;
  });
}

// Moves everything below an opening or closing pack.
void MissionList::arrange(engine::Ms delay) {
  float shift = 0;
  auto pack = packs.begin();
  const engine::Timing timing{SLIDE, delay, engine::ease::inOutCubic};
  for (std::size_t i = 0; i < rows.size(); ++i) {
    const float y = PITCH * (float(i) + 0.5f) + shift;
    if (rows[i]->y != y) rows[i]->to({.y = y}, timing);
    if (pack == packs.end() || (*pack)->rowIndex != i) continue;
    (*pack)->drawer->y = y + DRAWER;
    if ((*pack)->isOpen) shift += PITCH * float((*pack)->missions.size());
    ++pack;
  }
  length = PITCH * float(rows.size()) + shift;
}

}
