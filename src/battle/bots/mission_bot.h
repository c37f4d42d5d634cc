// A bot that plays one side of a battle like a player. It sees only what its side sees, remembers it, and
// gives the orders that a player can give.
#pragma once
#include <map>
#include <optional>
#include <vector>

#include "battle/battle.h"
#include "battle/bots/bot_player.h"
#include "core/geometry.h"

namespace battle {

struct Unit;

// The army moves together, in short stages. It goes where the mission wants it, or to the nearest known
// enemy, or to ground that the bot hasn't seen yet. When an enemy is near, all units without a target attack
// it. Guns follow the army, and get ready to fire when they are near its middle. Long-range guns and planes
// strike the strongest group of enemies.
class MissionBot : public BotPlayer {
 public:
  explicit MissionBot(Side side, Controller controller = Controller::local, int reinforcements = 1);
  void step(Battle&) override;  // thinks once a second
  // Hides the place of the mission's goal from the bot. The bot searches house by house, and attacks the
  // enemies that it sees. But it still knows a place that it has to hold.
  void forgetMap() { forgetful = true; }

 private:
  struct Enemy {
    core::Cell cell;
    BuildingId house;
    float strength = 0;
    double seen = 0;  // Battle::time() when the bot last saw this enemy
    int kind = 0;
  };
  using Enemies = std::map<UnitId, Enemy>;
  struct Army {
    std::vector<const Unit*> body, guns, batteries;
    core::Cell middle;
    float reach = 0;
  };
  struct Assignment {  // the present task of a group of units
    core::Cell goal;   // the cell to which the group was sent last
    double goalSince = -1e9;
    UnitId target;
    double targetSince = -1e9;
  };

  void observe(const Battle&);
  Army muster(const Battle&) const;
  static void measure(Army&);
  std::optional<core::Cell> objective(const Battle&, const Army&);
  std::optional<core::Cell> unseenHouse(const Battle&, core::Cell from) const;
  std::optional<core::Cell> unexplored(const Battle&, core::Cell from,
                                       const std::vector<core::Cell>& within) const;
  bool isGivenUp(core::Cell) const;  // the cell, or one at most two cells away, is in `givenUp`
  Enemies::const_iterator nearest(core::Cell from, int kind = 0) const;
  void fight(Battle&, const Army&, UnitId target, const Enemy&);
  void guard(Battle&, const Army&, const std::vector<core::Cell>& places);
  void guardPlace(Battle&, const Army&, core::Cell place);
  void advance(Battle&, const Army&, core::Cell to);
  void deploy(Battle&, const std::vector<const Unit*>&, bool ready);
  void placeGuns(Battle&, const Army&, bool contact);
  void bombard(Battle&, const Army&);
  std::optional<core::Cell> strongestGroup(const Battle&, core::Cell from, float nearest,
                                           float farthest) const;
  template <class What>
  void give(Battle& battle, What what) {
    battle.give({side, controller, std::move(what)});
  }

  Side side;
  Controller controller;
  int reinforcements;
  bool forgetful = false;
  double next = 0;
  Enemies known;
  core::Grid<std::uint8_t> explored;
  Assignment assignment;
  std::vector<Assignment> posts;    // one for each place to be held
  std::vector<core::Cell> givenUp;  // cells to which no path was found
};

}
