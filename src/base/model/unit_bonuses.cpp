#include "base/model/unit_bonuses.h"

#include "core/constants.h"
#include "player/officers.h"

namespace base {

using store::dict::Unit;

namespace figure {
double damage(const Unit& unit) { return unit.fire_damage; }
double gunDamage(const Unit& unit) { return unit.machine_gun_damage; }
double hp(const Unit& unit) { return unit.hp; }
double speed(const Unit& unit) { return unit.speed; }
double delay(const Unit& unit) { return unit.fire_delay; }
double gunDelay(const Unit& unit) { return unit.machine_gun_fire_delay; }
double distance(const Unit& unit) { return unit.fire_distance; }
double gunDistance(const Unit& unit) { return unit.machine_gun_distance; }
double vision(const Unit& unit) { return unit.vision; }
}

std::map<Figure, double> unitBonuses(const player::Player& player, const Unit& unit) {
  using enum core::Family;
  struct Raise {
    int skill;
    core::Family family;
    Figure figure;
    Figure instead = nullptr;  // where a soldier has no such weapon
  };
  static constexpr Raise RAISES[] = {{1, infantry, figure::hp},
                                     {2, infantry, figure::gunDamage, figure::damage},
                                     {3, infantry, figure::vision},
                                     {4, infantry, figure::speed},
                                     {5, infantry, figure::gunDistance, figure::distance},
                                     {6, infantry, figure::gunDelay, figure::delay},
                                     {7, vehicle, figure::hp},
                                     {8, vehicle, figure::damage},
                                     {9, vehicle, figure::vision},
                                     {10, vehicle, figure::speed},
                                     {11, vehicle, figure::distance},
                                     {12, vehicle, figure::delay},
                                     {13, aircraft, figure::damage},
                                     {15, aircraft, figure::hp},
                                     {17, artillery, figure::hp},
                                     {18, artillery, figure::damage},
                                     {19, artillery, figure::vision},
                                     {20, artillery, figure::delay}};
  const player::Officers::Rates points = player.officers.currentGeneralRates(unit.id);
  std::map<Figure, double> bonuses;
  for (const Raise& raise : RAISES) {
    const std::size_t place = std::size_t(raise.skill - 1);
    if (raise.family != unit.armyFamily() || points[place] <= 0) continue;
    const double rate = points[place] * core::GENERAL_UPGRADE_RATE[place] / 100;
    bonuses[raise.figure] = rate * raise.figure(unit);
    if (raise.figure(unit) == 0 && raise.instead) bonuses[raise.instead] = rate * raise.instead(unit);
  }
  return bonuses;
}

}
