#include "campaign/draft_scene.h"

#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>
#include <utility>

#include "battlefield/controls.h"
#include "campaign/colours.h"
#include "core/constants.h"
#include "core/lessons.h"
#include "core/skills.h"
#include "kit/animations.h"
#include "kit/icon.h"
#include "kit/message_box.h"
#include "kit/overlays.h"
#include "kit/press.h"
#include "kit/sounds.h"
#include "kit/text.h"
#include "player/army.h"
#include "player/generals.h"
#include "player/player.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace campaign {

using engine::Align, engine::Picture, engine::rgb, engine::Vec;

namespace {

constexpr float CARD = 118, NARROW = 1100;
// Players who tap fast don't notice at once that they have placed the last unit of a kind. So taps place
// nothing for HASTE ms after that unit, and for RHYTHM ms after each further tap.
constexpr engine::Ms HASTE = 800, RHYTHM = 700;
// Taps place units again at the latest SEEN ms after the last unit. By then, the player has noticed the next
// kind.
constexpr engine::Ms SEEN = 2000;
// The same if the game had selected the last kind, too, and it had only a FEW units: such players take what comes, and
// only a double tap could place too much. After more taps in a row, some more follow before a player notices.
constexpr engine::Ms GLANCE = 400;
constexpr int FEW = 2;

// Unfinished armies, by battle. Each unit is [kind, group, column, row].
nlohmann::json savedArmies(const player::Player& player) {
  const nlohmann::json saved = player.settings.getJson("kept_army");
  return saved.is_object() ? saved : nlohmann::json::object();
}

void setSavedArmy(player::Player& player, const std::string& battle, const nlohmann::json& units) {
  nlohmann::json saved = savedArmies(player);
  saved.erase(battle);
  if (!units.empty()) saved[battle] = units;
  if (saved.empty())
    player.setSetting("kept_army", "");
  else
    player.settings.setJson("kept_army", saved);
}

void addCount(engine::Group& to, int count, Vec place) {
  to.add<Picture>("gui/basescene/count", Vec{36, 38}).place(place);
  to.add<kit::Label>(std::to_string(count), engine::TextStyle{.size = 21, .colour = rgb(0xF8E7AD)})
      .place(place - Vec{0, 1});
}

}

void forgetSavedArmy(player::Player& player, const std::string& name) { setSavedArmy(player, name, {}); }

DraftScene::DraftScene(engine::Parent parent, kit::Context& context, ArmyDraft::WeightLimits weightLimits)
    : Scene(parent),
      context(context),
      draft(context.player, weightLimits,
            context.player.generals.currentSkillPoints()[core::planeSkill(core::Skill::number)]) {
  add<engine::Box>(Vec{app().stage().width, app().stage().height}, rgb(0x1B2016))
      .place(app().stage().centre());
}

void DraftScene::saveArmy() {
  if (!savesChanges) return;
  nlohmann::json units = nlohmann::json::array();
  for (const battle::PlacedUnit& placed : draft.units)
    if (!placed.isLent) units.push_back({placed.kind, placed.group, placed.cell.x, placed.cell.y});
  setSavedArmy(context.player, savedArmyName(), units);
}

void DraftScene::forgetArmy() {
  if (std::exchange(savesChanges, false)) forgetSavedArmy(context.player, savedArmyName());
}

void DraftScene::restoreArmy(bool canRefuseLent) {
  savesChanges = !savedArmyName().empty();
  const nlohmann::json saved = savedArmies(context.player);
  if (!saved.contains(savedArmyName())) return;
  std::vector<battle::PlacedUnit> lent;
  if (canRefuseLent) lent.swap(draft.units);
  for (const std::vector<int>& placed : saved.value(savedArmyName(), std::vector<std::vector<int>>())) {
    if (placed.size() != 4 || draft.unplaced(placed[0]) < 1) continue;
    selectedGroup = placed[1];
    while (int(draft.groups().size()) < selectedGroup && draft.addGroup()) continue;
    // An update may have changed the map since the army was saved, so the saved cell may lie outside the
    // spawn zone.
    draft.place(placed[0], selectedGroup, placementMap->nearestPlace({placed[2], placed[3]}));
  }
  draft.returnLent(lent);
  // Deselects the current kind of units. Otherwise, if the saved army has used up this kind, refresh() would
  // ignore the player's first taps.
  selectedKind = 0;
  refresh();
}

