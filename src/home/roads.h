// The roads of the home base.
#pragma once
#include <functional>
#include <map>
#include <optional>
#include <vector>

#include "home/grid.h"

namespace home {

// A fixed road of the ground picture, or a road from a building's entrance (`start`) to a cell of the nearest
// road (`finish`). For a building's road, `cells` holds only the cells between these two, so it can be empty.
struct Road {
  int id = 0, building = 0;  // `building`: id of its building; 0 for fixed roads
  BaseCell start;
  std::optional<BaseCell> finish;
  std::vector<BaseCell> cells;
  bool fixed() const { return id >= 1 && id <= 6; }
};

const std::vector<Road>& fixedRoads();
std::vector<Road> firstRoads(int edition);  // roads to the buildings of a new base

// The shortest path over free ground to the nearest road (breadth-first search): its cells, and the road cell
// at its end.
struct Route {
  std::vector<BaseCell> cells;
  BaseCell finish;
};
std::optional<Route> findRoute(const BaseGrid&, BaseCell entrance);

// The pictures on a road cell. Kinds 1 to 6 join two neighbours, 8 is a single patch, 11 a crossing, 13 to 16
// join three neighbours. The connectors 101 to 110 are additional pictures that lead into a fixed road.
struct RoadPiece {
  int kind = 0;  // 0: the ground picture already shows the road
  int connector = 0;
  int info() const { return connector ? connector : kind; }
  bool operator==(const RoadPiece&) const = default;
};

// The road network. It only computes: its owner saves the rows, marks the grid and draws the pictures.
class RoadNet {
 public:
  explicit RoadNet(std::vector<Road>);
  const std::vector<Road>& roads() const { return list; }
  const Road* ofBuilding(int building) const;
  const Road* at(BaseCell) const;

  struct Change {
    std::vector<Road> changed;    // rows to save
    std::vector<int> removed;     // rows to delete
    std::vector<BaseCell> freed;  // cells that no longer have a road
  };
  void add(Road road) { list.push_back(std::move(road)); }
  Change destroy(int building);

  RoadPiece piece(BaseCell) const;
  std::vector<BaseCell> cells() const;

 private:
  std::vector<Road> list;
};

}
