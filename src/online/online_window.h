#pragma once
#include "kit/window.h"
#include "online/quest_list.h"
#include "online/top_list.h"
#include "player/player.h"

namespace online {

// From here the player goes into battles against others. Shows how he stands among them, and the quests of
// the day. What the server tells comes piece by piece; each part waits for its own.
class OnlineWindow : public kit::Window {
 public:
  OnlineWindow(engine::Parent, kit::Context&, engine::Owner& lobby);

  // The reward of a quest, twice as much for premium players; false: the server gives none.
  static bool credit(player::Player&, const api::GetQuestReward::Answer&);

 private:
  void addTitle();
  void addPlayer();
  void addWayToBattle();
  void load(), loadQuests();
  void showPlayer(const api::GetMyRating::Answer&);
  void showPlace(int period);
  void take(const QuestList::Quest&);
  void teach();
  void fight();

  engine::Owner& lobby;  // lives as long as the game
  engine::Group* player = nullptr;
  kit::TextShadow *online = nullptr, *place = nullptr, *wins = nullptr;
  kit::Spinner* spinner = nullptr;  // until the player's panel is filled
  QuestList* quests = nullptr;
  TopList* top = nullptr;
  engine::Node* startButton = nullptr;
  std::array<api::GetMyRating::Standing, 3> standings;  // today, this month, ever
  bool isLeaving = false;
};

}
