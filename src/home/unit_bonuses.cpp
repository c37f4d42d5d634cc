#include "home/unit_bonuses.h"

#include <cmath>

#include "core/format.h"
#include "core/skills.h"
#include "player/generals.h"

namespace home {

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

namespace {
struct Raised {
  Figure figure = nullptr, instead = nullptr;  // `instead` is raised if `figure` is 0 for the unit
};
Raised raisedBy(const core::Skill& skill) {
  const bool isMan = skill.family == core::Family::infantry;
  switch (skill.figure) {
    case core::Skill::hp:
      return {figure::hp};
    case core::Skill::damage:
      return isMan ? Raised{figure::gunDamage, figure::damage} : Raised{figure::damage};
    case core::Skill::vision:
      return {figure::vision};
    case core::Skill::speed:
      return {figure::speed};
    case core::Skill::range:
      return isMan ? Raised{figure::gunDistance, figure::distance} : Raised{figure::distance};
    case core::Skill::pause:
      return isMan ? Raised{figure::gunDelay, figure::delay} : Raised{figure::delay};
    default:
      return {};  // this skill changes no figure that windows show
  }
}
}

std::map<Figure, double> unitBonuses(const player::Player& player, const Unit& unit) {
  const player::Generals::SkillPoints points = player.generals.currentSkillPoints(unit.id);
  std::map<Figure, double> bonuses;
  for (std::size_t i = 0; i < points.size(); ++i) {
    const core::Skill& skill = core::SKILLS[i];
    const Raised raised = raisedBy(skill);
    if (skill.family != unit.armyFamily() || points[i] == 0 || !raised.figure) continue;
    const double rate = points[i] * skill.rate / 100;
    bonuses[raised.figure] = rate * raised.figure(unit);
    if (raised.figure(unit) == 0 && raised.instead) bonuses[raised.instead] = rate * raised.instead(unit);
  }
  return bonuses;
}

std::string readable(double figure) {
  const double size = std::abs(figure), fine = size < 1 ? 100 : size < 10 ? 10 : 1;
  return core::decimal(std::round(figure * fine) / fine);
}

}
