/*
 * Stores each keyframe as a complete list of pieces, so that posing a piece in one leaves the
 * others alone. Changes to the set of pieces or their sides go through beginAnew(), which keeps
 * the keyframes from disagreeing about them. `at` counts from 1, the vector from 0.
 */
#include "devtools/timeline.h"

#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>

#include "devtools/table_cells.h"

namespace devtools {

namespace {

// Rounds up to the next step, but ignores rounding errors, so that 1.1 stays 1.1 with every save.
float roundedUp(float value, double steps) { return float(std::ceil(double(value) * steps - 0.001) / steps); }

}

Timeline::Timeline(std::vector<Pieces> keyframes) : frames(std::move(keyframes)) {
  // There is at least one keyframe at any time; pieces() and append() rely on it.
  if (frames.empty()) frames.emplace_back();
  for (const auto& pieces : frames)
    for (const Piece& piece : pieces) highest = std::max(highest, piece.objectId);
}

const Timeline::Piece* Timeline::find(int objectId) const {
  for (const Piece& piece : pieces())
    if (piece.objectId == objectId) return &piece;
  return nullptr;
}

// With three keyframes, 0 selects the first and 9 the third.
void Timeline::go(int frame) { at = std::clamp(frame, 1, count()); }

void Timeline::append() {
  frames.push_back(frames.back());
  at = count();
}

void Timeline::dropLast() {
  if (count() > 1) frames.pop_back();
  // Moves the selection back if it was on the removed keyframe.
  at = std::min(at, count());
}

bool Timeline::beginAnew() {
  if (at != 1) return false;
  frames.resize(1);
  return true;
}

int Timeline::add(int type) {
  if (!beginAnew()) return 0;
  // `highest` doesn't fall when a piece is erased, so its id isn't given out again.
  frames[0].push_back({.objectId = ++highest, .type = type});
  return highest;
}

bool Timeline::erase(int objectId) {
  // find() comes first, so that an unknown id doesn't cost the later keyframes.
  return find(objectId) && beginAnew() &&
         std::erase_if(frames[0], [&](const Piece& piece) { return piece.objectId == objectId; });
}

bool Timeline::changeSide(int objectId) {
  if (!find(objectId) || !beginAnew()) return false;
  for (Piece& piece : frames[0])
    if (piece.objectId == objectId) piece.alliance = piece.alliance == Piece::own ? Piece::enemy : Piece::own;
  return true;
}

// Changes the selected keyframe only; an unknown id changes nothing. An x of 12.3 becomes 13, a
// scale of 1.234 becomes 1.24.
void Timeline::pose(const Piece& posed) {
  for (Piece& piece : frames[std::size_t(at - 1)]) {
    if (piece.objectId != posed.objectId) continue;
    piece.x = roundedUp(posed.x, 1), piece.y = roundedUp(posed.y, 1);
    piece.xScale = roundedUp(posed.xScale, 100), piece.yScale = roundedUp(posed.yScale, 100);
    piece.rotation = roundedUp(posed.rotation, 100);
    piece.visibility = posed.visibility;
  }
}

std::string Timeline::text() const {
  // The ordered kind of JSON keeps the keys as written here instead of sorting them.
  auto all = nlohmann::ordered_json::array();
  for (const auto& pieces : frames) {
    auto list = nlohmann::ordered_json::array();
    for (const Piece& piece : pieces)
      list.push_back({{"objectId", piece.objectId},
                      {"type", piece.type},
                      {"x", tableCell(piece.x)},
                      {"y", tableCell(piece.y)},
                      {"xScale", tableCell(piece.xScale)},
                      {"yScale", tableCell(piece.yScale)},
                      {"rotation", tableCell(piece.rotation)},
                      {"visibility", piece.visibility == 0 ? 0 : 1},
                      {"alliance", piece.alliance}});
    all.push_back(std::move(list));
  }
  return all.dump();
}

}
