#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "battle/battle.h"
#include "battle/unit.h"

namespace battle {

// What an editor does to a battle and no order can. For battles of stagingRules(), in which everybody waits
// for targets; a developer's arena calls its armies with it, too.
class Staging {
 public:
  explicit Staging(Battle&);
  // At exactly this point. `pictureFacing`: as Unit::pictureFacing() has it. None: there is no such kind, or
  // the point lies off the map.
  UnitId add(int kind, Side, core::MapPoint, int pictureFacing = 1, int group = 0);
  void put(UnitId, core::MapPoint);
  void harden(UnitId, float hp);  // more than its kind has
  void turn(UnitId, int steps);   // one facing of its picture each, round and round
  void explode(const std::vector<UnitId>&);
  void clear(UnitId remains);  // a wreck or a body leaves the map
  void clearOrders();          // everybody's, with targets and rounds
  void start();  // placed planes fly their raid on the cell where they stand, scouts and fighters patrol

  void watchPaths(std::function<void(std::string_view name, bool begins)>);  // Paths::watch

  // Kind, place, facing and side of everybody alive:
  // [{"id":5,"x":120.5,"y":640,"fr":3,"p":1}]
  std::string save() const;
  // In place of all who are there, wrecks as well; those of one kind and side are a group. False: this is no
  // such list, nothing changed.
  bool load(std::string_view);

 private:
  World& world;
};

}