void DraftScene::build(std::shared_ptr<const battle::LevelMap> level) {
  battle::BattleSetup setup;
  setup.catalogue = level->catalogue;
  setup.level = std::move(level);
  placementMap = &add<PlacementMap>(context, std::make_unique<battle::Battle>(std::move(setup)));
  placementMap->tapped = [this](core::Cell cell) { tapped(cell); };
  placementMap->tappedOutside = [this] {
    if (firstCard) showHint(this->context.player.dict.help[core::lesson::PLACE_UNITS].text);
  };
  placementMap->from({.alpha = 0}, {.time = 300});
  eachFrame([this](engine::Ms elapsed) { placementMap->step(elapsed); });

  const engine::Stage& stage = app().stage();
  status = &add<engine::Group>();
  stock = &add<engine::Group>();
  groups = &add<engine::Group>();
  startButton = &add<engine::Group>();
  startButton->place({138 + insets().left, stage.height - 70});
  kit::onPress(context, *startButton, [this] { begin(); }, kit::Press::push);
  auto& back = add<Picture>("gui/missions/back-btn", Vec{112, 114});
  back.place({61 + insets().left, 68});
  const auto goBack = [this] { leave(); };
  kit::onPress(context, back, goBack, kit::Press::push);
  kit::backKeyPresses(context, back, goBack);
  eraser = &add<Picture>("gui/distribution/eraser-def", Vec{108, 110});
  eraser->place({62 + insets().left, stage.height - 250});
  // Doesn't wait for the button's animation, because the player may tap the map at once.
  battlefield::onQuickPress(context, *eraser, [this] {
    isErasing = !isErasing;
    kit::ignoreRepeatedTaps(app());  // a double tap counts as one
    refresh();
  });
  // A player who lacks money for a ready army can open the shop above this scene, and get units there.
  listen<store::Changed<player::Unit>>([this](const auto&) {
    if (counting.active()) return;
    counting = after(0, [this] {
      draft.countUnits();
      refresh();
    });
  });
  refresh();
}

void DraftScene::tapped(core::Cell cell) {
  if (isErasing) return erase(cell);
  if (selectedKind == 0) {
    if (firstCard) showHint(context.texts["wlimit_text"]);  // none of the units in stock is light enough
    return;
  }
  if (app().now() < tapsCountFrom) return announceNextKind(RHYTHM);
  const int before = selectedGroup;
  switch (draft.place(selectedKind, selectedGroup, cell)) {
    case ArmyDraft::placed:
      if (hint && !nextKindHint) hint->remove();  // the player places units now, and wants to see the ground
      context.sounds.play("button-1");
      break;
    case ArmyDraft::tooHeavy:
      return showHint(context.texts["wlimit_text"]);
    case ArmyDraft::noRoom:
      selectedGroup = before;
      return explainNoRoom();
  }
  refresh();
}

// All groups are in use, but another one than the selected group may still have room for the unit.
void DraftScene::explainNoRoom() {
  const int other = draft.groupWithRoom(selectedKind);
  if (!other) return showHint(context.texts["groups_are_full"]);
  engine::Node& button = groups->child(other - 1);
  button.stop();
  button.rotation = 0;
  kit::flutter(button, 400, 25);  // so slowly that the player still sees it after reading the words
  showHint(context.texts["select_group"]);
}

// Shows a message above the bright ground, which the player wants to see and tap meanwhile. A window would catch the
// taps of a player who goes on placing units.
void DraftScene::showHint(const std::string& words) {
  constexpr float BELOW_WARNING = 172;  // the warning of PlacementScene
  if (hint) hint->remove();
  hint = add<kit::Hint>(context, words, kit::readingTime(words), kit::Hint::slim);
  hint->y = BELOW_WARNING;
}

// Tells which kind of units is selected next, after the last one of a kind was placed. Until `haste` ms are
// over, taps on the map place nothing: they were still meant for the old kind.
void DraftScene::announceNextKind(engine::Ms haste) {
  tapsCountFrom = std::max(tapsCountFrom, std::min(app().now() + haste, nextSeenAt));
  showHint(core::fill(context.texts["next_unit"], "##1", context.player.dict.units[selectedKind].name.text));
  nextKindHint = hint;
}

