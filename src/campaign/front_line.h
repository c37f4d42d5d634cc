// Arrows and marks of both sides on a briefing map. The map lies on a table, so they are drawn at half height.
#pragma once
#include <functional>
#include <map>
#include <vector>

#include "engine/app.h"
#include "store/dictionary.h"

namespace campaign {

// The group's origin is the map's middle.
class FrontLine : public engine::Group {
 public:
  using Pieces = std::vector<store::dict::MapPiece>;
  // `hiddenAlpha`: opacity of hidden pieces, which only an editor shows.
  explicit FrontLine(engine::Parent, float hiddenAlpha = 0);

  // Creates the pieces of the first keyframe. An arrow that points to the left is mirrored. Otherwise, its
  // light upper side would be below.
  void create(const Pieces&);
  void show(const Pieces&);
  void glideTo(const Pieces&);
  engine::Picture* find(int objectId) const;

 private:
  struct Piece {
    engine::Picture *picture, *shadow;
    float flip = 1;
  };
  template <class Place>
  void each(const Pieces&, Place);
  const float hiddenAlpha;
  std::map<int, Piece> byId;
};

}
