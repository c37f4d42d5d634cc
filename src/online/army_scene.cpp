#include "online/army_scene.h"

#include <cmath>

#include "api/server.h"
#include "base/open_base.h"
#include "battle/missions.h"
#include "battlefield/find_level.h"
#include "core/constants.h"
#include "core/lessons.h"
#include "core/tuning.h"
#include "kit/message_box.h"
#include "kit/press.h"
#include "kit/price_button.h"
#include "kit/text.h"
#include "kit/tutor.h"
#include "player/home_base.h"
#include "player/player.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace online {

using engine::Picture, engine::rgb, engine::Vec;

namespace {

constexpr char MAP[] = "multiplayer_1";  // an empty field, because the battle's map isn't known yet

int randomCoordinate(engine::Random& dice) { return int(dice.whole(1, api::ARMY_FIELD)); }

// Five units of each kind, on random cells.
api::Army scatter(std::span<const int> kinds, engine::Random& dice) {
  api::Army army;
  for (std::size_t i = 0; i < kinds.size(); ++i)
    for (int n = 0; n < core::GROUP_SIZE; ++n)
      army.push_back({int(i) + 1, kinds[i], true, randomCoordinate(dice), randomCoordinate(dice)});
  return army;
}

}

ArmyScene::ArmyScene(engine::Parent parent, kit::Context& context, const OpenArmy& terms)
    : campaign::DraftScene(parent, context, core::ONLINE_WEIGHTS),
      terms(terms),
      search(app(), context, terms) {
  const int free = core::freeGroups(context.player.homeBase.hqLevel());
  for (int i = 0; i < free; ++i) selectedGroup = draft.lend(core::FREE_GROUPS[std::size_t(i)]);
}

void ArmyScene::didShow() {
  listen<kit::ReturnToBase>([this](const kit::ReturnToBase&) { leave(); });
  context.server.updateMyData();  // the next battle mustn't begin before an open one is counted
  const auto file = app().ports().folders.resources / "src/levels" / (std::string(MAP) + ".level");
  battlefield::findLevel(*this, context, file.string(), battle::catalogueOf(context.player.dict), {},
                         [this](auto found) {
                           if (found) return show(found.value);
                           app().log("Failed to load level: " + found.problem, engine::Level::error);
                           leave();
                         });
}

void ArmyScene::show(std::shared_ptr<const battle::LevelMap> level) {
  build(std::move(level));
  restoreArmy(isWar());
  if (context.inbox.tookReadyArmy) cards->jumpTo(cards->range());
  addLastArmy();
  addSkirmish();
  checkRights();
  if (!terms.units.empty()) return search.start({scatter(terms.units, app().random), {.isReady = true}});
  teach();
}

// Names the opponent of a challenge. Also explains to beginners, once in each run of the game, that some groups of
// units are free. The lesson about the beginner's army follows, but doesn't interrupt a player who is placing units.
void ArmyScene::teach() {
  context.windows.whenFree(*this, [this] {
    if (search.running()) return;
    std::string words;
    if (!terms.opponent.empty()) words = context.texts.withColon("next_opponent") + ' ' + terms.opponent;
    if (context.player.getSetting("online_battles") < core::BEGINNER_BATTLES &&
        context.tutor.markShown(core::lesson::FREE_SQUADS))
      words += (words.empty() ? "" : "\n") + context.texts["free_squads"];
    if (!words.empty()) showHint(words);
    after(kit::readingTime(words), [this] {
      context.windows.whenFree(*this, [this] {
        if (!draft.hasOwnUnits() && !search.running()) suggestBeginnersArmy();
      });
    });
  });
}

// Once, a lesson shows beginners the card of the beginner's army. False: the player needs no such lesson.
bool ArmyScene::suggestBeginnersArmy() {
  player::Player& player = context.player;
  const bool isKnown = player.getSetting("online_viewd") != 0 || player.getSetting("noob_armies") > 0;
  if (isKnown || !context.tutor.isOn() || !pack) return false;
  player.setSetting("online_viewd", 1);
  if (hint) hint->remove();
  cards->scrollTo(cards->range(), {.time = 300});
  kit::Target card(*pack);
  card.isAlternative = [this](Vec at) { return startButton->boundsOnScreen().contains(at); };
  return context.tutor.say(
      *this,
      {.lesson = core::lesson::BEGINNERS_ARMY, .target = std::move(card), .size = 0.15f, .delay = 600});
}

// Shows a message if the player is banned from online battles or the game is too old. When the player closes
// the message, they return to the base.
void ArmyScene::checkRights() {
  const player::Player& player = context.player;
  if (player.getSetting("is_banned") == 1) kit::showMessageWindow(context, app(), kit::Message::banned);
  if (player.getSetting("strike_until") > 0)
    kit::showMessageWindow(context, app(), kit::Message::banned_for_a_time);
  const auto version = std::lround(1000 * std::atof(std::string(core::GAME_VERSION).c_str()));
  if (version < player.getSetting("game_version_min"))
    kit::showMessageWindow(context, app(), kit::Message::update_required);
}

void ArmyScene::leave() { app().scenes.go(base::OpenBase{.isFromBattle = true}); }

// If the placed units go into battle now, the next visit starts without them. Otherwise, the next visit
// places them again.
void ArmyScene::willHide() {
  if (arePlacedSent && search.hasMet()) forgetArmy();
  search.leave();
}

void ArmyScene::addLastArmy() {
  const engine::Stage& stage = app().stage();
  auto& button = add<engine::Group>();
  button.place({402 + insets().left, stage.height - 200});
  lastArmyFace = button.add<engine::Group>();
  armyChanged();
  kit::onPress(context, button, [this] {
    const api::Army last = lastArmy(context.player);
    if (last.empty())
      tellOfLastArmy();
    else
      search.start({.units = last});
  });
}

