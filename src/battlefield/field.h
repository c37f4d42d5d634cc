#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "battle/battle.h"
#include "battlefield/battle_input.h"
#include "battlefield/camera.h"
#include "battlefield/effects.h"
#include "battlefield/fog.h"
#include "battlefield/landscape.h"
#include "battlefield/officer_hints.h"
#include "battlefield/order_marks.h"
#include "battlefield/picking.h"
#include "battlefield/plane_renderer.h"
#include "battlefield/unit_renderer.h"
#include "kit/context.h"

namespace engine {
class Stopwatch;
}

namespace battlefield {

class DebugOverlay;

// In which ways the battle scenes show and command a battle.
struct FieldOptions {
  Fog::Look fog;
  bool sidePins = false;   // both armies may field the same units: a pin tells whose they are
  bool keepsPace = false;  // another device runs this battle, too: time that was lost is made up for
  engine::Stopwatch* watch = nullptr;  // adds up what frames, fog and sorting cost
};

// The battlefield on the screen: map, units, fire and smoke, fog, and the finger that commands. It steps the
// battle in even frames and shows it between two of them. All battle scenes are made of a Battle, one of
// these and their own controls above it.
class Field : public engine::Group {
 public:
  Field(engine::Parent, kit::Context&, battle::Battle&, FieldOptions = {});

  void run(engine::Ms elapsed);  // once a frame
  bool isPaused = false;
  bool isCommanded = true;  // taps select units and give orders; else a finger only moves the map

  // Every event, after the field has taken it in. Orders have to wait for `stepped`.
  std::function<void(const battle::Event&)> heard;
  std::function<void()> stepped;  // after each step of the battle
  // A finger that began here is drawn over the map. True: the thing under it follows, and this hears every
  // step, the last one with `ended`. Unset or false: the map moves.
  std::function<bool(const PickedTarget& from, Vec to, bool ended)> drawn;
  void showTap(core::MapPoint);  // of a partner on another device

  battle::UnitId followed;  // stays in the middle of the screen
  bool showsSigns = true;   // rings, bars, numbers and what the officer says

  battle::Battle& battle;
  OfficerHints officer;
  BattleInput input;
  Camera& camera() { return eye; }
  void point(Vec at);                          // arrows that show a place, until they are hidden
  void point(const std::vector<Vec>& places);  // only these; arrows that stand already go there
  void hidePointers() { pointers.clear(), ++arrows; }
  bool isPointing() const { return pointers.count() > 0; }
  int arrowsShown() const { return arrows; }  // another number as soon as they show something else
  float covered = 0;       // of the screen, at its lower edge: buttons of reinforcements stand there
  float coveredRight = 0;  // at its right edge: those of the squads
  void reveal(std::vector<battle::UnitId> enemies) {
    unitRenderer.revealed = std::move(enemies);
  }  // until the next

  // For what only some battles show: pictures on the ground under everybody, things above the fog that a
  // finger can press, and prints that stand among the units, with a depth.
  engine::Group& onGround() { return floor; }
  engine::Group& aboveFog() { return signs; }
  SpriteImages& pictures() { return images; }
  std::function<void(SpriteBatch&)> standing;

  bool hit(Vec) const override { return true; }

 private:
  bool touched(const engine::Touch&);
  void advance(double ms);  // one step of the battle
  void hear();
  void draw();

  kit::Context& context;
  const FieldOptions options;
  engine::Group &map, &ground, &floor, &shelf;
  SpriteImages images;
  SpriteBatch& below;  // under the fog
  engine::Group& fogLayer;
  SpriteBatch& above;
  engine::Group &signs, &pointers;
  UnitRenderer unitRenderer;
  Landscape landscape;
  Effects effects;
  Fog fog;
  PlaneRenderer planeRenderer;
  OrderMarks marks;
  Camera eye;
  DebugOverlay* debugOverlay = nullptr;  // for engineers only
  std::vector<Vec> inSight;              // where units stand that nothing should hide
  double debt = 0;                       // ms that the battle lags behind the clock
  double time = 0, lastLook = 0;
  float shake = 0;
  bool dragging = false;
  std::optional<PickedTarget> held;  // what a drawing finger takes along
  int finger = -1;
  engine::Task planes;  // their sound
  int arrows = 0;
};

}
