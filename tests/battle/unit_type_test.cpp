#include <gtest/gtest.h>

#include "tests/battle/field.h"

using namespace battle;

TEST(UnitType, GetsTheSkillsOfItsFamily) {
  General general;
  general.skillPoints.fill(10);
  auto all = field::catalogue();
  auto under10 = [&](int kind) { return withSkillsOf(general, *all->unit(kind)); };
  EXPECT_FLOAT_EQ(under10(field::TANK).hp, 1250 * 1.3f);
  EXPECT_FLOAT_EQ(under10(field::TANK).gun.damage, 300 * 1.05f);
  EXPECT_FLOAT_EQ(under10(field::TANK).lightGun.damage, 60);
  EXPECT_FLOAT_EQ(under10(field::RECRUIT).lightGun.damage, 50 * 1.1f);
  EXPECT_FLOAT_EQ(under10(field::FIELD_GUN).hp, 900 * 4);
  EXPECT_FLOAT_EQ(under10(field::FLAK).hp, 900 * 1.3f);  // by the skill for vehicles
}

TEST(UnitType, GetsItsFamilyAndMunitionFromItsRoles) {
  struct Case {
    const char *roles, *munition;
    int type;
    Family family;
    Munition fires;
  };
  for (const auto& [roles, munition, type, family, fires] :
       std::vector<Case>{{"", "", 31, Family::artillery, Munition::shell},
                         {"towable anti_air", "", 32, Family::vehicle, Munition::flak},
                         {"rocket_launcher", "", 33, Family::artillery, Munition::salvoRocket},
                         {"long_range self_propelled", "", 33, Family::artillery, Munition::barrageShell},
                         {"mortar", "", 23, Family::infantry, Munition::mortarBomb},
                         {"", "", 22, Family::infantry, Munition::charge},
                         {"", "grenade", 22, Family::infantry, Munition::grenade},
                         {"", "", 81, Family::vehicle, Munition::shell},
                         {"flamethrower", "", 12, Family::vehicle, Munition::flame},
                         {"unknown", "unknown", 12, Family::vehicle, Munition::shell}}) {
    store::dict::Unit row;
    row.type = type;
    row.gun_type = 1;
    row.roles = roles;
    row.munition = munition;
    const UnitType unit = fromDictionary(row);
    EXPECT_EQ(unit.family, family) << type << roles;
    EXPECT_EQ(unit.gun.munition, fires) << type << roles << munition;
  }
}
