#pragma once
#include <array>
#include <memory>
#include <vector>

#include "battle/catalogue.h"
#include "battlefield/sprite_batch.h"
#include "battlefield/unit_frames.h"
#include "store/dictionary.h"

namespace battlefield {

// How a kind of unit looks: its sheet, and where turrets turn and muzzles lie.
struct UnitSprite {
  const SpriteImage* sheet = nullptr;
  Strips strips;
  const SpriteImage* wreck = nullptr;       // burnt out; none: ships and trains
  std::array<int, 8> wrecks{};              // its frames, by direction
  float pivot = 0, pivotY = 0;              // of the turret: along the heading, and down the screen
  float secondPivot = 0, secondPivotY = 0;  // of the second one
  std::vector<Vec> muzzles, upperMuzzles;   // by facing; upper ones when it fires at planes
  std::vector<float> angles;                // of flashes by facing, where they don't follow the heading
  int flash = 1;
  float height = 50;  // of the visible body above the ground, for bars and touches
  float scale = 1;
  float room = 0;  // around it, that others leave free
  float ring = 1;  // size of the one on the ground that shows round its hull

  Vec pivotOf(int facing, bool second = false) const;  // of a turret, from the body's middle
};

// The body with what turns on it. `body`: where, how large and how visible. `turret`: where it looks, if not where the
// battle has it. `rests`: as in framesOf().
void drawBody(SpriteBatch&, const battle::Unit&, const UnitSprite&, double ms, const SpriteInstance& body,
              int turret = 0, bool rests = false);
// The sun stands on the left. A unit's own picture, black, is its shadow: men lie beside their feet, what is
// low and wide looks out from under its hull.
void drawShadow(SpriteBatch&, const battle::Unit&, const UnitSprite&, double ms, Vec at, float visible,
                bool rests = false);

// Keeps the look of every kind that was seen; a kind's pictures are loaded when it is first asked for.
class UnitSprites {
 public:
  UnitSprites(const store::Dictionary&, SpriteImages&);
  const UnitSprite& of(const battle::UnitType&);

 private:
  const store::Dictionary& dictionary;
  SpriteImages& images;
  std::vector<std::unique_ptr<UnitSprite>> sprites;  // by unit kind
};

}
