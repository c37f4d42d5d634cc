#pragma once
#include "battle/peer/report.h"

namespace battle {
class Credit;
struct World;

void accept(World&, Credit&, const Report&);

}
