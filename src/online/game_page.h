#pragma once
#include "online/leaderboard.h"
#include "online/online_window.h"
#include "online/quest_list.h"
#include "player/player.h"

namespace online {

// From here the player goes into battles against others. Shows how he stands among them, and the quests of
// the day. What the server tells comes piece by piece; each part waits for its own.
class GamePage : public Page {
 public:
  GamePage(engine::Parent, kit::Context&, OnlineWindow&, engine::Owner& lobby);
  void chosen() override;

  // The reward of a quest, twice as much for premium players; false: the server gives none.
  static bool credit(player::Player&, const api::GetQuestReward::Answer&);

 private:
  void addTitle();
  void addPlayer();
  void addWayToBattle();
  void loadQuests();
  void showPlayer(const api::GetMyRating::Answer&);
  void showPlace(int chosen);
  void take(const QuestList::Quest&);

  kit::Context& context;
  OnlineWindow& window;
  engine::Owner& lobby;  // lives as long as the game
  engine::Group* player = nullptr;
  kit::TextShadow *online = nullptr, *place = nullptr, *wins = nullptr;
  engine::Ref<kit::Spinner> spinner;  // until the player's panel is filled
  bool isLoaded = false, isIncomplete = false;
  engine::Ms askedAt = 0;
  int period = 0;  // whose standing is shown: today's, the month's, that of all time
  QuestList* quests = nullptr;
  Leaderboard* top = nullptr;
  std::array<api::GetMyRating::Standing, 3> standings;  // today, this month, ever
};

}
