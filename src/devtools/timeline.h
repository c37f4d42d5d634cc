// The keyframes of a briefing's front line, with the changes that the editor can make. To add or erase a
// piece, or to change its side, the editor must be in the first keyframe. Each such change removes the later
// keyframes.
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
  void append();      // adds a copy of the last keyframe and selects it
  void dropLast();    // the first keyframe can't be removed
  int add(int type);  // adds a piece in the middle of the map, returns its id; 0: not the first keyframe
  bool erase(int objectId);
  bool changeSide(int objectId);
  void pose(const Piece&);   // sets position, rotation, size and visibility; rounds the numbers up
  std::string text() const;  // all keyframes as text, for the mission's column `animation`

 private:
  bool beginAnew();
  std::vector<Pieces> frames;
  int at = 1, highest = 0;  // `highest`: the largest objectId so far
};

}
