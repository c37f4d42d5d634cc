#pragma once
#include "api/battles.h"
#include "online/handshake.h"
#include "online/open_army.h"
#include "online/open_duel.h"
#include "online/versus.h"

namespace online {

// Finds an opponent for an army and leads into the battle, or home. The server pairs the players and keeps
// the record of the battle. Two devices first meet on the lobby channel; who meets nobody asks again, until
// the time is up. Where the server plays the other side itself, the battle begins at once.
class OpponentSearch : public engine::Owner {
 public:
  struct Army {
    api::Army units;
    Hire hire = {};
  };
  OpponentSearch(engine::App&, kit::Context&, const OpenArmy&);
  void start(Army);  // once
  bool running() const { return bool(overlay); }
  bool hasMet() const { return isMet; }  // the opponent: the battle begins
  void leave();  // its scene goes, maybe because another button was pressed at the same time

 private:
  void request();
  void answered(const api::Result<api::FindOpponent>&);
  void look(engine::Ms elapsed);  // for the other one
  void fetch();
  void received(const api::Result<api::GetBattleData>&);
  void tryAgain(engine::Ms delay);
  void introduce();
  void enter();
  void giveUp(bool isLineCut);
  void callOff();

  kit::Context& context;
  const OpenArmy terms;
  Army army;
  engine::Ref<Versus> overlay;
  engine::Task retry;
  std::unique_ptr<Handshake> handshake;
  OpenDuel duel;                     // what is known of it so far
  std::array<Combatant, 2> players;  // the host first
  int failures = 0;
  bool isOver = false;
  bool isMet = false;
  bool isCleared = false;  // the versus screen goes by itself
};

}
