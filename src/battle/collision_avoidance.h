// Collision avoidance between units of one side. Units are oriented boxes, tested with the separating-axis
// theorem (SAT). A standing unit that overlaps another one moves away by small steps. It doesn't cross the
// border of a zone that counts for victory, and it stays where it can hit its target. A vehicle slows down
// behind another one that drives in the same direction.
#pragma once

namespace battle {
struct Unit;
struct World;

// Returns the milliseconds until the unit has to check again.
float avoidCollisions(World&, Unit&);

}
