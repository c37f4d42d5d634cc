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
  void giveFirstArmy();  // gives a new player the first army
  void finishBattle(const battlefield::BattleEnded&);
  kit::Context& context;
  void notifyAtBase(const char* text, int number = 0, std::string picture = {});
  player::Army::ReturnedArmy
      returned;  // what came back from an interrupted battle; the player isn't told yet
};

}
