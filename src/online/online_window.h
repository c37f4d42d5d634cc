#pragma once
#include "kit/window.h"
#include "online/answer_cache.h"
#include "online/quest_list.h"
#include "online/top_list.h"
#include "player/player.h"

namespace online {

// From here the player goes into battles against others. Shows how he stands among them, and the quests of
// the day. What the server tells comes piece by piece; each part waits for its own.
class OnlineWindow : public kit::Window {
 public:
  OnlineWindow(engine::Parent, kit::Context&, AnswerCache&);

  // The reward of a quest, twice as much for premium players; false: the server gives none.
  static bool credit(player::Player&, const nlohmann::json& answer);

 private:
  void addTitle();
  void addPlayer();
  void addWayToBattle();
  void load(), loadQuests();
  void showPlayer(const nlohmann::json&);
  void showPlace(int period);
  void take(const OnlineQuest&);
  void teach();
  void fight();

  AnswerCache& answers;
  engine::Group* player = nullptr;
  kit::TextShadow *online = nullptr, *place = nullptr, *wins = nullptr;
  QuestList* quests = nullptr;
  TopList* top = nullptr;
  engine::Node* startButton = nullptr;
  struct Standing {
    int rating = 0, wins = 0;
  };
  std::array<Standing, 3> standings;  // today, this month, ever
  bool isLeaving = false;
};

}
