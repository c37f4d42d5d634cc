#pragma once
#include <map>
#include <string>
#include <vector>

#include "battle/events.h"
#include "battlefield/troops.h"
#include "core/random.h"
#include "kit/sounds.h"

namespace battlefield {

// What a battle leaves in the air for moments: flashes, shells on their way, explosions, smoke, rising
// numbers; and what it sounds like. Hears the battle's events and changes nothing in it.
class Effects {
 public:
  Effects(const battle::Battle&, Troops&, Stamps&, kit::Sounds&);

  void hear(const battle::Event&, const engine::Rect& view);
  void step(double ms);
  void printSorted(Canvas&) const;  // among the units
  void printUpper(Canvas&) const;   // above the fog

  struct Number {  // damage, for a second
    Vec at;
    float damage = 0, age = 0;
    battle::UnitId of;
  };
  const std::vector<Number>& numbers() const { return rising; }
  std::function<void(Vec at, float strength)> shaken;  // a heavy explosion

 private:
  struct Puff {  // plays a sheet once, or changes its size and fades
    const Stamp* stamp = nullptr;
    int first = 1, count = 1;
    float lasts = 1000, age = 0;  // ms; a negative age waits
    Vec at;
    float scale = 1, scaleTo = 1, rotation = 0, rotationTo = 0, alpha = 1, alphaTo = 1;
    Vec rise;            // moves by so much while it lasts
    float depth = 0;     // place among the units
    bool upper = false;  // above the fog
  };
  struct Shell {
    battle::Munition munition;
    Vec from, to;
    float lasts = 1, age = 0, trailMs = 0;
  };

  void shot(const battle::event::Shot&, const engine::Rect& view);
  void burst(const battle::event::Burst&, const engine::Rect& view);
  void flash(const Troops::Muzzle&, bool small, float depth);
  void tracer(Vec from, Vec to, bool heavy);
  void smoke(Vec at, float depth, bool fiery, float size = 1, float lasts = 2000);
  void explode(Vec at, float depth, float size, const Stamp&, float lasts);
  Troops::Muzzle window(const battle::event::Shot&);
  void steam();
  Vec place(const Shell&, float age) const;
  void print(Canvas&, bool upper) const;
  void play(std::string_view sound, Vec at, const engine::Rect& view);
  float random(float from, float to) { return from + (to - from) * float(dice.share()); }
  bool seen(Vec at) const;  // by the player

  const battle::Battle& battle;
  Troops& troops;
  kit::Sounds& sounds;
  core::Random dice;
  const Stamp &gunFlash, &smallFlash, &blast, &wreckBlast, &planeBlast, &burnBlast, &sparks, &dust, &cloud,
      &salvo, &puff, &fieryPuff, &streak, &grenade, &ball, &rocket, &bomb;
  std::vector<Puff> puffs;
  std::vector<Shell> shells;
  std::vector<Number> rising;
  std::map<std::string, double, std::less<>> lastPlayed;
  double time = 0;
  float steamMs = 0;
};

}
