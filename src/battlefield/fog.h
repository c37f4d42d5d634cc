// The fog of war as the player sees it: a mesh that darkens what the player's units don't see.
#pragma once
#include "battle/vision.h"
#include "battlefield/camera.h"
#include "engine/drawable.h"

namespace battlefield {

// The fog consists of square blocks of cells. A block is clear when the player sees its middle cell. The
// fog's border is soft, and the fog appears and disappears gradually.
class Fog {
 public:
  struct Look {
    int block = 5;  // width and height of a block, in cells
    float darkness = 0.5f;
    float softness = 1;     // half the width of the soft border, in cells
    bool isRounded = true;  // rounds the fog's corners
  };
  // Without `vision` the whole map is clear.
  Fog(engine::Group& layer, const battle::Vision* vision, int columns, int rows, Look);
  void step(double ms, const engine::Rect& view);
  bool isDark(core::Cell) const;  // whether fog is drawn over this cell; Vision::sees() is more precise

 private:
  void computeDarkness();  // computes the new fog from the simulation's vision
  void build(const engine::Rect& view);
  struct Piece {  // the cells `from` to `to` - 1 of a row, drawn as one shape
    int from, to, row;
  };
  void addTriangles(const Piece&);
  const battle::Vision* vision;
  const int columns, rows;
  const Look style;
  engine::Mesh& mesh;
  // Darkness at the corners of cells, also of the cells around the map.
  core::Grid<float> shownDarkness, newDarkness;
  int version = -1;
  bool moving = true;
  engine::Rect built;
  std::vector<Piece> pieces;
  core::Grid<char> joints;  // 1: a piece begins or ends at this corner
};

}
