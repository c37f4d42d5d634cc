// Shows how collected units leave the base: soldiers and vehicles along the roads, planes through the air.
#pragma once
#include <deque>
#include <span>

#include "base/scene/site.h"
#include "store/dictionary.h"

namespace player {
struct Unit;
}

namespace base {

class Traffic : public engine::Owner {
 public:
  explicit Traffic(Site&);
  // Lets the units leave the building one after another. They belong to the army already.
  void output(std::vector<player::Unit> units, int building);
  void cancel();  // removes all units on their way, for example when a window opens

 private:
  void release(const player::Unit&, int building);
  Site& site;
  std::vector<engine::Task> running;
  std::vector<engine::Ref<engine::Node>> released;
};

// The base has two gates. Returns the shortest way along the roads from a building's entrance to the gate
// that is nearer in a straight line. Empty if no road leads to that gate.
std::vector<Vec> wayOut(const home::BaseGrid&, home::BaseCell entrance);

// A small picture of a unit. `facing` is one of 16 directions, but soldiers only have pictures for eight.
class SmallUnit : public engine::Group {
 public:
  SmallUnit(engine::Parent, const store::dict::Unit&, int facing);
  void turn(int facing);  // at once, without steps in between
  int facing() const { return now; }
  bool isSoldier() const { return unit.family() == core::Family::infantry; }

 private:
  const store::dict::Unit& unit;
  const std::shared_ptr<const engine::Sheet> sheet;
  int now = 0;
};

// Shows the player's vehicles in the yards of the warehouses: the oldest ones, until the yards are full. Also
// shows vehicles that are still in production.
void parkVehicles(const Site&);

}
