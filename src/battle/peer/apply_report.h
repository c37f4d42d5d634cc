// Applies a report of the other device to the battle on this device, if the report can be true.
#pragma once
#include "battle/peer/report.h"

namespace battle {
class ReportValidator;
class ScoreValidator;
struct World;

void applyReport(World&, ReportValidator&, ScoreValidator&, const Report&);

}
