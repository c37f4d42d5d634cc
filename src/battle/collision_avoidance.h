// Collision avoidance between units of one side. Units are oriented boxes, tested with the separating-axis
// theorem (SAT). A standing unit that overlaps another one moves away by small steps. It doesn't leave a
// contested zone for that, nor a place from which it can hit its target. A vehicle slows down behind the next
// one.
#pragma once

namespace battle {
struct Unit;
struct World;

// Returns the milliseconds until the unit has to check again.
float avoidCollisions(World&, Unit&);

}
