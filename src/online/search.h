#pragma once
#include "api/battles.h"
#include "online/open_lobby.h"
#include "online/open_online.h"
#include "online/versus.h"

namespace online {

// Finds an opponent for an army and leads into the battle, or home. The server pairs the players and keeps
// the record of the battle. Where it plays the other side itself, the battle begins at once. Two devices
// would first have to meet on a relay, which this game can't do yet: it asks again instead, until the time is
// up.
class Search : public engine::Owner {
 public:
  struct Army {
    api::Army units;
    bool isReady = false;  // a ready-made one, not the player's
    int price = 0;         // coins; the battle takes them when it begins
  };
  Search(engine::App&, kit::Context&, const OpenArmy&);
  void start(Army);  // once
  bool running() const { return bool(overlay); }

 private:
  void request();
  void answered(const api::Result<api::FindOpponent>&);
  void fetch();
  void received(const api::Result<api::GetBattleData>&);
  void tryAgain(engine::Ms delay);
  void enter(OpenDuel);
  void giveUp(bool isLineCut);

  kit::Context& context;
  const OpenArmy terms;
  Army army;
  engine::Ref<Versus> overlay;
  engine::Task retry;
  std::int64_t battle = 0;
  int failures = 0;
  bool isOver = false;
};

}
