#include "progress/skill_bar.h"

#include <algorithm>

#include "core/skills.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace progress {

using namespace engine;
using namespace kit;

namespace {

// A wide bar is full when the general has this many points more than the best general of the dictionary.
constexpr double ROOM_TO_GROW = 20;
constexpr double NARROW_FULL = 300;

double strongest(const store::Dictionary& dict, int skill) {
  double best = 0;
  for (const auto& general : dict.generals)
    best = std::max(best, double(general.skill[std::size_t(skill - 1)]));
  return best;
}

}

SkillBar::SkillBar(Parent parent, Context& context, Width width, double own, double learned,
                   double fromGadgets, int skill, Vec size)
    : Group(parent) {
  skill = std::clamp(skill, 1, int(core::SKILLS.size()));
  const double full = width == narrow
                          ? NARROW_FULL
                          : (strongest(context.player.dict, skill) + ROOM_TO_GROW) * core::skill(skill).rate;
  if (size == Vec{}) size = {width == narrow ? 129.f : 189.f, 26};
  add<Picture>("gui/kit/bar-bg", size);
  // Draws the longest part first. The shorter parts cover its beginning.
  const auto part = [&](const char* picture, double end) {
    Picture& fill = add<Picture>(picture, Vec{size.x - 8, size.y - 10});
    fill.wipe = {Wipe::linear, float(std::clamp(end / full, 0.0, 1.0))};
  };
  if (fromGadgets > 0) part("gui/kit/bar-red", own + learned + fromGadgets);
  if (learned > 0) part("gui/kit/bar-green", own + learned);
  part("gui/kit/bar-blue", own);
}

}
