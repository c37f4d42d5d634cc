// Timed events, each with a list of big quests.
#include <algorithm>
#include <charconv>

#include "core/constants.h"
#include "player/player.h"
#include "player/quests.h"
#include "store/dictionary.h"

namespace player {

using core::DAY;

std::vector<int> Quests::questsOf(const dict::BigQuestEvent& event) const {
  const std::string_view list = event.quests_id;
  std::vector<int> ids;
  for (const char *at = list.data(), *end = at + list.size(); at < end;) {
    int id = 0;
    const auto [next, error] = std::from_chars(at, end, id);
    if (error == std::errc()) ids.push_back(id);
    at = next == at ? at + 1 : next;
  }
  return ids;
}

Quests::Availability Quests::availabilityOf(int questId) const {
  Availability answer;
  const Time time = now();
  for (const dict::BigQuestEvent& event : dict.big_quests_events) {
    const std::vector<int> ids = questsOf(event);
    if (questId != HERO_QUEST && std::ranges::find(ids, questId) == ids.end()) continue;
    const auto start = core::parseDateTime(event.date_start, player.zone),
               end = core::parseDateTime(event.date_finish, player.zone);
    const bool isOn = start && end && *start <= time && time <= *end;
    if (questId != HERO_QUEST || isOn) answer.eventId = event.id;
    answer.isAvailable &= isOn || questId == HERO_QUEST;
  }
  return answer;
}

Quests::EventStatus Quests::statusOf(const dict::BigQuestEvent& event) const {
  EventStatus status{.quests = questsOf(event)};
  status.end = core::parseDateTime(event.date_finish, player.zone).value_or(0);
  status.quests.push_back(HERO_QUEST);
  std::erase_if(status.quests, [&](int id) { return !dict.big_quests.find(id); });
  int completed = 0;
  for (int id : status.quests) {
    const dict::BigQuest& quest = dict.big_quests[id];
    const PremiumQuest* premium = premium_quests.find(&PremiumQuest::big_quest_id, id);
    const bool isReached =
        quest.is_premium ? premium && premium->progress == 100 : canTakeBigQuestPrize(quest);
    if (isReached) status.questWithPrize = id;
    // An ordinary quest counts as completed even before the player takes its prize, a premium quest only
    // afterwards.
    const bool isCompleted = quest.is_premium ? premium && premium->progress > 100
                                              : isReached || big_quests.find(&BigQuest::big_quest_id, id);
    completed += isCompleted;
    if (!isCompleted && (!status.nextQuest || getSetting("current_global_mission") == id))
      status.nextQuest = id;
  }
  const int total = std::max(int(status.quests.size()), 1);
  status.percent = (200 * completed + total) / (2 * total);
  return status;
}

int Quests::announceEvent() {
  if (getSetting("current_mission") < 5) return 0;
  const Time time = now();
  int announced = 0;
  const bool isNoted = transaction([&] {
    for (const dict::BigQuestEvent& event : dict.big_quests_events) {
      const auto start = core::parseDateTime(event.date_start, player.zone),
                 end = core::parseDateTime(event.date_finish, player.zone);
      if (!start || !end || time <= *start || time >= *end) continue;
      const int day = int((time - *start) / DAY), left = int((*end - time) / DAY);
      const Event* known = events.find(&Event::event_id, event.id);
      if (known && known->showed >= day) continue;

      const std::vector<int> quests = questsOf(event);
      const bool hasPrize = std::any_of(quests.begin(), quests.end(), [&](int id) {
        const PremiumQuest* premium = premium_quests.find(&PremiumQuest::big_quest_id, id);
        return (premium && premium->progress == 100) ||
               (getSetting("current_global_mission") == id &&
                getSetting("current_global_mission_progress") >= 100);
      });
      if (known && !hasPrize && left != 10 && left != 5 && left != 1) continue;
      if (!events.addOrUpdate({.id = known ? known->id : 0, .event_id = event.id, .showed = day}))
        return false;
      announced = event.id;
    }
    return true;
  });
  return isNoted ? announced : 0;
}

}
