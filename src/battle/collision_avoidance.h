// Collision avoidance between units of one side. Units are oriented boxes, tested with the separating-axis
// theorem (SAT). A standing unit that overlaps another one moves out by small steps and goes on fighting; a
// vehicle slows down behind the next one. A unit never leaves a contested zone for that, nor the place from
// which it reaches its enemy. Returns the milliseconds until the unit has to check again.
#pragma once

namespace battle {
struct Unit;
struct World;

float avoidCollisions(World&, Unit&);

}
