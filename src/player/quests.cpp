#include "player/quests.h"

#include <algorithm>
#include <map>
#include <nlohmann/json.hpp>
#include <set>

#include "core/constants.h"
#include "player/building_kind.h"
#include "player/home_base.h"
#include "player/player.h"
#include "player/records.h"
#include "player/task_kind.h"
#include "player/wallet.h"
#include "store/dictionary.h"

namespace player {

Quests::Quests(Player& player, store::Store& store)
    : PlayerModule(player), quests_local(store), big_quests(store), premium_quests(store), events(store) {}

using nlohmann::json;

static void to_json(json& stored, const Quests::QuestState& state) {
  json objectives = json::array();
  for (const Quests::Objective& objective : state.objectives)
    objectives.push_back(
        {{"type", objective.type}, {"value", objective.value}, {"status", int(objective.isDone)}});
  stored = {{"start_time", state.start_time}, {"objectives", objectives}};
}

static void from_json(const json& stored, Quests::QuestState& state) {
  const auto number = [](const json& object, const char* name) {
    const auto value = object.find(name);
    return value != object.end() && value->is_number() ? value->get<std::int64_t>() : 0;
  };
  if (!stored.is_object()) return;
  state.start_time = number(stored, "start_time");
  if (const auto objectives = stored.find("objectives"); objectives != stored.end() && objectives->is_array())
    for (const json& entry : *objectives)
      if (entry.is_object())
        state.objectives.push_back(
            {int(number(entry, "type")), number(entry, "value"), number(entry, "status") == 1});
}

namespace {

using core::DAY;
constexpr Time PREMIUM_PERIOD = 30 * DAY;

constexpr TextKey STATE = "current_global_mission_data",
                  PREMIUM_STATE = "current_global_premium_mission_data";

// Returns the quest's objectives: their types and targets.
std::map<int, std::int64_t> targetsOf(const store::Dictionary& dict, int quest) {
  std::map<int, std::int64_t> targets;
  for (const dict::BigQuestTask& task : dict.big_quests_tasks)
    if (task.big_quest_id == quest) targets[task.type] = task.target;
  return targets;
}

void reportTo(Quests::QuestState& state, int type, std::int64_t value) {
  using Tally = TaskKind::Tally;
  const Tally tally = taskKind(type).tally;
  if (tally == Tally::wars) value = 1;
  const auto entry = std::ranges::find(state.objectives, type, &Quests::Objective::type);
  if (entry == state.objectives.end())
    state.objectives.push_back({type, value});
  else if (tally == Tally::last)
    entry->value = value;
  else if (tally == Tally::maximum)
    entry->value = std::max(entry->value, value);
  else
    entry->value += value;
}

// Missions and building levels also count if the player reached them before the quest began. Players who have built
// everything couldn't reach them again.
std::set<int> tasksWithEarlierProgress() {
  std::set<int> tasks{TaskKind::mission};
  for (const BuildingKind& kind : buildingKinds())
    if (kind.task) tasks.insert(kind.task);
  return tasks;
}

// Returns how many of the quest's objectives are reached, in per cent.
int percentReached(const store::Dictionary& dict, int quest, const Quests::QuestState& state) {
  int total = 0, done = 0;
  for (const dict::BigQuestTask& task : dict.big_quests_tasks) {
    if (task.big_quest_id != quest) continue;
    ++total;
    done += std::ranges::any_of(state.objectives, [&](const Quests::Objective& objective) {
      return objective.type == task.type && objective.value >= task.target;
    });
  }
  return total ? 100 * done / total : 0;
}

}

std::int64_t Quests::QuestState::value(int type) const {
  for (const Objective& objective : objectives)
    if (objective.type == type) return objective.value;
  return 0;
}

Quests::QuestState Quests::bigQuestState(bool isPremium) const {
  return settings.getJson(isPremium ? PREMIUM_STATE : STATE).get<QuestState>();
}

Time Quests::endOf(const dict::BigQuest& quest) const {
  return bigQuestState(quest.is_premium).start_time + (quest.is_premium ? PREMIUM_PERIOD : quest.time * DAY);
}

void Quests::resetBigQuest(int questId) {
  setSetting("current_global_mission", questId);
  setSetting("last_war_check", 0);
  setSetting("current_global_mission_progress", 0);
  settings.setJson(STATE, QuestState{now(), {}});
}

void Quests::endExpiredQuests() {
  const dict::BigQuest* quest = dict.big_quests.find(int(getSetting("current_global_mission")));
  if (quest && bigQuestState(false).start_time && endOf(*quest) < now()) resetBigQuest(0);
  if (const Time start = bigQuestState(true).start_time; start && start + PREMIUM_PERIOD < now())
    startPremiumPeriod();
}

void Quests::startPremiumPeriod() { settings.setJson(PREMIUM_STATE, stateAtStart()); }

Quests::QuestState Quests::stateAtStart() const {
  QuestState state{now(), {}};
  for (const int task : tasksWithEarlierProgress()) reportTo(state, task, earlierProgress(task));
  return state;
}

bool Quests::countForBigQuests(int type, std::int64_t value) {
  const bool isWar = taskKind(type).tally == TaskKind::Tally::wars;
  return transaction([&] {
    const bool isNews = !isWar || value != getSetting("last_war_check");
    endExpiredQuests();
    if (isNews) {
      countForRunning(type, value);
      countForPremium(type, value);
    }
    if (isWar) setSetting("last_war_check", value);
    updateBigQuests();
    return true;
  });
}

void Quests::countForRunning(int type, std::int64_t value) {
  const int quest = int(getSetting("current_global_mission"));
  QuestState state = bigQuestState(false);
  if (!quest || !state.start_time) return;
  reportTo(state, type, value);
  const auto targets = targetsOf(dict, quest);
  for (Objective& objective : state.objectives)  // finished objectives stay finished
    if (const auto target = targets.find(objective.type); target != targets.end())
      objective.isDone |= objective.value >= target->second;
  settings.setJson(STATE, state);
}

void Quests::countForPremium(int type, std::int64_t value) {
  QuestState state = bigQuestState(true);
  if (!state.start_time) return;
  reportTo(state, type, value);
  settings.setJson(PREMIUM_STATE, state);
}

void Quests::updateBigQuests() {
  std::ignore = transaction([&] {
    endExpiredQuests();
    const dict::BigQuest* running = dict.big_quests.find(int(getSetting("current_global_mission")));
    if (running && hasMissionPack(*running)) resetBigQuest(0);
    updateRunningQuest();
    return updatePremiumQuests();
  });
}

void Quests::updateRunningQuest() {
  const int quest = int(getSetting("current_global_mission"));
  const auto targets = targetsOf(dict, quest);
  if (!quest || targets.empty()) return;
  const std::int64_t done = std::ranges::count_if(
      bigQuestState(false).objectives,
      [&](const Objective& objective) { return objective.isDone && targets.contains(objective.type); });
  setSetting("current_global_mission_progress", 100 * done / std::int64_t(targets.size()));
}

bool Quests::updatePremiumQuests() {
  if (!bigQuestState(true).start_time) startPremiumPeriod();
  const QuestState state = bigQuestState(true);
  for (const dict::BigQuest& quest : dict.big_quests) {
    if (!quest.is_premium) continue;
    const PremiumQuest* known = premium_quests.find(&PremiumQuest::big_quest_id, quest.id);
    PremiumQuest row = known ? *known : PremiumQuest{.big_quest_id = quest.id};
    if (row.progress >= 100) continue;  // its prize is waiting or taken
    row.progress = percentReached(dict, quest.id, state);
    if (known && known->progress == row.progress) continue;
    if (!premium_quests.addOrUpdate(row)) return false;
  }
  return true;
}

bool Quests::startBigQuest(int questId) {
  const dict::BigQuest* quest = dict.big_quests.find(questId);
  if (!quest || quest->is_premium || !availabilityOf(questId).isAvailable) return false;
  return transaction([&] {
    // If the running quest is finished, the player gets its prize before the new quest starts.
    const dict::BigQuest* running = dict.big_quests.find(int(getSetting("current_global_mission")));
    if (running && canTakeBigQuestPrize(*running) && !takeBigQuestPrize(running->id)) return false;
    resetBigQuest(questId);
    for (const int task : tasksWithEarlierProgress()) countForBigQuests(task, earlierProgress(task));
    return true;
  });
}

bool Quests::countsEarlierProgress(int task) { return tasksWithEarlierProgress().contains(task); }

std::int64_t Quests::earlierProgress(int task) const {
  std::int64_t highest = 0;
  if (task == TaskKind::mission)
    for (const ReachedObjective& row : player.records.goals)
      highest = std::max<std::int64_t>(highest, row.mission_id);
  for (const BuildingKind& kind : buildingKinds())
    if (kind.task && kind.task == task)
      highest = std::max<std::int64_t>(highest, player.homeBase.highestLevel(kind.id));
  return highest;
}

int Quests::progressOf(const dict::BigQuest& quest) const {
  const bool isRunning = quest.is_premium || getSetting("current_global_mission") == quest.id;
  const QuestState state = isRunning ? bigQuestState(quest.is_premium) : stateAtStart();
  const PremiumQuest* premium = premium_quests.find(&PremiumQuest::big_quest_id, quest.id);
  const int reached = !isRunning         ? percentReached(dict, quest.id, state)
                      : quest.is_premium ? (premium ? premium->progress : 0)
                                         : int(getSetting("current_global_mission_progress"));
  const auto targets = targetsOf(dict, quest.id);
  if (reached >= 100 || targets.empty()) return reached;
  std::int64_t parts = 0;
  for (const Objective& objective : state.objectives)
    if (const auto target = targets.find(objective.type);
        target != targets.end() && !objective.isDone && objective.value < target->second)
      parts += 100 * objective.value / target->second;
  return std::min(reached + int(parts / std::int64_t(targets.size())), 99);
}

void Quests::countLevel(int kind, int level) {
  if (const int task = buildingKind(kind).task) countForBigQuests(task, level);
}

Quests::ObjectivePayment Quests::objectivePayment(int questId, int type) const {
  const dict::BigQuest* quest = dict.big_quests.find(questId);
  const auto targets = targetsOf(dict, questId);
  const auto target = targets.find(type);
  const std::optional<Currency> currency = taskKind(type).currency;
  if (!quest || target == targets.end() || !currency) return {};
  ObjectivePayment payment{.currency = *currency, .left = target->second};
  const bool isRunning = quest->is_premium || getSetting("current_global_mission") == questId;
  if (isRunning)
    payment.left = std::max<std::int64_t>(target->second - bigQuestState(quest->is_premium).value(type), 0);
  payment.amount = std::clamp<std::int64_t>(player.wallet.amount(payment.currency), 0, payment.left);
  payment.isOpen = isRunning && payment.amount > 0;
  return payment;
}

bool Quests::payObjective(int questId, int type, std::int64_t amount) {
  updateBigQuests();  // ends the quest if its time is over
  const ObjectivePayment payment = objectivePayment(questId, type);
  amount = std::min(amount, payment.left);
  return payment.isOpen && amount > 0 && player.wallet.charge({int(amount), payment.currency}, [&] {
    return countForBigQuests(type, amount);
  });
}

bool Quests::hasMissionPack(const dict::BigQuest& quest) const {
  return quest.prize_type == dict::BigQuest::missionPack && player.records.ownsPack(MOSCOW_PACK);
}

bool Quests::canTakeBigQuestPrize(const dict::BigQuest& quest) const {
  if (!quest.is_premium)
    return getSetting("current_global_mission") == quest.id &&
           getSetting("current_global_mission_progress") >= 100;
  const PremiumQuest* premium = premium_quests.find(&PremiumQuest::big_quest_id, quest.id);
  return player.isPremium() && premium && premium->progress == 100;
}

bool Quests::hasBigQuestPrize() const {
  return std::any_of(dict.big_quests.begin(), dict.big_quests.end(),
                     [&](const dict::BigQuest& quest) { return canTakeBigQuestPrize(quest); });
}

bool Quests::takeBigQuestPrize(int questId) {
  const dict::BigQuest* quest = dict.big_quests.find(questId);
  if (!quest || !canTakeBigQuestPrize(*quest)) return false;
  return player.wallet.credit(prizeOf(*quest), [&] {
    if (!big_quests.add({.big_quest_id = questId})) return false;
    if (quest->is_premium)
      return premium_quests.update(premium_quests.find(&PremiumQuest::big_quest_id, questId)->id,
                                   [](PremiumQuest& row) { row.progress = 101; });
    resetBigQuest(0);
    return true;
  });
}

std::vector<const dict::BigQuest*> Quests::openBigQuests() const {
  std::vector<const dict::BigQuest*> open;
  for (const dict::BigQuest& quest : dict.big_quests)
    if (!big_quests.find(&BigQuest::big_quest_id, quest.id)) open.push_back(&quest);
  return open;
}

std::vector<const dict::BigQuest*> Quests::offeredBigQuests(bool isPremium) const {
  constexpr int CHAIN = 2;  // type of the quests that are offered one after another
  std::vector<const dict::BigQuest*> offered;
  bool isChainOpen = false;
  for (const dict::BigQuest* quest : openBigQuests()) {
    if (quest->prize_type == dict::BigQuest::missionPack && !player.records.isPackOffered(MOSCOW_PACK))
      continue;
    if (hasMissionPack(*quest)) continue;
    // Offers only the first CHAIN quest whose prize wasn't taken. If it is disabled, offers no CHAIN quest.
    if (quest->type == CHAIN && std::exchange(isChainOpen, true)) continue;
    if (quest->is_enabled && bool(quest->is_premium) == isPremium && availabilityOf(quest->id).isAvailable)
      offered.push_back(quest);
  }
  return offered;
}

}
