// The sprite sheets of the units, with the places of their turrets and muzzles. Each sheet is loaded when it
// is first needed.
#pragma once
#include <array>
#include <memory>
#include <vector>

#include "battle/catalogue.h"
#include "battlefield/sprite_layer.h"
#include "battlefield/unit_frames.h"
#include "store/dictionary.h"

namespace battlefield {

struct UnitSprite {
  const SpriteImage* sheet = nullptr;
  Strips strips;
  Vec size;                            // of the largest picture of the body, without the frame's empty edges
  const SpriteImage* wreck = nullptr;  // burnt out; nullptr: there is no such picture
  std::array<int, 8> wrecks{};         // frames of the wreck, by direction
  // Where the turret stands on the body: `pivot` towards the front, `pivotY` down the screen.
  float pivot = 0, pivotY = 0;
  float secondPivot = 0, secondPivotY = 0;  // of the second turret
  // The places of the muzzle, one for each facing. For soldiers, `muzzles` has 8 entries for standing and
  // then 8 for lying. `upperMuzzles` are for shots at planes.
  std::vector<Vec> muzzles, upperMuzzles;
  // Of the muzzle flash, by facing; only for long-range and anti-aircraft guns, mortars and soldiers' rockets.
  std::vector<float> angles;
  int flash = 1;
  float barHeight = 64;  // of the health bar above the unit's middle
  float scale = 1;
  store::dict::Wake wake;
  store::dict::FlightScale flightScale;
  std::string sound;  // see shotSound()
  // Radius of the space that the unit needs. Units that are too close to each other are drawn farther apart.
  float roomRadius = 0;
  float ringScale = 1;  // scale of the ring under the unit; unused for soldiers

  Vec pivotOf(int facing, bool second = false) const;  // the turret's pivot, relative to the body's middle
};

// Added to SpriteInstance::depth for turrets, so that something can be drawn between them and the hull.
constexpr float ABOVE_HULL = 0.5f;

// Draws the body and its turrets. `body`: place, size and opacity. `turret`: the facing of the first turret or
// of a gun's barrel; 0: as in the simulation. `rests`: see framesOf().
void drawBody(SpriteLayer&, const battle::Unit&, const UnitSprite&, double ms, const SpriteInstance& body,
              int turret = 0, bool rests = false);
// The shadow is the unit's own picture in black. It falls to the right.
void drawShadow(SpriteLayer&, const battle::Unit&, const UnitSprite&, double ms, Vec at, float visible,
                bool rests = false, int barrel = 0);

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