void DraftScene::erase(core::Cell cell) {
  const auto chosen = placementMap->unitAt(cell);
  if (!chosen) {  // the player may want to place a unit: show what prevents it
    eraser->stop();
    eraser->scale(1);
    eraser->rotation = 0;
    return kit::flutter(*eraser, 120, 15);
  }
  remove(*chosen);
}

// Planes don't stand on the map, so the eraser takes them from the picture of their group. Lent planes stay: placed
// again, they would be the player's own.
bool DraftScene::erasePlane(int group) {
  for (std::size_t i = draft.units.size(); i-- > 0;)
    if (const battle::PlacedUnit& unit = draft.units[i];
        unit.group == group && !unit.isLent &&
        context.player.dict.units[unit.kind].armyFamily() == core::Family::aircraft)
      return remove(i), true;
  return false;
}

void DraftScene::remove(std::size_t unit) {
  context.sounds.play("button-1");
  draft.remove(unit);
  refresh();
}

void DraftScene::refresh() {
  placementMap->show(draft.units);
  saveArmy();
  const bool hasRunOut = selectedKind && draft.unplaced(selectedKind) < 1;
  const bool hadFew = std::ranges::count(draft.units, selectedKind, &battle::PlacedUnit::kind) <= FEW;
  // Its card leaves a gap, so that the player still finds the others at their places.
  if (hasRunOut) gaps.insert(std::exchange(selectedKind, 0));
  const std::vector<int> kinds = kindsInStock();
  if (!selectedKind) selectNext(kinds);
  if (hasRunOut && selectedKind) {
    nextSeenAt = app().now() + (std::exchange(takesNext, true) && hadFew ? GLANCE : SEEN);
    announceNextKind(HASTE);
  }

  eraser->set(isErasing ? "gui/distribution/eraser-sel" : "gui/distribution/eraser-def", Vec{108, 110});
  drawStatus();
  drawStock(kinds);
  drawGroups();
  const int total = draft.canFight() ? draft.total() : 0;
  startButton->clear();
  drawStartButton(*startButton, total > 0 && shownTotal == 0);
  shownTotal = total;
  armyChanged();
}

// The kinds of units that have a card or have left a gap, in the order of the cards.
std::vector<int> DraftScene::kindsInStock() const {
  std::vector<int> kinds;
  for (int id = context.player.dict.units.size(); id > 0; --id)
    if (draft.unplaced(id) > 0 || gaps.contains(id)) kinds.push_back(id);
  if (tanksFirst())
    std::stable_partition(kinds.begin(), kinds.end(), [&](int id) {
      return context.player.dict.units[id].armyFamily() == core::Family::vehicle;
    });
  return kinds;
}

// Selects the first kind that still fits into the army. If all groups are in use, a kind that one of them can
// take comes first.
void DraftScene::selectNext(const std::vector<int>& kinds) {
  const bool canAddGroup = int(draft.groups().size()) < core::ARMY_GROUPS;
  for (const int id : kinds) {
    if (!hasRoomFor(id)) continue;
    if (!selectedKind) selectedKind = id;
    if (canAddGroup || draft.groupWithRoom(id)) return void(selectedKind = id);
  }
}

bool DraftScene::hasRoomFor(int kind) const {
  const store::dict::Unit& unit = context.player.dict.units[kind];
  return draft.unplaced(kind) > 0 && unit.weight <= draft.freeWeight(unit.armyFamily());
}

engine::Insets DraftScene::insets() const {
  const engine::Insets& safe = app().stage().safe;
  return {.left = safe.left * 0.6f, .right = safe.right * 0.6f};
}

void DraftScene::drawStatus() {
  status->clear();
  using enum core::Family;
  const std::pair<core::Family, const char*> plates[] = {
      {infantry, "infantry"}, {artillery, "artillery"}, {vehicle, "vehicles"}, {aircraft, "aircraft"}};
  // On narrow screens the plates stand closer together, to leave room for the groups' buttons on the right.
  const bool isNarrow = app().stage().width <= NARROW;
  float x = (isNarrow ? 212 : 224) + insets().left;
  for (const auto& [family, name] : plates) {
    const int left = draft.freeWeight(family);
    auto& plate = status->add<engine::Group>();
    plate.place({x, 44});
    plate.add<Picture>(left < 0 ? "gui/distribution/status-bg-red" : "gui/distribution/status-bg",
                       Vec{178, 66});
    plate.add<Picture>(std::string("gui/distribution/icon-") + name, Vec{58, 52}).x = -48;
    plate.add<kit::Label>(std::to_string(left), engine::TextStyle{.size = 34}).x = 30;
    x += isNarrow ? 178 : 188;
  }
}

