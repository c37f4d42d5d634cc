// Lets the developers' tools change a battle directly, for example add, move or turn units.
#pragma once
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "battle/battle.h"
#include "battle/unit.h"

namespace battle {

class Staging {
 public:
  explicit Staging(Battle&);
  // Adds a unit exactly at this point. `pictureFacing`: see Unit::pictureFacing(). Returns an empty handle if
  // there is no such kind, or if the point lies off the map.
  UnitId add(int kind, Side, core::MapPoint, int pictureFacing = 1, int group = 0);
  void put(UnitId, core::MapPoint);
  void setHitPoints(UnitId, float hp);  // sets its hit points, also to more than its kind has
  void turn(UnitId, int steps);         // adds `steps` to its pictureFacing()
  void explode(const std::vector<UnitId>&);
  void removeRemains(UnitId remains);  // removes a wreck or body from the map
  // The units fire their rounds at their targets, which can be of any side and at any distance.
  void setTarget(const std::vector<UnitId>&, UnitId target);
  void setRounds(const std::vector<UnitId>&, int);
  int rounds(UnitId) const;  // left to fire
  void fireRounds();         // call it after each step of the battle
  void clearOrders();        // all units stop, and forget their targets and rounds
  void startPlanes();  // scouts and fighters begin to patrol; other planes raid the cell where they stand

  // The function is called when a queued path search begins and when it ends.
  void watchPaths(std::function<void(std::string_view name, bool begins)>);

  // Returns all living units as JSON, for example [{"id":5,"x":120.5,"y":640,"fr":3,"p":1}]. `id` is the kind
  // of unit, `x` and `y` are a ScenePoint, `fr` is the pictureFacing(), `p` the side.
  std::string save() const;
  // Replaces all units and wrecks; units of one kind and side become a group. False: invalid list, nothing
  // has changed.
  bool load(std::string_view);

 private:
  World& world;
  std::map<UnitId, int> roundsLeft;
};

}
