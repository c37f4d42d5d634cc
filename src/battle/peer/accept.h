/*
 * Declares the call that applies one report of the other device.
 */
#pragma once
#include "battle/peer/report.h"

namespace battle {
class Credit;
class Verdict;
struct World;

void accept(World&, Credit&, Verdict&, const Report&);

}
