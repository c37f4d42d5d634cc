#pragma once
#include "battlefield/open_battle.h"
#include "kit/payments.h"
#include "player/army.h"

namespace campaign {

// Belongs to the game, not to a scene: adds the campaign's scenes,
// and writes down how each battle ended even if nobody stays to look.
class Campaign : public engine::Owner {
 public:
  Campaign(engine::App&, kit::Context&, kit::Payments&);

 private:
  void returnFromBattle();
  void greet();  // a new player's first army
  void ended(const battlefield::BattleEnded&);
  kit::Context& context;
  void tell(const char* text, int number = 0, std::string picture = {});
  player::Army::Home returned;  // from a battle that the game's end broke off, until he has been told
};

}
