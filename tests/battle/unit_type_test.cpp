#include <gtest/gtest.h>

#include "tests/battle/field.h"

using namespace battle;

TEST(UnitType, GetsTheSkillsOfItsFamily) {
  General general;
  general.rates.fill(10);
  auto all = field::catalogue();
  auto under10 = [&](int kind) { return under(general, *all->unit(kind)); };
  EXPECT_FLOAT_EQ(under10(field::TANK).hp, 1250 * 1.3f);
  EXPECT_FLOAT_EQ(under10(field::TANK).gun.damage, 300 * 1.05f);
  EXPECT_FLOAT_EQ(under10(field::TANK).machineGun.damage, 60);
  EXPECT_FLOAT_EQ(under10(field::RECRUIT).machineGun.damage, 50 * 1.1f);
  EXPECT_FLOAT_EQ(under10(field::FIELD_GUN).hp, 900 * 4);
  EXPECT_FLOAT_EQ(under10(field::FLAK).hp, 900 * 1.3f);  // by the skill for vehicles
}

TEST(UnitType, GetsItsRolesFromTheId) {
  UnitType type;
  struct Case {
    int id, row;
    Family family;
    Munition munition;
  };
  for (const auto& [id, row, family, munition] :
       std::vector<Case>{{10, 31, Family::artillery, Munition::shell},
                         {13, 32, Family::vehicle, Munition::flak},
                         {33, 33, Family::artillery, Munition::salvoRocket},
                         {68, 33, Family::artillery, Munition::barrageShell},
                         {85, 13, Family::vehicle, Munition::shell},
                         {30, 23, Family::infantry, Munition::mortarBomb},
                         {24, 22, Family::infantry, Munition::charge},
                         {111, 81, Family::vehicle, Munition::shell},
                         {78, 12, Family::vehicle, Munition::flame}}) {
    type.id = id;
    type.rowType = row;
    type.mount = UnitType::Mount::hull;
    giveRoles(type);
    EXPECT_EQ(type.family, family) << id;
    EXPECT_EQ(type.gun.munition, munition) << id;
  }
}
