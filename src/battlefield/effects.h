// Short-lived effects of a battle: muzzle flashes, flying shells, explosions, smoke, damage numbers, and
// their sounds.
#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "battle/events.h"
#include "battlefield/unit_places.h"
#include "engine/random.h"
#include "kit/sounds.h"

namespace battlefield {

class Effects {
 public:
  Effects(const battle::Battle&, const UnitPlaces&, UnitSprites&, SpriteImages&, kit::Sounds&);

  void hear(const battle::Event&, const engine::Rect& view);
  void step(double ms);
  void drawSorted(SpriteLayer&) const;  // effects that units and houses can hide
  void drawUpper(SpriteLayer&) const;   // effects above the fog
  void drawNumbers(SpriteLayer&) const;

  std::function<void(Vec at, float strength)> shaken;  // called at heavy explosions, to shake the screen
  std::function<void()> alarmed;                       // called when the siren warns of enemy planes

 private:
  struct Puff {  // a sprite sheet that plays once, or a single picture
    const SpriteImage* image = nullptr;
    int first = 1, count = 1;
    float lasts = 1000, age = 0;  // ms
    Vec at;
    float scale = 1, scaleTo = 1, rotation = 0, rotationTo = 0, alpha = 1, alphaTo = 1;
    Vec travel;          // movement during its whole life
    float depth = 0;     // see SpriteInstance::depth
    bool upper = false;  // drawn above the fog
  };
  struct Number {  // a damage number; it rises for a second
    Vec at;
    float damage = 0, age = 0;
    battle::UnitId of;
  };
  struct Shell {
    battle::Munition munition;
    Vec from, to;
    float lasts = 1, age = 0, trailMs = 0;
  };

  void dropBomb(Vec to, float flightMs);  // starts a falling bomb
  void on(const battle::event::Shot&);
  void on(const battle::event::Burst&);
  void on(const battle::event::UnitHit&);
  void on(const battle::event::Sparks&);
  void on(const battle::event::UnitDied&);
  void on(const battle::event::BuildingStageChanged&);
  void on(const battle::event::PlaneComing&);
  void on(const battle::event::PlaneHit&);
  void on(const battle::event::PlaneGone&);
  template <class Other>
  void on(const Other&) {}

  Puff& puff(const SpriteImage&, Vec at, float lasts, float size = 1);
  void explode(const SpriteImage&, Vec at, float lasts, float depth, float size = 1);
  void smoke(const SpriteImage&, Vec at, float lasts, float depth, float size = 1);
  Puff& flame(const SpriteImage&, const UnitPlaces::Muzzle&, float lasts, float size);
  void flash(const UnitPlaces::Muzzle&, bool small, float depth, float size = 1);
  void tracer(Vec from, Vec to, bool heavy);
  // Returns a place near `at` where the number covers no other number. Empty: don't show this number.
  std::optional<Vec> placeForNumber(Vec at, float damage);
  void strafe(const battle::Plane&, Vec to);
  UnitPlaces::Muzzle window(const battle::event::Shot&);
  void steam();
  Vec place(const Shell&, float age) const;
  void draw(SpriteLayer&, bool upper) const;
  void play(std::string_view sound, Vec at);
  float random(float from, float to) { return from + (to - from) * float(dice.share()); }
  bool seen(Vec at) const;  // false: the fog hides this place

  const battle::Battle& battle;
  const UnitPlaces& unitPlaces;
  UnitSprites& unitSprites;
  kit::Sounds& sounds;
  engine::Random dice;
  const SpriteImage &gunFlash, &smallFlash, &blast, &wreckBlast, &planeBlast, &burnBlast, &sparks, &dust,
      &cloud, &salvo, &greySmoke, &fierySmoke, &streak, &grenade, &ball, &rocket, &bomb;
  std::vector<Puff> puffs;
  std::vector<Shell> shells;
  std::vector<Number> numbers;
  std::vector<const SpriteImage*> digits;
  std::map<std::string, double, std::less<>> lastPlayed;
  engine::Rect view;
  double time = 0;
  float steamMs = 0;
};

}
