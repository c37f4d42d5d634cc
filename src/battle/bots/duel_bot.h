// A bot that plays one side of a duel for zones. It knows where all units stand, even in the fog of war, but
// its long-range guns fire only at visible ones. It decides every second, and sends its units off one after the
// other. Against beginners, it decides every six seconds, and waits with its units for theirs.
#pragma once
#include <map>
#include <set>
#include <string_view>
#include <vector>

#include "battle/battle.h"
#include "battle/bots/bot_player.h"
#include "battle/random.h"
#include "battle/unit.h"

namespace battle {

class DuelBot : public BotPlayer {
 public:
  enum class Strategy : std::uint8_t {
    zerg,         // all units go to one zone, then to the one with the fewest enemies
    cheater,      // waits in its camp, then takes zones without an owner or without enemies
    diversifier,  // sends a part of the army to each zone that isn't a camp
    defender,     // sends up to three groups to one zone; reinforcements go to zones with no or few units
  };
  static constexpr int STRATEGIES = 4;
  // Milliseconds between two decisions. SLOW is for bots that play against beginners or players who keep losing.
  static constexpr double QUICK = 1000, SLOW = 6000;
  DuelBot(Side, Strategy, std::uint64_t seed, double pause = QUICK, bool guardsLastZone = false);
  void step(Battle&) override;
  const Strategy strategy;

 private:
  using Force = std::vector<const Unit*>;
  Force force() const;  // mobile soldiers, vehicles and guns, except those on ships
  void sendFirstOrders();
  void think();
  void chooseTargetZone(bool hasFreeSlot);
  void leaveGuards(Force&);
  void defend();
  void takeFreeZones();
  void regroup();
  void callUnits(int zone, int group, int goal, int attack);
  void sail(const std::vector<UnitId>& ships);
  void sailOn();
  void bombard();
  bool isBoundFor(int zone, const Unit&);
  void send(const Force&, int zone);
  void startMarches();

  core::Cell somewhereIn(int zone);
  int count(int zone, Side) const;
  int weakestZone(Side flag, bool hasFlag, Side whose) const;
  int freeZoneNear(int zone) const;
  void flagRaised(Side by);
  const Zones& zones() const { return battle->zones(); }
  int camp() const;
  Side foe() const { return other(side); }
  template <class What>
  void give(What what) {
    battle->give({side, Controller::bot, std::move(what)});
  }

  Battle* battle = nullptr;  // valid only during step()
  const Side side;
  Random random;
  struct March {
    double at = 0;  // when the unit sets off, in battle milliseconds
    UnitId unit;
    int zone = 1;
  };
  std::vector<March> marches;
  std::map<UnitId, int> sent;      // the zone to which each unit was sent last
  std::set<UnitId> movedEnemies;   // enemies that have set out at least once
  std::vector<UnitId> passengers;  // soldiers aboard ships, who get orders when they have landed
  const double pause;
  // When the enemy owns four zones, guards stay in the fifth while the army retakes another. True against
  // players whose headquarters have at least the level core::EXPERIENCED_LEVEL.
  const bool guardsLastZone;
  double next = pause;
  // Beginners look round first, and need time for each order. So the bot sends off no more units than they do,
  // until they kill one that stands still.
  bool isPatient = pause == SLOW;
  bool isOpened = false, mayRegroup = true;
  int targetZone = 1;    // new troops go to this zone, unless the strategy is `diversifier`
  int zoneToRetake = 0;  // the zone that the army retakes from the enemy; 0: none
};

std::string_view nameOf(DuelBot::Strategy);  // the name in the server's statistics

}
