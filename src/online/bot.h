#pragma once
#include <string_view>
#include <vector>

#include "battle/battle.h"
#include "battle/unit.h"
#include "core/random.h"
#include "online/zone_board.h"

namespace online {

// Plays one side of a duel when nobody else does. It knows the whole map, as the player at the other end
// would after a few battles, and decides once a second; its men are sent off one after the other.
class Bot {
 public:
  enum class Style : std::uint8_t {
    zerg,         // everybody to one zone, then to the weakest
    cheater,      // waits in its camp, and takes what the player leaves open
    diversifier,  // a part of the army to each zone in the middle
    defender,     // takes one zone with half the army and gathers where it is thin
  };
  Bot(battle::Battle&, ZoneBoard&, battle::Side, Style, std::uint64_t seed);
  void step();                             // after each step of the battle
  void zoneTaken(int zone, battle::Side);  // a flag has arrived at the top
  const Style style;

 private:
  using Units = std::vector<const battle::Unit*>;
  Units force() const;  // who can march
  void open();
  void think();
  void decide(bool hasFreeSlot);
  void regroup();
  void spend(int zone, int group, int goal, int attack);
  void sail(const std::vector<battle::UnitId>& ships);
  void send(const Units&, int zone);
  void carryOut();

  core::Cell somewhereIn(int zone);
  int count(int zone, battle::Side) const;
  int weakest(battle::Side flag, bool isTheirs, battle::Side whose) const;
  int openNear(int zone) const;
  int home() const { return board.home(side); }
  battle::Side foe() const { return battle::other(side); }
  template <class What>
  void give(What what) {
    battle.give({side, battle::Origin::bot, std::move(what)});
  }

  battle::Battle& battle;
  ZoneBoard& board;
  const battle::Side side;
  core::Random dice;
  struct March {
    double at = 0;  // battle milliseconds
    battle::UnitId unit;
    int zone = 1;
  };
  std::vector<March> marches;
  std::vector<battle::UnitId> crews;  // still at sea
  double next = 1000;
  bool isOpened = false, mayRegroup = true;
  int target = 1;  // where new troops go
  int rescue = 0;  // the zone that must be taken before the enemy has won by the clock; 0: he doesn't
};

// Leads the partner's units against the super-heavy tank while he himself isn't there, and lets the tank
// fight back.
class Hunt {
 public:
  explicit Hunt(battle::Battle& battle) : battle(battle) {}
  void step();  // after each step of the battle

 private:
  battle::Battle& battle;
  double next = 1000, nextOrders = 1000;
};

std::string_view nameOf(Bot::Style);  // as the server's statistics have it

}
