// The first page of the online window: the button for a battle, the player's rating, the leaderboard and the
// daily quests.
#pragma once
#include "online/leaderboard.h"
#include "online/online_window.h"
#include "online/quest_list.h"
#include "player/player.h"

namespace online {

class Lobby;

class GamePage : public Page {
 public:
  GamePage(engine::Parent, kit::Context&, OnlineWindow&, Lobby&);
  void load() override;

 private:
  void addTitle();
  void addPlayer();
  void addWayToBattle();
  void loadQuests();
  void showPlayer(const api::GetMyRating::Answer&);
  void showStanding(int chosen);
  void take(const QuestList::Quest&);

  kit::Context& context;
  OnlineWindow& window;
  Lobby& lobby;
  engine::Group* playerPanel = nullptr;
  kit::Label *playersOnline = nullptr, *rating = nullptr, *wins = nullptr;
  engine::Ref<kit::Spinner> spinner;  // until the player's panel is filled
  bool needsAnswers = true;           // the next call of load() asks the server
  engine::Ms askedAt = 0;
  int period = 0;  // which rating is shown: of today, the month, or all time
  QuestList* quests = nullptr;
  Leaderboard* leaderboard = nullptr;
  std::array<api::GetMyRating::Standing, 3> standings;  // today, this month, all time
};

}
