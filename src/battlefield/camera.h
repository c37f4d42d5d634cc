// The camera over the map of a battle: moves and scales the picture of the map.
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

// The map follows the player's finger, and glides on after the finger is lifted.
class Camera {
 public:
  Camera(engine::Group& map, int columns, int rows);

  void drag(Vec step, engine::Ms now);  // `step`: how far the finger moved on the screen
  void release(engine::Ms now);         // the finger was lifted
  void jumpTo(Vec point);               // `point` of the map comes to the middle of the screen
  void setZoom(float);                  // scales the map around the middle of the screen
  float zoom() const { return map.xScale; }
  void glideTo(Vec point, std::function<void()> done = {});
  // Glides to a place that the player may not have asked for. If the player touches the map before the camera has
  // arrived, the finger had set out earlier. So it was meant for the old view, and that comes back.
  void offer(Vec point);
  // The camera follows the place that `place` returns. This ends when `place` returns nothing, and by stop(),
  // jumpTo(), glideTo() or another follow().
  void follow(std::function<std::optional<Vec>()> place);
  bool isFollowing() const { return bool(followed); }
  void step(engine::Ms elapsed);
  void sweep();  // call it in each frame to move the view from left to right and back
  void stop();
  void touched();  // a finger has come down on the map

  Vec centre() const;         // the point of the map in the middle of the screen
  engine::Rect view() const;  // the visible part of the map, in the coordinates of toVec()

 private:
  void moveTo(Vec centre);
  Vec push(Vec step);  // returns how far the view moved; at the map's edge, the view slides along the edge
  engine::Group& map;
  const int columns, rows;
  Vec speed;    // how far the map moves per ms, in the coordinates of toVec()
  Vec way;      // the finger's movement since `speed` was last updated
  Vec dragged;  // the finger's whole movement
  engine::Ms lastMove = 0;
  bool isHeld = false;
  engine::Task motion;
  std::optional<Vec> offeredFrom;  // the old view, while offer() moves the camera
  std::function<std::optional<Vec>()> followed;
  float sweeping = -1;  // sweep() moves the map to the left (-1) or right (1)
};

}
