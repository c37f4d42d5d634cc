// Adds the campaign's scenes, and saves the results of its battles.
#pragma once
#include "battlefield/open_battle.h"
#include "kit/payments.h"
#include "player/army.h"

namespace campaign {

// Exists as long as the game.
class Campaign : public engine::Owner {
 public:
  Campaign(engine::App&, kit::Context&, kit::Payments&);

 private:
  void returnFromBattle();
  void giveFirstArmy();
  void finishBattle(const battlefield::BattleEnded&);
  void notifyAtBase(const char* text, int number = 0, std::string picture = {});
  kit::Context& context;
  // What came back from an interrupted battle. The player isn't told yet.
  player::Army::ReturnedArmy returned;
};

}
