// A train: a locomotive and its cars. Each car follows the vehicle ahead. If a vehicle is lost, all cars
// behind it stop.
#pragma once
#include <vector>

#include "battle/unit.h"

namespace battle {
struct World;

struct Train {
  struct Car {
    int kind = 0;
    Side side = Side::enemy;
  };
  std::vector<Car> cars;  // the first one pulls
  core::Cell from, to;    // both in the same row or column of the map
  int eventId = 0;
  core::EventKind eventKind = core::EventKind::none;
};

// Both return the locomotive.
UnitId sendTrain(World&, const Train&);  // sets off at once
// Places a train that stands still. `heading` has the values of LevelUnit::trainHeading.
UnitId placeTrain(World&, const Train&, core::MapPoint at, int heading);

}
