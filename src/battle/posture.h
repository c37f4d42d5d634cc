// Soldiers lie down, tanks dig in, guns are set up. Only these functions change Unit::lying, dug and deployed, and
// their timers.
#pragma once

namespace battle {
struct Unit;
struct World;

void lieDown(Unit& soldier);  // until it is ordered to get up
void getUp(Unit& soldier);
void takeCover(Unit& soldier);  // the soldier lies down for five seconds, if it can

void startDigging(Unit&);           // into the hole or out of it: takes 10 s
void setDug(Unit&, bool isInHole);  // at once

void setDeployed(Unit& gun, bool isDeployed);
// Guns that the computer leads set up when they stop or are hit, and pack up before they drive.
void setDeployedWithoutOrder(Unit&, bool isDeployed);

void stepPosture(World&, Unit&, float ms);  // gets up, ends digging
}
