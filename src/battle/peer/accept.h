#pragma once
#include "battle/peer/report.h"

namespace battle {
struct World;

void accept(World&, const Report&);

}
