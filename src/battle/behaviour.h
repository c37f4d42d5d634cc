// What a unit does in each step: it chooses a target, aims, fires and follows its path.
#pragma once

namespace battle {
struct Unit;
struct World;

void stepUnit(World&, Unit&, float ms);
}
