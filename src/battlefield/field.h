// The battlefield on the screen: map, units, effects, fog, and the taps that give orders. Every battle scene
// consists of a Battle, a Field and its own controls above it.
#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "battle/battle.h"
#include "battlefield/battle_input.h"
#include "battlefield/camera.h"
#include "battlefield/effects.h"
#include "battlefield/fog.h"
#include "battlefield/goal_places.h"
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

struct FieldOptions {
  Fog::Look fog;
  bool sidePins = false;   // pins show each unit's side, because both armies may have the same kinds
  bool keepsPace = false;  // another device runs this battle, too: steps lost in slow frames are made up for
  engine::Stopwatch* stopwatch = nullptr;  // measures frames, fog and sorting
};

// Simulates the battle in steps of equal length. Draws each unit between its last two positions
// (interpolation).
class Field : public engine::Group {
 public:
  Field(engine::Parent, kit::Context&, battle::Battle&, FieldOptions = {});

  void run(engine::Ms elapsed);  // call it once a frame
  bool isPaused = false;
  bool isCommanded = true;  // false: taps neither select units nor give orders

  engine::Bus events;             // sends each battle::Event after the field has handled it
  std::function<void()> stepped;  // called after each step of the battle
  // Called when a finger starts to drag `target`. If the function returns true, the map doesn't scroll. The
  // function is then called for each new place `to` of the finger, and at the end with `ended`.
  std::function<bool(const PickedTarget& target, Vec to, bool ended)> dragged;
  void showTap(core::MapPoint);  // in an online tank hunt: marks where the other player has tapped

  battle::UnitId followed;  // the camera stays on this unit
  bool showsSigns = true;   // false: hides rings, health bars, damage numbers, fog and the officer's words

  battle::Battle& battle;
  Camera& camera() { return eye; }
  void pointAt(Vec at);  // adds an arrow that points at this place until hidePointers()
  // Replaces all arrows; if there are as many as before, they only move.
  void pointAt(const std::vector<PointedPlace>& places);
  void hidePointers() {
    pointers.clear();
    ++arrowChangeCount;
  }
  bool isPointing() const { return pointers.count() > 0; }
  // True during a lesson about the arrows: a tap on an arrow at the screen's edge then never gives an order.
  bool areArrowsTaught = false;
  // A counter: grows whenever arrows are added or removed.
  int arrowChanges() const { return arrowChangeCount; }
  float coveredBottom = 0;  // height of the strip with controls at the lower edge
  float coveredRight = 0;   // width of the strip with the squads' buttons at the right edge
  // Shows these enemies even where no unit of the player sees them, until the next call.
  void reveal(std::vector<battle::UnitId> enemies) { unitPlaces.revealed = std::move(enemies); }

  // Layers for things that only some battles show.
  engine::Group& onGround() { return floor; }  // below the units
  engine::Group& aboveFog() { return signs; }
  SpriteImages& pictures() { return images; }
  // Draws more things that stand among the units, such as flags.
  std::function<void(SpriteLayer&)> drawStanding;

  bool hit(Vec) const override { return true; }

 private:
  bool touched(const engine::Touch&);
  bool followArrow(Vec tap);
  engine::Vec startView(const battle::Unit& last) const;
  void advance();  // one step of the battle
  void hear();
  void drawFrame();

  kit::Context& context;
  const FieldOptions options;
  engine::Group &map, &ground, &floor, &hiddenPictures;
  SpriteImages images;
  SpriteLayer& below;  // below the fog
  engine::Group& fogLayer;
  SpriteLayer& above;
  engine::Group &signs, &pointers;
  Selection selection;
  UnitSprites unitSprites;
  UnitPlaces unitPlaces;
  UnitRenderer unitRenderer;
  Landscape landscape;
  Effects effects;
  Fog fog;
  PlaneRenderer planeRenderer;
  OrderMarks marks;
  Picker picker;
  Camera eye;
  DebugOverlay* debugOverlay = nullptr;  // only with --start SCENE show=...
  // Visible units; houses and trees in front of them become transparent.
  std::vector<Landscape::Body> inSight;
  double behindMs = 0;  // ms by which the battle is behind the clock
  double time = 0, lastLook = 0;
  float shake = 0;
  bool dragging = false;
  std::optional<PickedTarget> held;  // the thing that the finger drags; empty if the finger moves the map
  int finger = -1;
  engine::Ms lastDrag = 0;  // when `finger` moved last
  engine::Vec wayOfOther;   // how far another finger has moved since `finger` came down
  engine::Task planes;      // sound of flying planes
  int arrowChangeCount = 0;

 public:  // these two refer to the members above
  OfficerHints officer;
  BattleInput input;
};

}
