#pragma once
#include "battle/vision.h"
#include "battlefield/camera.h"
#include "engine/drawable.h"

namespace battlefield {

// Shades what the player doesn't see. A block of cells is fogged when its middle cell is unseen; the border
// is soft, and fog comes and goes slowly.
class Fog {
 public:
  struct Look {
    int block = 5;  // cells; 1: every cell for itself
    float darkness = 0.5f;
    float softness = 1;     // cells
    bool isRounded = true;  // blocks lose the corners that jut into the clear
  };
  // Without `vision` the whole map lies open.
  Fog(engine::Group& layer, const battle::Vision* vision, int columns, int rows, Look);
  void step(double ms, const engine::Rect& view);
  bool isDark(core::Cell) const;  // in the picture: blocks may be clear though the cell isn't seen

 private:
  void look();  // takes over what the simulation sees now
  void build(const engine::Rect& view);
  struct Piece {  // cells of a row between two corners
    int from, to, row;
  };
  void lay(const Piece&);
  const battle::Vision* vision;
  const int columns, rows;
  const Look style;
  engine::Mesh& mesh;
  // At the corners of cells, where four of them meet.
  // Corner (1, 1) lies AROUND cells beyond the map's first cell.
  core::Grid<float> now, goal;
  int version = -1;
  bool moving = true;
  engine::Rect built;
  std::vector<Piece> pieces;
  core::Grid<char> joints;  // corners where a piece above or below ends
};

}
