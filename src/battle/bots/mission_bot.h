#pragma once
#include <map>
#include <optional>
#include <vector>

#include "battle/battle.h"
#include "battle/bots/bot_player.h"
#include "core/geometry.h"

namespace battle {

struct Unit;

// Plays one side of a battle: a player without hands. It sees what its side sees, remembers it, and speaks
// through the same orders as a finger. Good enough to win missions whose army suits them; mission checks and
// the opponents of online battles stand on it.
//
// The army moves as one body, in bounds short enough to stay together, toward what the mission asks for,
// or toward the nearest known enemy, or toward ground that nobody has seen yet.
// On contact everybody attacks the same target. Guns are hitched up behind the body
// and stand ready when it fights, long-range guns and planes strike the densest crowd.
class MissionBot : public BotPlayer {
 public:
  explicit MissionBot(Side side, Origin origin = Origin::local, int reinforcements = 1);
  void step(Battle&) override;  // thinks once a second
  // Knows what the goal says, and not where: goes from house to house, and for whoever shows himself.
  void forgetMap() { forgetful = true; }

 private:
  struct Enemy {
    core::Cell cell;
    BuildingId house;
    float strength = 0;
    double seen = 0;  // battle milliseconds
    int kind = 0;
  };
  using Enemies = std::map<UnitId, Enemy>;
  struct Army {
    std::vector<const Unit*> body, guns, batteries;
    core::Cell middle;
    float reach = 0;
  };
  struct Assignment {  // what a body of men is about
    core::Cell bound;  // where it was sent last
    double boundSince = -1e9;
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
  bool lost(core::Cell) const;  // given up, or beside it
  Enemies::const_iterator nearest(core::Cell from, int kind = 0) const;
  void fight(Battle&, const Army&, UnitId target, const Enemy&);
  void guard(Battle&, const Army&, const std::vector<core::Cell>& places);
  void guardPlace(Battle&, const Army&, core::Cell place);
  void advance(Battle&, const Army&, core::Cell to);
  void deploy(Battle&, const std::vector<const Unit*>&, bool ready);
  void placeGuns(Battle&, const Army&, bool contact);
  void bombard(Battle&, const Army&);
  std::optional<core::Cell> crowd(const Battle&, core::Cell from, float nearest, float farthest) const;
  template <class What>
  void give(Battle& battle, What what) {
    battle.give({side, origin, std::move(what)});
  }

  Side side;
  Origin origin;
  int reinforcements;
  bool forgetful = false;
  double next = 0;
  Enemies known;
  core::Grid<std::uint8_t> explored;
  Assignment assignment;
  std::vector<Assignment> posts;    // one for each place to be held
  std::vector<core::Cell> givenUp;  // ground that could not be reached
};

}
