/*
 * Turns what happens in this device's battle into reports for the other device. step() deals with
 * the end of the battle first, then turns new events into reports, then compares the units with
 * what was last told about them. Because reports may get lost, lasting states go out again at
 * intervals, while deaths, lost buildings and flights wait in a list that is sent with growing
 * pauses. The memory that known() keeps for each unit links these steps: events mark a unit there,
 * and tellUnit() and tellState() read and update it.
 */
#include "battle/peer/reporter.h"

#include <algorithm>
#include <utility>

#include "battle/map.h"
#include "battle/mines.h"
#include "battle/referee.h"
#include "battle/setup.h"
#include "battle/zones.h"

namespace battle {

namespace {
constexpr double PLACE_MS = 1000, STILL_MS = 3000, STATE_MS = 5000, HP_MS = 600, SCORE_MS = 1000,
                 END_MS = 250;
constexpr double FIRST_PAUSE_MS = 3000, LONGEST_PAUSE_MS = 10000;
constexpr int FLIGHT_REPORTS = 3;  // for each call for planes; a fourth report would come too late
}

std::vector<Report> Reporter::step() {
  reports.clear();
  // Comes before the check for a stopped battle, because the end must still be reported when
  // nothing else is.
  tellEnd();
  if (battle.referee().isStopped()) return std::move(reports);
  // Events come before units, so that a hit noted here already shortens the unit's pause in this
  // step.
  for (const Event& event : battle.events()) hear(event);
  for (const Unit& unit : battle.units()) tellUnit(unit, known(unit));
  const double now = battle.time();
  for (Repeated& one : repeated) {
    // A new entry has `next` 0 and goes out at once, then about 3 s, 9 s and 19 s after that, and
    // every 10 s from then on. With FLIGHT_REPORTS it stops after the one at 9 s. A used-up entry
    // stays in the list with `times` 0.
    if (now < one.next || one.times == 0) continue;
    --one.times;
    reports.push_back(one.report);
    one.next = now + one.pause;
    one.pause = std::min(one.pause * 2, LONGEST_PAUSE_MS);
  }
  if (now >= nextMines) {
    nextMines = now + STATE_MS;
    for (const Mine& mine : battle.mines().all()) tellMine(mine);
  }
  return std::move(reports);
}

void Reporter::tellEnd() {
  const Referee& referee = battle.referee();
  const bool isHost = battle.setup().online.isHost, isEnding = referee.proposedEnd() != EndReason::none;
  // The counter differs only after a new end report has come in, so the guest answers once and not
  // in every step.
  if (endReports != referee.endReports() && battle.over() && !isHost) {  // the host waits for this answer
    endReports = referee.endReports();
    reports.push_back(referee.scoreToSend());
  }
  // If the other device has never confirmed the end, go on reporting it: the device may come back.
  const bool isSettled = battle.over() && (referee.endReports() || !isEnding);
  // Report a zone's new owner at once, so that the guest isn't at a disadvantage.
  const auto owners = battle.zones().owners();
  // The exchange stores the owners while comparing them, so a change is news in one step only.
  const bool isNews = isHost && std::exchange(reportedOwners, owners) != owners;
  if (isSettled || (battle.time() < nextScore && !isNews)) return;
  // The guest moves this on even when it has nothing to send, so its first Beaten may go out up to
  // a second after the end is proposed.
  nextScore = battle.time() + (isEnding ? END_MS : SCORE_MS);
  if (isHost)
    reports.push_back(referee.scoreToSend());
  else if (isEnding)
    reports.push_back(report::Beaten{referee.proposedEnd() == EndReason::surrendered});
}

void Reporter::hear(const Event& event) {
  if (const auto* hit = std::get_if<event::UnitHit>(&event)) {
    if (const Unit* unit = battle.units().alive(hit->unit)) known(*unit).isHurt = true;
  } else if (const auto* out = std::get_if<event::SetOut>(&event)) {
    const Unit* unit = battle.units().alive(out->unit);
    if (unit && reportsUnitsOf(unit->controller)) tellPath(*unit);
  } else if (const auto* shot = std::get_if<event::FiredAtCell>(&event)) {
    // Uses find(), not alive(): a unit may have died in the same step in which it fired, and its
    // salvo still counts.
    const Unit* unit = battle.units().find(shot->by);
    if (unit && reportsUnitsOf(unit->controller))
      reports.push_back(report::FiredAtCell{unit->number, shot->cell, shot->seed, unit->hull.facing()});
  } else if (const auto* death = std::get_if<event::UnitDied>(&event)) {
    const Unit* unit = battle.units().find(death->unit);
    // A death that the other device has reported isn't sent back. If the unit is already gone from
    // the list, number() takes its number from memory.
    if (!unit || !unit->isReportedDead) repeat(report::Died{number(death->unit)});
  } else if (const auto* left = std::get_if<event::UnitLeft>(&event)) {
    const Unit* unit = battle.units().find(left->unit);
    if (!unit || !unit->isReportedDead) repeat(report::Died{number(left->unit), true});
  } else if (const auto* house = std::get_if<event::BuildingStageChanged>(&event)) {
    const Building& building = battle.map().building(house->building);
    if (building.isDestroyed && !building.isReportedLost) repeat(report::BuildingLost{house->building});
  } else if (const auto* mine = std::get_if<event::MineLaid>(&event)) {
    if (const Mine* laid = battle.mines().find(mine->mine)) tellMine(*laid);
  } else if (const auto* raid = std::get_if<event::RaidCalled>(&event)) {
    if (reportsUnitsOf(raid->controller))
      repeat(report::Raid{raid->kind, asSeenThere(raid->side), raid->target, raid->count, raid->landingCells,
                          raid->group, raid->numbersAfter, raid->seed},
             FLIGHT_REPORTS);
  } else if (const auto* patrol = std::get_if<event::PatrolCalled>(&event)) {
    if (reportsUnitsOf(patrol->controller))
      repeat(report::Patrol{patrol->kind, asSeenThere(patrol->side), patrol->seed}, FLIGHT_REPORTS);
  }
}

void Reporter::tellPath(const Unit& unit) {
  if (!unit.path) return;
  report::SetOut setOut{unit.number, unit.path->cells, unit.hull.facing()};
  if (unit.path->purpose == PathPurpose::enterBuilding) setOut.into = unit.path->building;
  reports.push_back(std::move(setOut));
}

void Reporter::tellUnit(const Unit& unit, Known& known) {
  const double now = battle.time();
  if (!reportsUnitsOf(unit.controller)) {
    // Of the other player's units, only lost hit points are told. After a hit the pause is 600 ms
    // instead of 5 s: a hit 200 ms after the last report is told 400 ms later, one after 2 s at
    // once.
    if (unit.hp >= unit.type->hp || now < known.hpReported + (known.isHurt ? HP_MS : STATE_MS)) return;
    known.isHurt = false;
    known.hpReported = now;
    reports.push_back(report::HitPoints{unit.number, unit.hp});
    return;
  }
  const bool all = now >= known.nextState;
  if (all) known.nextState = now + STATE_MS;
  tellState(unit, known, all);
  // Compares with the last report, not the last step, so slow movement counts too.
  const bool isStill = unit.at == known.at && unit.hp == known.hp;
  if (now < known.placeReported + (isStill ? STILL_MS : PLACE_MS)) return;
  known.placeReported = now;
  known.at = unit.at;
  known.hp = unit.hp;
  // The place of a unit that is inside isn't sent, only its hit points.
  if (unit.isInside()) {
    reports.push_back(report::HitPoints{unit.number, unit.hp});
    return;
  }
  const int left = unit.path ? int(unit.path->cells.size() - unit.path->next) : 0;
  reports.push_back(report::UnitPlace{unit.number, unit.at, unit.hp, left, unit.hull.facing()});
}

void Reporter::tellState(const Unit& unit, Known& known, bool all) {
  const State current{
      unit.building, unit.trenchCell, unit.carriedBy,     unit.pulls,    unit.inTrench,
      unit.docked,   unit.dug,        unit.liesByOrder(), unit.deployed, unit.action == Action::raised};
  // Replaced in every step, so a change shows up once. If that report is lost, only the repetition
  // with `all` can make up for it.
  const State last = std::exchange(known.state, current);
  if (all && !unit.isStarter)
    reports.push_back(report::Joined{unit.number, unit.type->id, asSeenThere(unit.side), unit.cell});
  if (last.building != current.building || (all && current.building))
    reports.push_back(report::InBuilding{unit.number, current.building});
  // Being in a trench is repeated, but leaving it is told only when it happens.
  if (last.inTrench != current.inTrench ||
      (current.inTrench && (all || last.trenchCell != current.trenchCell))) {
    report::InTrench inTrench{unit.number};
    if (current.inTrench) {
      const auto& cells = battle.map().trenches()[unit.trench.index].cells;
      inTrench.trench = unit.trench;
      inTrench.place = int(std::ranges::find(cells, current.trenchCell, &TrenchCell::cell) - cells.begin());
    }
    reports.push_back(inTrench);
  }
  if (current.carriedBy && (all || last.carriedBy != current.carriedBy))
    reports.push_back(report::Aboard{unit.number, number(current.carriedBy)});
  if (current.docked && !last.docked) reports.push_back(report::Landed{unit.number});
  if (last.pulls != current.pulls || (all && unit.type->canTow)) {
    // A gun that no longer lives is reported as 0, the same as no gun.
    const Unit* gun = battle.units().alive(current.pulls);
    reports.push_back(report::Hooked{unit.number, gun ? gun->number : 0, gun ? gun->towBar : 0});
  }
  // Once a unit has dug in, both states are repeated, since the report that it came out may get
  // lost too. Units that never dug in cost no reports.
  known.everDug = known.everDug || current.dug;
  if (last.dug != current.dug || (all && known.everDug))
    reports.push_back(report::Dug{unit.number, current.dug});
  // Send the path again, because older versions of the game drop it when a tank leaves its hole.
  if (last.dug && !current.dug) tellPath(unit);
  known.everLay = known.everLay || current.lying;
  if (last.lying != current.lying || (all && known.everLay))
    reports.push_back(report::Lying{unit.number, current.lying});
  // Without a line of fire the target counts as empty, so the same target is reported again once
  // the line is free.
  const UnitId target = unit.isOrderedToFire && unit.hasLineOfFire ? unit.target : UnitId{};
  if (std::exchange(known.target, target) != target && target)
    reports.push_back(report::Aimed{unit.number, number(target)});
  if (unit.type->deployable() && (all || last.deployed != current.deployed))
    reports.push_back(report::Deployed{unit.number, current.deployed});
  if (last.raised != current.raised)
    reports.push_back(report::Raised{unit.number, current.raised, unit.hull.facing()});
}

void Reporter::tellMine(const Mine& mine) {
  // Mines of the mission script are left out even on the host, unlike the script's units.
  if (mine.laidBy != Controller::peer && mine.laidBy != Controller::script)
    reports.push_back(report::MineLaid{asSeenThere(mine.side), mine.at, mine.damage});
}

void Reporter::repeat(Report report, int times) {
  repeated.push_back({std::move(report), 0, FIRST_PAUSE_MS, times});
}

// Whether this device reports units with this controller. The host also reports those of the mission script.
bool Reporter::reportsUnitsOf(Controller controller) const {
  return controller != Controller::peer && (controller != Controller::script || battle.setup().online.isHost);
}

Side Reporter::asSeenThere(Side side) const {
  return battle.setup().online.arePartners() ? side : other(side);
}

Reporter::Known& Reporter::known(const Unit& unit) {
  // This may move the entries, so don't keep a reference from known() across a call for another
  // unit.
  if (unit.id.index >= memory.size()) memory.resize(unit.id.index + 16);
  Known& known = memory[unit.id.index];
  // A different id means that the index now belongs to another unit, whose memory starts afresh.
  if (known.id == unit.id) return known;
  // Spread the reports of the units over time, to avoid bursts on the connection.
  const double now = battle.time(), phase = unit.number % 16 / 16.0;
  // Number 5 has phase 0.3125: its first place is due after about 313 ms and, for a starter, its
  // first state after about 1.6 s. Units that join later send their state at once, because the
  // other device must learn of them.
  known = {.id = unit.id,
           .number = unit.number,
           .placeReported = now + (phase - 1) * PLACE_MS,
           .nextState = unit.isStarter ? now + phase * STATE_MS : now};
  // Deployable units are taken as deployed at first, so one that isn't gets reported in its first
  // step.
  known.state.deployed = unit.type->deployable();
  return known;
}

int Reporter::number(UnitId id) const {
  if (const Unit* unit = battle.units().find(id)) return unit->number;
  // The id must match, or a later unit with the same index would lend its number. 0 means that the
  // unit was never known here or has been replaced.
  return id.index < memory.size() && memory[id.index].id == id ? memory[id.index].number : 0;
}

}
