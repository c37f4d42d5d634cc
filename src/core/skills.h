// The skills of generals. Gadgets add points to the same skills.
#pragma once
#include <array>
#include <cstdint>

#include "core/kinds.h"

namespace core {

// Tables, saved games and the games of other players contain the numbers of skills, counted from 1. So append
// new skills at the end. content/README.md lists what else a new skill needs.
struct Skill {
  enum Figure : std::uint8_t { hp, damage, vision, speed, range, pause /* between shots */, number };

  Family family;  // the family of units that it strengthens
  Figure figure;
  double rate;  // per cent for each point; for `number`, planes for each point
};

constexpr auto SKILLS = std::to_array<Skill>({
    {Family::infantry, Skill::hp, 5},        {Family::infantry, Skill::damage, 1},
    {Family::infantry, Skill::vision, 0.1},  {Family::infantry, Skill::speed, 1},
    {Family::infantry, Skill::range, 0.5},   {Family::infantry, Skill::pause, 1},
    {Family::vehicle, Skill::hp, 3},         {Family::vehicle, Skill::damage, 0.5},
    {Family::vehicle, Skill::vision, 0.1},   {Family::vehicle, Skill::speed, 0.5},
    {Family::vehicle, Skill::range, 0.3},    {Family::vehicle, Skill::pause, 1},
    {Family::aircraft, Skill::damage, 1},    {Family::aircraft, Skill::speed, 1},
    {Family::aircraft, Skill::hp, 1},        {Family::aircraft, Skill::number, 1},
    {Family::artillery, Skill::hp, 30},      {Family::artillery, Skill::damage, 1},
    {Family::artillery, Skill::vision, 0.3}, {Family::artillery, Skill::pause, 0.3},
});

constexpr const Skill& skill(int number) { return SKILLS[std::size_t(number - 1)]; }

// The index of the skill that raises this figure of planes. If there is none, the call doesn't compile.
consteval std::size_t planeSkill(Skill::Figure figure) {
  std::size_t index = 0;
  while (SKILLS[index].family != Family::aircraft || SKILLS[index].figure != figure) ++index;
  return index;
}

}
