#pragma once
#include "battle/unit.h"

namespace battle {
struct World;

// The path queue's two answers.
void setOut(World&, Unit&, Way);        // a way was found: the old orders are gone, the unit goes
void noWay(World&, Unit&, const Way&);  // none: an attacker keeps what it was doing, everyone else stops

void halt(Unit&);                          // drops all orders
void march(World&, Unit&, float frameMs);  // one frame along its way
void enterCell(World&, Unit&, core::Cell);

// Onto the map at this place, out of everything it sat in.
void putAt(World&, Unit&, core::MapPoint);
}
