/*
 * Keeps the mines that lie on the map and runs the work of the crews that lay them. A mine is
 * armed until setOffOn() or setOffNear() starts its fuse at 0; step() then counts the time,
 * removes the mine and makes the blast. finishLayingMine() adds the new mine and sends the crew to
 * its next cell.
 */
#include "battle/mines.h"

#include <algorithm>

#include "battle/blast.h"
#include "battle/constants.h"
#include "battle/facing.h"
#include "battle/movement.h"
#include "battle/path_queue.h"
#include "battle/world.h"
#include "core/units.h"

namespace battle {

namespace {
// Where the crew lays its mine: an offset from the vehicle on the screen.
constexpr core::ScenePoint BESIDE_THE_CREW{25, 45};
constexpr int LAYING_FACING = 14;
}

MineId Mines::lay(Side side, core::MapPoint at, float damage, Controller laidBy) {
  // The number comes from a counter and not from the position in `lying`, because positions shift
  // when a mine explodes.
  MineId id{count++, 1};
  lying.push_back({id, side, at, core::cellAt(at), damage, laidBy});
  world.tell(event::MineLaid{id});
  return id;
}

const Mine* Mines::find(MineId id) const {
  const auto found = std::ranges::find(lying, id, &Mine::id);
  return found == lying.end() ? nullptr : &*found;
}

void Mines::setOffOn(core::Cell cell) {
  for (Mine& mine : lying) {
    if (mine.cell == cell && mine.armed()) mine.fuseMs = 0;
  }
}

void Mines::setOffNear(core::MapPoint by, Side of) {
  // Goes from the newest mine to the oldest. Mines whose fuse already runs are skipped, so a later
  // call can set off another one.
  for (std::size_t i = lying.size(); i-- > 0;) {
    Mine& mine = lying[i];
    if (!mine.armed() || mine.side == of || screenDistance(mine.at, by) >= MINE_REACH) continue;
    mine.fuseMs = 0;
    return;
  }
}

void Mines::step(double ms) {
  for (std::size_t i = lying.size(); i-- > 0;) {
    if (lying[i].armed() || (lying[i].fuseMs += float(ms)) < munition(Munition::mine).delayMs) continue;
    // A copy, because erase() destroys the element. The mine is already off the list when blast()
    // runs.
    const Mine mine = lying[i];
    lying.erase(lying.begin() + std::ptrdiff_t(i));
    world.blasts.blast({.at = mine.cell,
                        .damage = mine.damage,
                        .radius = munition(Munition::mine).radius,
                        .munition = Munition::mine,
                        .side = mine.laidBy == Controller::script ? Side::none : mine.side,
                        .spares = mine.side});
  }
}

void startLayingMine(World& world, Unit& minelayer) {
  world.pathQueue.remove(minelayer.id);
  halt(minelayer);
  minelayer.turnTo = LAYING_FACING;
  minelayer.layingMs = MINE_LAYING_MS;
  minelayer.act(Action::working);
}

void finishLayingMine(World& world, Unit& unit) {
  const UnitType* mine = world.catalogue().unit(core::unit::MINE);
  const core::MapPoint at = unit.at + core::toMap(BESIDE_THE_CREW);
  world.mines.lay(unit.side, at, mine ? mine->gun.damage : 0, unit.controller);
  unit.act(Action::idle);
  Duty* duty = unit.duty.get();
  // The count includes the mine just laid: a duty with 1 mine ends here, one with 2 goes on. The
  // check for empty `mineCells` must come before pick().
  if (!duty || --duty->mines <= 0 || duty->mineCells.empty()) return;
  world.pathQueue.add({.unit = unit.id, .to = world.random.pick(duty->mineCells), .mover = VEHICLE});
}

}