void DraftScene::drawGroups() {
  groups->clear();
  const engine::Stage& stage = app().stage();
  const bool isNarrow = stage.width <= NARROW;
  const std::vector<ArmyDraft::Group> army = draft.groups();
  const int count = int(army.size());
  for (int i = 1; i <= std::min(count + 1, core::ARMY_GROUPS); ++i) {
    auto& button = groups->add<engine::Group>();
    const float pitch = isNarrow ? 68.5f : 84;  // seven buttons fit above the unit cards
    button.place({stage.width - 64 - insets().right - (isNarrow && i % 2 == 0 ? 89 : 0),
                  (isNarrow ? 56 : 52) + pitch * float(i - 1)});
    button.scale(isNarrow ? 0.8f : 0.71f);
    if (i > count) {
      button.add<Picture>("gui/distribution/btn-new", Vec{117, 119});
      battlefield::onQuickPress(context, button, [this] {
        if (const int fresh = draft.addGroup()) selectedGroup = fresh;
        refresh();
      });
      continue;
    }
    button.add<Picture>(i == selectedGroup ? "gui/distribution/btn-selected" : "gui/distribution/btn-def",
                        Vec{117, 119});
    const ArmyDraft::Group& held = army[std::size_t(i - 1)];
    if (held.total() == 0) {
      button.add<kit::Label>(std::to_string(i), engine::TextStyle{.size = 46}).alpha =
          i == selectedGroup ? 1 : 0.5f;
    } else {
      const auto most = std::ranges::max_element(held.units, {}, &std::pair<const int, int>::second);
      button.add<kit::Icon>(context, kit::Icon::unit, most->first,
                            kit::IconStyle{.mode = kit::IconMode::pin, .scale = 0.8f});
      addCount(button, held.total(), {38, 38});
    }
    battlefield::onQuickPress(context, button, [this, i] {
      if (isErasing && erasePlane(i)) return;
      selectedGroup = i;
      refresh();
    });
    decorate(button, i);
  }
}

void DraftScene::drawStock(const std::vector<int>& kinds) {
  const engine::Stage& stage = app().stage();
  if (cards) stockPosition = cards->position();
  stock->clear();  // removes the cards, so `firstCard` becomes null
  const float left = 268 + insets().left, right = stage.width - 12 - insets().right, width = right - left;
  const float y = stage.height - 84;
  stock->add<Picture>("gui/distribution/army-bg", Vec{width, 168}).place({left + width / 2, y});
  stock
      ->add<kit::Label>(context.texts["your_army"],
                        engine::TextStyle{.size = 22, .colour = rgb(0xFFD27A), .align = Align::left})
      .place({left + 40, y - 62});
  cards = &stock->add<engine::ScrollView>(Vec{width - 36, 124}, engine::ScrollStyle{.across = true});
  cards->place({left + width / 2, y + 15});

  std::vector<float> places;  // of the cards whose units fit into the army
  float x = addFirstCards(0);
  // If the visible part of the row ended between two cards, the row would look complete. So the cards move a
  // little.
  constexpr float TOO_LITTLE = 20, INDENT = 30;
  if (std::fmod(cards->size.x - x, CARD) < TOO_LITTLE) x += INDENT;
  for (const int id : kinds) {
    if (draft.unplaced(id) < 1) {
      auto& gap = cards->content().add<Picture>("gui/distribution/card-def", Vec{112, 118});
      gap.place({x + CARD / 2, 62});
      gap.alpha = 0.4f;
      x += CARD;
      continue;
    }
    if (hasRoomFor(id)) places.push_back(x + CARD / 2);
    addUnitCard(x + CARD / 2, id);
    x += CARD;
  }
  if (!draft.canFight() && !firstCard) {
    if (!gaps.empty()) {  // the text needs their room
      gaps.clear();
      return drawStock({});
    }
    const float room = width - 36 - x - 30;
    cards->content()
        .add<kit::RichText>(context.texts["no_units_left"],
                            kit::RichStyle{.size = 26, .width = room, .height = 110, .align = Align::left})
        .place({x + 15 + room / 2, 62});
  }
  cards->length = addLastCards(x);
  cards->jumpTo(stockPosition);
  // With nothing but gaps in view, it looks as if no units were left. So the gaps close: there is no card that could
  // slide away from the finger.
  const auto isInView = [this](float place) {
    return place > cards->position() && place < cards->position() + cards->size.x;
  };
  if (gaps.empty() || places.empty() || std::ranges::any_of(places, isInView)) return;
  gaps.clear();
  drawStock(kindsInStock());
}

