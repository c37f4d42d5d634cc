#include "online/duel_scene.h"

#include <algorithm>
#include <cstdlib>
#include <nlohmann/json.hpp>

#include "base/open_base.h"
#include "battle/missions.h"
#include "battle/units.h"
#include "battlefield/controls.h"
#include "battlefield/player_setup.h"
#include "core/tuning.h"
#include "online/duel_result_window.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace online {

using battle::Side, engine::Vec;

namespace {
constexpr double FRAME = 1000.0 / 60;
constexpr int FEW_GROUPS = 2;  // whoever has no more may surrender

// Names of maps come from the server and become names of files.
bool isPlainName(std::string_view name) {
  return !name.empty() &&
         std::ranges::all_of(name, [](unsigned char c) { return std::isalnum(c) || c == '_' || c == '-'; });
}
}

DuelScene::DuelScene(engine::Parent parent, kit::Context& context, const OpenDuel& given)
    : Scene(parent), context(context), duel(given) {
  setup.edition = context.player.edition.party;
  setup.catalogue = battle::catalogueOf(context.player.dict);
  setup.rules = duelRules(true);
  setup.generals[std::size_t(Side::own)] = battlefield::currentGeneral(context.player);
  if (!duel.seed) duel.seed = std::uint64_t(app().random.whole(1, 1'000'000'000));
  setup.seed = duel.seed;
}

DuelScene::~DuelScene() {
  if (loader) loader->hide(true);
}

void DuelScene::didShow() {
  if (!duel.isCovered) {
    loader = app().stage().add<kit::LoadingScreen>(context);
    loader->show();
  }
  const auto fail = [this](const std::string& problem) {
    app().log("Failed to load level: " + problem, engine::Level::error);
    if (loader) loader->hide(true);
    app().scenes.go(base::OpenBase{.showNetwork = true});
  };
  if (!isPlainName(duel.map)) return fail("\"" + duel.map + "\" is no name of a map");
  context.server.getOnlineLevel(*this, duel.map, [this, fail](bool) {
    const auto file = app().ports().folders.caches / (duel.map + ".level");
    battlefield::findLevel(*this, context, file.string(), setup.catalogue, setup.rules,
                           [this, fail](auto found) {
                             if (!found) return fail(found.problem);
                             if (!found.value->start[1] || !found.value->start[2])
                               return fail(duel.map + " has no places for two armies");
                             load(found.value);
                           });
  });
}

void DuelScene::load(std::shared_ptr<const battle::LevelMap> level) {
  setup.level = std::move(level);
  placeArmies(setup, duel);
  if (isWaterMap(duel.map)) expected = 0;
  std::vector<std::function<void()>> steps{
      [this] {
        battle = std::make_unique<battle::Battle>(std::move(setup));
        if (duel.hunt) beginHunt(*battle, *duel.hunt);
      },
      [this] {
        board = std::make_unique<ZoneBoard>(*battle, context.player.tuning, isWaterMap(duel.map), duel.seed);
        field = &add<battlefield::Field>(context, *battle, battlefield::FieldOptions{.sidePins = true});
      },
      [this] { addControls(); }, [this] { field->run(0); }};
  if (!loader) {
    for (const auto& step : steps) step();
    return begin();
  }
  steps.resize(6, [] {});  // a plate of the loading screen each
  loader->run(std::move(steps), [this] {
    loader->hide(true);
    begin();
  });
}

void DuelScene::addControls() {
  signs = &field->aboveFog().add<ZoneSigns>(context, *field, *board, [this](int zone) { callUnits(zone); });
  controls = &add<Group>();
  groups = &controls->add<battlefield::GroupBar>(context, *field, context.player.isPremium() ? 3 : 2);
  if (duel.hunt) {
    timer = &controls->add<battlefield::MissionTimer>(context, *battle);
  } else {
    versus = &controls->add<VersusBar>(context);
    versus->place({app().stage().width / 2, 36});
  }
  actions = &controls->add<battlefield::ActionPanel>(context, *field);

  surrender = &controls->add<Group>();
  surrender->place({61 + app().stage().safe.left * 0.75f, 73});
  surrender->add<engine::Picture>("gui/missions/back-btn", Vec{112, 114});
  surrender->visible = false;
  battlefield::onQuickPress(context, *surrender, [this] { battle->referee().surrender(Side::own); });

  groups->wingChosen = [this](const battle::Wing& wing) { actions->offer(wing); };
  field->selectionChanged = [this] {
    actions->refresh();
    if (field->selected().empty() && !actions->hasWing()) groups->choose(0);
  };
  field->groupTapped = [this](int group) { groups->choose(group); };
  field->heard = [this](const battle::Event& event) { hear(event); };
  every(250, [this](int) {
    actions->refresh();
    if (groups->groups() <= FEW_GROUPS && !duel.hunt) surrender->visible = true;
  });
}

void DuelScene::begin() {
  payForDuel(context.player, duel);
  if (duel.hunt) {
    hunt = std::make_unique<Hunt>(*battle);
    board->endsInDraw = false;
  } else {
    addBot();
  }
  field->stepped = [this] {
    board->step(FRAME);
    if (bot) bot->step();
    if (hunt) hunt->step();
  };
  eachFrame([this](engine::Ms elapsed) {
    field->run(elapsed);
    signs->refresh(elapsed);
    if (versus) versus->refresh(*board, battle->referee());
    if (timer) timer->refresh();
    if (battle->over()) finish();
  });
  app().bus.send(DuelStarted{});
}

void DuelScene::addBot() {
  core::Random dice(duel.seed);
  const auto style = Bot::Style(dice.whole(0, 3));
  bot = std::make_unique<Bot>(*battle, *board, Side::enemy, style, dice.next());
  context.server.send(
      "sendAItype", "ai_type=" + std::string(nameOf(style)) + "&battle_id=" + std::to_string(duel.battleId));
  board->flagRaised = [this](int zone, Side side) { bot->zoneTaken(zone, side); };
}

void DuelScene::hear(const battle::Event& event) {
  groups->hear(event);
  if (const auto* changed = std::get_if<battle::event::ZoneChanged>(&event);
      changed && versus && expected-- <= 0)
    versus->tell(board->owner(changed->zone));
}

void DuelScene::callUnits(int zone) {
  const auto place = groups->freePlace();
  if (!place || !board->call(zone, Side::own, *place)) return groups->refuse();
  groups->refresh();
}

void DuelScene::finish() {
  if (std::exchange(isFinished, true)) return;
  const battle::Outcome& outcome = battle->referee().outcome();
  const DuelResult result = recordDuel(context.player, outcome, duel.hunt.has_value());
  const std::string battleId = "battle_id=" + std::to_string(duel.battleId);
  if (result.kind == DuelResult::won) {
    nlohmann::json units = nlohmann::json::object();
    for (const auto& [kind, count] : outcome.tally.start) units[std::to_string(kind)] = count;
    context.server.send("iWin", "enemy_id=" + std::to_string(duel.hunt ? 0 : duel.opponent.id) + "&kills=" +
                                    nlohmann::json(result.kills).dump() + "&units=" + units.dump() +
                                    "&mission_id=" + std::to_string(duel.mapId) + "&" + battleId);
  } else if (duel.hunt) {
    context.server.send("zevoFail", "");
  } else if (duel.isFake) {
    context.server.send("botFail", battleId);
  }
  field->select({});
  field->isCommanded = false;
  controls->to({.alpha = 0}, {300}, [this] { controls->visible = false; });
  app().bus.send(DuelEnded{duel, result.kind == DuelResult::won, result.kind == DuelResult::drawn});
  after(1200, [this, result] { showDuelResult(context, app(), duel, result); });
}

void DuelScene::willHide() { endAll(); }

OpenDuel duelFrom(const std::map<std::string, std::string>& given, int edition) {
  const auto text = [&](const char* key) {
    const auto found = given.find(key);
    return found == given.end() ? std::string() : found->second;
  };
  const auto army = [&](const char* key, std::vector<int> kinds) {
    const std::string list = text(key);
    if (!list.empty()) kinds.clear();
    for (const char* at = list.c_str(); *at; at += *at == ',') {
      char* end = nullptr;
      const long kind = std::strtol(at, &end, 10);
      if (end == at) break;
      kinds.push_back(int(kind));
      at = end;
    }
    return readyArmy(kinds);
  };
  OpenDuel duel;
  duel.map = text("map").empty() ? "multiplayer_2_1" : text("map");
  duel.seed = std::uint64_t(std::atoi(text("seed").c_str()));
  if (const int hp = std::atoi(text("hunt").c_str())) duel.hunt = TankHunt{.hp = hp};
  duel.opponent = {.id = 1, .edition = edition % 3 + 1};
  const std::vector<int> kinds = core::missionArmy(edition, 8).units;
  duel.army = army("army", kinds);
  duel.opponentArmy = army("enemy", kinds);
  return duel;
}

}
