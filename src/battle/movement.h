#pragma once
#include "battle/unit.h"

namespace battle {
struct World;

// The path queue's two answers.
void setOut(World&, Unit&, Way);        // a way was found: the old orders are gone, the unit goes
void noWay(World&, Unit&, const Way&);  // none: an attacker keeps what it was doing, everyone else stops

void halt(Unit&);                          // drops all orders
void march(World&, Unit&, float frameMs);  // one frame along its way
void follow(World&, Unit& towed);          // keeps the length of the tow bar

// Turns the hull by what a frame allows; turrets keep their angle to it. True when it already looked there.
// Soldiers turn at once. Fences under a turning hull break.
bool turnHull(World&, Unit&, int facing, float frameMs);

void moveTo(World&, Unit&, core::MapPoint);  // and everything that follows from a new cell

bool leadsOn(const World&, const Unit&, core::MapPoint from);  // from there straight to where it drives

// Onto the map at this place, out of everything it sat in.
void putAt(World&, Unit&, core::MapPoint);

bool comeOut(World&, Unit&);              // of its house, to the nearest free cell; false: there is none
core::Cell startOf(World&, const Unit&);  // where its way begins: before the house for those inside

// A ship at its dock sets everybody on the landing cells near it; without one they stay aboard.
void landTroops(World&, Unit& ship);
void hook(World&, Unit& tow, Unit& gun);
void unhook(World&, Unit& tow);
}
