// Searches for an opponent for an online battle. Then opens the battle, or the base if nobody was found.
#pragma once
#include "api/battles.h"
#include "online/handshake.h"
#include "online/open_army.h"
#include "online/open_duel.h"
#include "online/versus.h"

namespace online {

// The server pairs the players. Their devices then find each other by a Handshake. If the opponent's device
// doesn't answer, the search begins again, until the countdown on the versus screen ends. Battles against
// bots need no handshake.
class OpponentSearch : public engine::Owner {
 public:
  struct Army {
    api::Army units;
    Hire hire = {};
  };
  OpponentSearch(engine::App&, kit::Context&, const OpenArmy&);
  void start(Army);  // can be called once
  bool running() const { return bool(overlay); }
  bool hasMet() const { return isMet; }  // an opponent was found, and the battle begins
  void leave();                          // ends the search; call it when the scene closes

 private:
  void request();
  void answered(const api::Result<api::FindOpponent>&);
  void continueHandshake(engine::Ms elapsed);
  void fetch();
  void received(const api::Result<api::GetBattleData>&);
  void waitForOpponent();
  void retryAfterFailure();
  void searchAgain();
  void introduce();
  void enter();
  void giveUp(bool isLineCut);
  void callOff();

  kit::Context& context;
  const OpenArmy terms;
  Army army;
  engine::Ref<Versus> overlay;  // empty before the search, and when the versus screen closes by itself
  engine::Task retry;
  std::unique_ptr<Handshake> handshake;
  OpenDuel duel;                     // filled step by step
  std::array<Combatant, 2> players;  // the host first
  int failures = 0;
  bool isOver = false;
  bool isMet = false;
};

}
