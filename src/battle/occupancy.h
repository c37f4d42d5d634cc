// How units enter and leave houses, trenches, ships and docks. Only these functions change the fields of Unit
// that say in which of them it is, and the lists of soldiers in houses and ships.
#pragma once
#include "battle/ids.h"
#include "core/geometry.h"

namespace battle {
struct TrenchCell;
struct Unit;
struct World;

void putIntoBuilding(World&, Unit& soldier, BuildingId);  // puts the soldier into the house
void enterBuilding(World&, Unit& soldier, BuildingId);    // if there is room and no enemy is inside
// Moves the soldiers of a destroyed house to free cells nearby. The gunner of a pillbox leaves the battle,
// which doesn't count as a loss.
void evacuate(World&, BuildingId);

// The soldier still has to go to this cell.
void reserveTrenchCell(World&, Unit& soldier, TrenchId, TrenchCell&);
void enterTrench(World&, Unit& soldier);  // at the reserved cell

void board(World&, Unit& soldier, Unit& ship);
void dock(World&, Unit& ship);  // lands its soldiers
// Puts the soldiers of a docked ship on the landing cells nearby. Without such cells they stay aboard.
void landTroops(World&, Unit& ship);

// Takes the unit out of its house, trench, ship or dock, but leaves its position on the map as it is.
void leavePlace(World&, Unit&);
bool comeOut(World&, Unit&);  // moves the unit from its house to a cell nearby; false: no cell is free
// Where the unit's path begins: its cell, or a cell outside its house.
core::Cell pathStart(World&, const Unit&);
}
