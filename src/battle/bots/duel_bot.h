#pragma once
#include <map>
#include <string_view>
#include <vector>

#include "battle/battle.h"
#include "battle/bots/bot_player.h"
#include "battle/random.h"
#include "battle/unit.h"

namespace battle {

// Plays one side of a duel when nobody else does. It knows the whole map, as the player at the other end
// would after a few battles, and decides once a second; its men are sent off one after the other.
class DuelBot : public BotPlayer {
 public:
  enum class Strategy : std::uint8_t {
    zerg,         // everybody to one zone, then to the weakest
    cheater,      // waits in its camp, and takes what the player leaves open
    diversifier,  // a part of the army to each zone in the middle
    defender,     // takes one zone with half the army and gathers where it is thin
  };
  static constexpr double QUICK = 1000, SLOW = 6000;  // ms between two thoughts; slow for newcomers
  DuelBot(Side, Strategy, std::uint64_t seed, double pause = QUICK, bool guardsLast = false);
  void step(Battle&) override;
  const Strategy strategy;

 private:
  using Force = std::vector<const Unit*>;
  Force force() const;  // who can march
  void open();
  void think();
  void decide(bool hasFreeSlot);
  void leaveGuards(Force&);
  void defend();
  void claim();
  void regroup();
  void spend(int zone, int group, int goal, int attack);
  void sail(const std::vector<UnitId>& ships);
  void bombard();
  bool isBoundFor(int zone, const Unit&);
  void send(const Force&, int zone);
  void carryOut();

  core::Cell somewhereIn(int zone);
  int count(int zone, Side) const;
  int weakest(Side flag, bool isTheirs, Side whose) const;
  int openNear(int zone) const;
  void flagRaised(Side by);
  const Zones& zones() const { return battle->zones(); }
  int home() const;
  Side foe() const { return other(side); }
  template <class What>
  void give(What what) {
    battle->give({side, Origin::bot, std::move(what)});
  }

  Battle* battle = nullptr;  // while it steps
  const Side side;
  Random dice;
  struct March {
    double at = 0;  // battle milliseconds
    UnitId unit;
    int zone = 1;
  };
  std::vector<March> marches;
  std::map<UnitId, int> sent;  // to which zone last
  std::vector<UnitId> crews;   // still at sea
  const double pause;
  const bool guardsLast;  // zone, while all others go to win one back; newcomers may walk in
  double next = pause;
  bool isOpened = false, mayRegroup = true;
  int target = 1;  // where new troops go
  int rescue = 0;  // the zone that must be taken before the enemy has won by the clock; 0: he doesn't
};

std::string_view nameOf(DuelBot::Strategy);  // as the server's statistics have it

}