void DraftScene::addUnitCard(float x, int kind) {
  auto& card = cards->content().add<engine::Group>();
  if (!firstCard) firstCard = card;
  card.place({x, 62});
  card.add<Picture>(kind == selectedKind ? "gui/distribution/card-sel" : "gui/distribution/card-def",
                    Vec{112, 118});
  auto& icon = card.add<kit::Icon>(context, kit::Icon::unit, kind,
                                   kit::IconStyle{.mode = kit::IconMode::pin, .scale = 0.8f});
  icon.y = -10;
  auto& name = card.add<kit::Label>(context.player.dict.units[kind].name.text,
                                    engine::TextStyle{.size = 18, .lineHeight = 0.9f});
  name.fit({94, 30}, 9);
  name.y = 34;
  if (const int count = draft.unplaced(kind); count > 1) addCount(card, count, {36, -40});
  battlefield::onQuickPress(context, card, [this, kind] {
    if (nextKindHint)
      nextKindHint->remove();  // the message names the kind that the game selected before this tap
    tapsCountFrom = 0;
    takesNext = false;
    selectedKind = kind;
    isErasing = false;
    refresh();
    unitChosen();
  });
}

engine::Group& DraftScene::addArmyCard(float x, const std::string& title, const std::string& price,
                                       std::optional<store::Currency> currency, std::function<void()> taken) {
  auto& card = cards->content().add<engine::Group>();
  card.place({x + 96, 62});
  card.add<Picture>("gui/distribution/card-base-army", Vec{190, 118});
  auto& name = card.add<kit::Label>(title, engine::TextStyle{.size = 24});
  name.y = -34;
  name.fit(170);
  // This card says "Straight into battle", because the cards of units only select a unit.
  kit::write(card, context.texts["base_army_desc"], 17, {0, -9}, PALE, 170);
  if (currency) kit::fitInto(card.add<kit::Icon>(context, *currency), {44, 36}, {-34, 23});
  auto& label = card.add<kit::Label>(price, engine::TextStyle{.size = 32});
  label.place({currency ? 22.f : 0.f, 20});
  label.fit(170);
  kit::onPress(context, card, [this, &card, taken = std::move(taken)] {
    // If the card is only partly visible, the first tap only scrolls to it. Taking the army may cost
    // something or begin a battle, so the player should see the whole card before.
    const float from = card.x - 95 - cards->position();
    if (from >= -1 && from + 190 <= cards->size.x + 1) return taken();
    cards->scrollTo(std::clamp(card.x - cards->size.x / 2, 0.f, cards->range()), {.time = 300});
  });
  return card;
}

void DraftScene::confirmReadyArmy(const std::string& title, const store::Price& price,
                                  const std::string& goods, std::function<void()> agreed) {
  const auto hire = [scene = engine::Ref(*this), agreed = std::move(agreed)] {
    if (scene) agreed();
  };
  const bool hasPlaced = draft.hasOwnUnits();
  const std::string staysHome = hasPlaced ? std::string(context.texts["placed_army_stays"]) : "";
  if (price.amount)
    kit::askToPay(context, app(),
                  {.title = title,
                   .goods = goods + (hasPlaced ? '\n' + staysHome : ""),
                   .price = price,
                   .agreed = hire,
                   .isLong = true});
  else if (hasPlaced)
    kit::showNotice(context, app(),
                    {.title = title,
                     .text = staysHome,
                     .button = context.texts["yes"],
                     .pressed = hire,
                     .other = context.texts["not_now"]});
  else
    hire();
}

}
