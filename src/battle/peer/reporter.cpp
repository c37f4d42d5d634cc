#include "battle/peer/reporter.h"

#include <algorithm>

#include "battle/map.h"

namespace battle {

Reporter::Known& Reporter::known(const Unit& unit) {
  if (unit.id.index >= memory.size()) memory.resize(unit.id.index + 16);
  Known& known = memory[unit.id.index];
  if (known.id != unit.id) known = {.id = unit.id, .number = unit.number};
  return known;
}

int Reporter::number(UnitId id) const {
  if (const Unit* unit = battle.units().find(id)) return unit->number;
  return id.index < memory.size() && memory[id.index].id == id ? memory[id.index].number : 0;
}

std::vector<Report> Reporter::step() {
  std::vector<Report> reports;
  for (const Event& event : battle.events()) {
    if (auto hit = std::get_if<event::UnitHit>(&event); hit && hit->announce) {
      if (const Unit* unit = battle.units().find(hit->unit))
        reports.push_back(report::HitPoints{unit->number, unit->hp});
    } else if (auto shot = std::get_if<event::FiredAtCell>(&event)) {
      if (const Unit* unit = battle.units().find(shot->by))
        reports.push_back(report::FiredAtCell{unit->number, shot->cell, shot->seed, unit->hull.facing()});
    } else if (auto death = std::get_if<event::UnitDied>(&event)) {
      reports.push_back(report::Died{number(death->unit), false});
    } else if (auto left = std::get_if<event::UnitLeft>(&event)) {
      // A landing ship is gone in the moment in which its men step ashore.
      const bool lands = left->unit.index < memory.size() && memory[left->unit.index].lands;
      const int gone = number(left->unit);
      reports.push_back(lands ? Report(report::Landed{gone}) : Report(report::Died{gone, true}));
    }
  }
  for (Report& change : changes()) reports.push_back(std::move(change));
  return reports;
}

std::vector<Report> Reporter::changes() {
  std::vector<Report> reports;
  for (const Unit& unit : battle.units()) {
    Known& was = known(unit);
    const bool raised = unit.action == Action::raised;
    if (was.dug != unit.dug) reports.push_back(report::Dug{unit.number, unit.dug});
    if (was.raised != raised) reports.push_back(report::Raised{unit.number, raised, unit.hull.facing()});
    if (was.load != unit.load && unit.load)
      if (const Unit* gun = battle.units().find(unit.load))
        reports.push_back(report::Hooked{unit.number, gun->number, gun->towBar});
    if (was.building != unit.building && unit.building)
      reports.push_back(report::InBuilding{unit.number, unit.building});
    if (was.ship != unit.ship && unit.ship) reports.push_back(report::Aboard{unit.number, number(unit.ship)});
    if (!was.docked && unit.docked) reports.push_back(report::Landed{unit.number});
    if (!was.inTrench && unit.inTrench) {
      const auto& cells = battle.map().trenches()[unit.trench.index].cells;
      const auto place = std::find_if(cells.begin(), cells.end(),
                                      [&](const TrenchCell& cell) { return cell.cell == unit.trenchCell; });
      reports.push_back(report::InTrench{unit.number, unit.trench, int(place - cells.begin())});
    }
    was = {unit.id,       unit.number,   unit.dug,  raised,    unit.docked,
           unit.inTrench, unit.building, unit.ship, unit.load, unit.type->transportShip};
  }
  return reports;
}

}
