#pragma once
#include <functional>
#include <map>
#include <optional>
#include <vector>

#include "home/grid.h"

namespace home {

// A road of the base: one of the six that the ground picture shows,
// or the way from a building's entrance to the nearest road.
// The entrance and the joined cell are not among its own cells, so the shortest road has none.
struct Road {
  int id = 0, building = 0;  // building: its row id, 0 for fixed roads
  BaseCell start;
  std::optional<BaseCell> finish;
  std::vector<BaseCell> cells;
  bool fixed() const { return id >= 1 && id <= 6; }
};

const std::vector<Road>& fixedRoads();
std::vector<Road> firstRoads(int edition);  // of the buildings that every new player owns

// The nearest road by path length over free ground;
// road cells end the search. First the cells, then the road cell met.
struct Route {
  std::vector<BaseCell> cells;
  BaseCell finish;
};
std::optional<Route> findRoute(const BaseGrid&, BaseCell entrance);

// Which picture lies on a road cell. Kinds 1 to 6 join two neighbours, 8 is a plain patch, 11 a crossroads,
// 13 to 16 join three; 101 to 110 reach into a fixed road and lie over the cell's own picture.
struct RoadPiece {
  int kind = 0;       // 0: the ground picture shows it already
  int connector = 0;  // 0 or 101 to 110
  int info() const { return connector ? connector : kind; }
  bool operator==(const RoadPiece&) const = default;
};

// The road net as it is now. Pure: its owner saves the rows, marks the ground and draws the pieces.
class RoadNet {
 public:
  explicit RoadNet(std::vector<Road>);
  const std::vector<Road>& roads() const { return list; }
  const Road* ofBuilding(int building) const;
  const Road* at(BaseCell) const;

  struct Change {
    std::vector<Road> added, changed;  // rows to save
    std::vector<int> removed;          // rows to delete
    std::vector<BaseCell> freed;       // no road lies here any more
  };
  Change pave(const BaseGrid&, BaseCell entrance, int building, int newId);
  Change destroy(int building);

  RoadPiece piece(BaseCell) const;  // derived from the roads that meet here
  std::vector<BaseCell> cells() const;

 private:
  std::vector<Road> list;
};

}
