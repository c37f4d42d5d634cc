#pragma once
#include <deque>
#include <span>

#include "base/scene/site.h"
#include "store/dictionary.h"

namespace player {
struct Unit;
}

namespace base {

// Units that have been collected leave the base:
// vehicles, guns and soldiers along the roads, planes through the air.
class Traffic : public engine::Owner {
 public:
  explicit Traffic(Site&);
  // One after another; they are in the army already.
  void output(std::vector<player::Unit> units, int building);
  void cancel();  // whoever is on his way is gone: something else wants the player's eyes

 private:
  void release(const player::Unit&, int building);
  Site& site;
  std::vector<engine::Task> running;
  std::vector<engine::Ref<engine::Node>> released;
};

// The way from an entrance along the roads and out of the base,
// by the nearer of its two gates. Empty: no road leads there.
std::vector<Vec> wayOut(const home::BaseGrid&, home::BaseCell entrance);

// A unit as small as the base shows it, looking in one of 16 directions. Also parks at warehouses.
class SmallUnit : public engine::Group {
 public:
  SmallUnit(engine::Parent, const store::dict::Unit&, int facing);
  void turn(int facing);  // at once
  int facing() const { return now; }
  bool isSoldier() const { return unit.family() == core::Family::infantry; }

 private:
  const store::dict::Unit& unit;
  const std::shared_ptr<const engine::Sheet> sheet;
  int now = 0;
};

// The player's vehicles stand in the yards of his warehouses, in the order in which he got them.
void parkVehicles(const Site&);

}
