// The keyframes of a briefing's front line, as an editor may change them. Which pieces there are, and of
// which side, is said by the first keyframe alone: changing it there drops the later ones.
#pragma once
#include <string>
#include <vector>

#include "store/dict_missions.h"

namespace devtools {

class Timeline {
 public:
  using Piece = store::dict::MapPiece;
  using Pieces = std::vector<Piece>;
  explicit Timeline(std::vector<Pieces> frames = {{}});

  int count() const { return int(frames.size()); }
  int current() const { return at; }  // from 1
  const Pieces& frame(int number) const { return frames[std::size_t(number - 1)]; }
  const Pieces& pieces() const { return frame(at); }
  const Piece* find(int objectId) const;  // in the current frame

  void go(int frame);
  void append();      // a copy of the last one, which becomes the current one
  void dropLast();    // the first one stays
  int add(int type);  // in the middle of the map; 0: not in this frame
  bool erase(int objectId);
  bool changeSide(int objectId);
  void pose(const Piece&);   // place, turn, size and visibility; rounded as they are kept
  std::string text() const;  // for the column `animation`

 private:
  bool beginAnew();
  std::vector<Pieces> frames;
  int at = 1, highest = 0;  // number given to a piece
};

}
