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

// Moves the map under the screen. Follows a finger,
// glides on when it is lifted, and keeps the middle of the screen on the map.
class Camera {
 public:
  Camera(engine::Group& map, int columns, int rows);

  void drag(Vec step, engine::Ms now);  // by as much as the finger moved
  void release(engine::Ms now);         // glides on
  void jumpTo(Vec point);               // of the map, into the middle of the screen
  void setZoom(float);                  // the middle of the screen stays where it is
  float zoom() const { return map.xScale; }
  void glideTo(Vec point, std::function<void()> done = {});
  // Stays with something that moves, until a finger or anybody else moves the map. No place: it is gone.
  void escort(std::function<std::optional<Vec>()> place);
  void step(engine::Ms elapsed);
  void sweep();  // once a frame: to and fro over the map, for a view that nobody leads
  void stop();

  Vec centre() const;         // the point of the map in the middle of the screen
  engine::Rect view() const;  // what can be seen, in map units

 private:
  void moveTo(Vec centre);
  Vec push(Vec step);  // returns how far it went: along the map's edge no farther than the step points there
  engine::Group& map;
  const int columns, rows;
  Vec speed;  // map units per ms
  Vec way;    // since the speed was measured
  engine::Ms lastMove = 0;
  bool isHeld = false;
  engine::Task motion;
  std::function<std::optional<Vec>()> escorted;
  float sweeping = -1;  // to which side
};

}
