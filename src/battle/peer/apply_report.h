// Applies a report of the other device to the battle on this device.
#pragma once
#include "battle/peer/report.h"

namespace battle {
struct ReportLimits;
struct World;

void applyReport(World&, ReportLimits&, const Report&);

}
