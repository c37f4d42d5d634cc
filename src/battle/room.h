#pragma once

namespace battle {
struct Unit;
struct World;

// Keeps friends out of one another. Who stands in somebody makes small steps out of him, and goes on fighting; a
// vehicle slows down behind the next one. Nobody leaves a zone that is fought for, nor the place from which he
// reaches his enemy.
// Returns after how many milliseconds the unit has to look again.
float makeRoom(World&, Unit&);

}
