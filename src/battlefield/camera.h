// The camera of a battle: it moves and scales the map under the screen.
#pragma once
#include <functional>
#include <optional>

#include "core/geometry.h"
#include "engine/app.h"

namespace battlefield {

using engine::Vec;

inline Vec toVec(core::MapPoint at) {
  const auto scene = core::toScene(at);
  return {scene.x, scene.y};
}
inline core::MapPoint toMapPoint(Vec at) { return core::toMap({at.x, at.y}); }

// Follows a finger and glides on after the finger is lifted. The middle of the screen stays on the map or
// close to it.
class Camera {
 public:
  Camera(engine::Group& map, int columns, int rows);

  void drag(Vec step, engine::Ms now);  // `step`: how far the finger moved on the screen
  void release(engine::Ms now);         // the finger was lifted; the map glides on
  void jumpTo(Vec point);               // `point` of the map comes to the middle of the screen
  void setZoom(float);                  // the middle of the screen stays where it is
  float zoom() const { return map.xScale; }
  void glideTo(Vec point, std::function<void()> done = {});
  // Follows a moving place until `place` returns nothing. stop(), jumpTo(), glideTo() and a new escort() end
  // it, too.
  void escort(std::function<std::optional<Vec>()> place);
  void step(engine::Ms elapsed);
  void sweep();  // call it once a frame to move the view to and fro over the map
  void stop();

  Vec centre() const;         // the point of the map in the middle of the screen
  engine::Rect view() const;  // the visible part of the map, in the coordinates of toVec()

 private:
  void moveTo(Vec centre);
  Vec push(Vec step);  // returns how far the view moved; at the map's edge it slides along the edge
  engine::Group& map;
  const int columns, rows;
  Vec speed;  // in the coordinates of toVec(), for each millisecond
  Vec way;    // movement since `speed` was measured last
  engine::Ms lastMove = 0;
  bool isHeld = false;
  engine::Task motion;
  std::function<std::optional<Vec>()> escorted;
  float sweeping = -1;  // direction of sweep(): -1 or 1
};

}