// New units, for example from the shop, may complete the last army.
void ArmyScene::armyChanged() {
  if (!lastArmyFace) return;
  lastArmyFace->clear();
  const bool isComplete = !lastArmy(context.player).empty();
  lastArmyFace->add<Picture>(isComplete ? "gui/kit/btn-small-blue" : "gui/kit/btn-small-grey", Vec{230, 60});
  const auto colour = isComplete ? rgb(0xFFFFFF) : rgb(0xCACACA);
  auto& label = lastArmyFace->add<kit::Label>(context.texts["last_used_army"],
                                              engine::TextStyle{.size = 24, .colour = colour});
  label.y = -10;
  label.fit(200);
  kit::write(*lastArmyFace, context.texts["base_army_desc"], 15, {0, 10}, colour, 200);
}

// Explains why the last army can't fight again.
void ArmyScene::tellOfLastArmy() {
  const auto army = api::readArmy(context.player.getText("last_net_army"));
  std::string kinds;
  for (const auto& [kind, count] : missingUnits(context.player, army.value_or(api::Army())))
    kinds += (kinds.empty() ? "" : ", ") + context.player.dict.units[kind].name.text + context.texts.colon() +
             ' ' + std::to_string(count);
  showHint(kinds.empty() ? context.texts["last_army_none"]
                         : core::fill(context.texts["last_army_short"], "##1", kinds));
}

void ArmyScene::addSkirmish() {
  if (!context.isDeveloper || !context.windows.has<OpenSkirmish>()) return;
  const engine::Stage& stage = app().stage();
  auto& button = add<engine::Group>();
  button.place({402 + insets().left, stage.height - 270});
  button.add<Picture>("gui/kit/btn-small-grey", Vec{230, 60});
  button.add<kit::Label>("SKIRMISH", engine::TextStyle{.size = 24});
  kit::onPress(context, button, [this] {
    OpenSkirmish skirmish;
    for (const api::ArmyEntry& entry : wholeArmy())
      skirmish.army.push_back({.kind = entry.unit, .group = entry.group, .cell = {entry.x, entry.y}});
    if (!skirmish.army.empty()) context.windows.open(skirmish);
  });
}

float ArmyScene::addLastCards(float x) {
  for (const ArmyOffer& army : readyArmies(context.player)) x = addPack(x, army);
  return x;
}

float ArmyScene::addPack(float x, const ArmyOffer& army) {
  const store::Price cost = army.hire.price;
  std::string title = context.texts[army.name], price = std::to_string(cost.amount);
  if (army.level) title += ' ' + context.texts.numbered("lvl", army.level);
  if (army.hire.isBeginners)
    price = std::to_string(context.player.getSetting("noob_armies") + 1) + ' ' + context.texts["from"] + ' ' +
            std::to_string(BEGINNERS_ARMIES);
  const auto currency = cost.amount ? std::optional(cost.currency) : std::nullopt;
  pack = addArmyCard(x, title, price, currency, [=, this] {
    if (search.running()) return;
    if (kit::offerMissingMoney(context, cost)) return;
    confirmReadyArmy(title, cost, kit::armyText(context, army.units), [=, this] {
      if (!search.running()) search.start({scatter(army.units, app().random), army.hire});
    });
  });
  return x + ARMY_CARD;
}

// In wars, cups and challenges, players can remove the groups that they get for free, to make room for more
// units of their own.
void ArmyScene::decorate(engine::Group& button, int number) {
  if (!isWar() || !draft.isLent(number)) return;
  button
      .add<kit::Button>(context, kit::ButtonStyle{.image = {"gui/kit/cross", 40, 40}, .tapPause = 300},
                        [this, number] {
                          draft.removeLent(number);
                          selectedGroup = number;
                          refresh();
                        })
      .place({-40, -40});
}

void ArmyScene::drawStartButton(engine::Group& face, bool isFresh) {
  const bool canFight = draft.total() > 0;
  auto& plate = face.add<Picture>(canFight ? "gui/kit/btn-green" : "gui/kit/btn-grey", Vec{250, 104});
  auto& glass = face.add<Picture>("gui/popups/vk-search-btn", Vec{66, 66});
  glass.x = -82;
  if (!canFight) glass.look.saturation = 0;
  face.add<kit::RichText>(context.texts["opponent_search"],
                          kit::RichStyle{.size = 27, .width = 150, .height = 76, .lineHeight = 27})
      .x = 34;
  if (isFresh)
    plate.from({.scale = 1.75f, .alpha = 0}, {.time = 500, .delay = 100, .ease = engine::ease::inOutElastic});
  if (canFight)
    glass.eachFrame([&glass, this](engine::Ms) {
      const float angle = float(std::fmod(app().now() / 2100, 1)) * 6.2832f;
      glass.place({-82 + 4 * std::cos(angle), 4 * std::sin(angle)});
    });
}

void ArmyScene::begin() {
  if (!draft.canFight()) {
    kit::showMessageWindow(context, app(), kit::Message::no_units);
    return;
  }
  // If the running search began with a different army, `arePlacedSent` must stay false.
  // The tutor is busy if this is the second tap of a double tap, and the lesson is about to appear.
  if (search.running() || context.tutor.isBusy() || suggestBeginnersArmy()) return;
  arePlacedSent = true;
  search.start({.units = wholeArmy()});
}

api::Army ArmyScene::wholeArmy() {
  api::Army all;
  for (const battle::PlacedUnit& unit : draft.units) {
    const auto place = [&](int chosen) { return unit.isLent ? randomCoordinate(app().random) : chosen; };
    all.push_back({unit.group, unit.kind, unit.isLent, place(unit.cell.x), place(unit.cell.y)});
  }
  return all;
}

}
