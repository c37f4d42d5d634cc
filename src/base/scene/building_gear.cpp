/*
 * Draws and animates the parts of a building's picture that move or depend on language and party.
 * show() throws away the old sprites and builds new ones from a Look; work() fades the smoke and
 * drives the pumps. Both share the lists of smoke and pump sprites, which point to children of the
 * group, so they are emptied together with it. Flags and lights run as soon as they are added,
 * while smoke and pumps wait for work().
 */
#include "base/scene/building_gear.h"

#include "core/constants.h"
#include "core/edition.h"
#include "player/building_kind.h"
#include "player/player.h"

namespace base {

using namespace engine;

static std::string signOf(int kind, const kit::Context& context) {
  std::string language = context.texts.pictureLanguage;
  // German factories have German signs, unless the game's language is Russian.
  const bool isGerman = kind == core::GERMAN_TANK_FACTORY || kind == core::LENT_GERMAN_FACTORY ||
                        (kind == core::ARTILLERY_FACTORY && context.player.edition.party == core::GERMANS);
  // Just "en" turns into "de"; other picture languages stay as they are.
  if (isGerman && language == "en") language = "de";
  return "buildings-upg-screen/" + std::string(player::buildingKind(kind).sign) + '-' + language;
}

BuildingGear::BuildingGear(Parent parent, kit::Context& context, int kind)
    : Group(parent), context(context), kind(kind) {}

void BuildingGear::show(const Look& look) {
  clear();
  smoke.clear();
  pumps.clear();
  // A pending change of speed would otherwise run over the new pumps.
  slowing.cancel();
  for (const Spot& spot : look.signs) {
    Picture& sign = add<Picture>(signOf(kind, context));
    sign.place(spot.at);
    sign.scale(spot.scale);
  }
  const auto sprite = [this](const char* sheet, int frames, Ms time, bool bounces = false) -> Sprite& {
    return add<Sprite>(Sequence{.name = "run",
                                .frames = frameRange(1, frames),
                                .time = time,
                                .bounce = bounces,
                                .sheet = app().pictures.sheet(sheet)});
  };
  for (const Spot& spot : look.pumps) {
    Sprite& pump = sprite("buildings-upg-screen/pump/pump", 12, 1100, true);
    pump.place(spot.at);
    pump.scale(spot.scale);
    pump.speed = 0.7f;
    pump.show(pumps.empty() ? 5 : 1);  // so that two pumps don't go up and down together
    pumps.push_back(&pump);
  }
  for (const Spot& spot : look.chimneys) {
    Sprite& cloud = sprite("particles/smoke1", 64, 2500);
    cloud.place(spot.at + Vec{1, -70});
    cloud.xScale = 0.8f;
    cloud.yScale = 0.7f;
    cloud.alpha = 0;
    smoke.push_back(&cloud);
  }
  constexpr const char* COLOURS[] = {"basescene/flag", "basescene/flag-n", "basescene/flag-u"};
  for (const Spot& spot : look.flags) {
    // party counts from 1, so it must be 1 to 3 here.
    Sprite& flag = sprite(COLOURS[context.player.edition.party - 1], 12, 800);
    flag.place(spot.at);
    flag.scale(spot.scale);
    // Starts at a random frame, so that several flags don't wave in step.
    flag.show(app().random.whole(1, 12));
    flag.play();
  }
  for (const Spot& spot : look.lights) {
    Sprite& lights = sprite(
        kind == core::GOLDEN_FIR ? "particles/golden-elka-flares-add" : "particles/elka-flares", 64, 2500);
    lights.place(spot.at);
    lights.scale(spot.scale);
    lights.play();
  }
  // work() returns early if nothing changes, so the state is reset to false first. Without that,
  // new smoke and pumps would stand still in a working building.
  if (std::exchange(isWorking, false)) work(true);
}

void BuildingGear::work(bool works) {
  if (works == isWorking) return;
  isWorking = works;
  for (Sprite* cloud : smoke) {
    cloud->stop();
    if (works) {
      cloud->show(app().random.whole(1, 64));
      cloud->play();
      cloud->to({.alpha = 1}, {600});
    } else {
      cloud->to({.alpha = 0}, {300}, [cloud] { cloud->pause(); });
    }
  }
  if (pumps.empty()) return;
  slowing.cancel();
  // Pumps run more slowly at first, and before they stop.
  for (Sprite* pump : pumps) {
    if (works) pump->play();
    pump->speed = 0.75f;
  }
  // One task serves both directions: a restart cancels the pause that was due.
  slowing = after(works ? 2200 : 2500, [this, works] {
    for (Sprite* pump : pumps) {
      if (works)
        pump->speed = 1;
      else
        pump->pause();
    }
  });
}

}
