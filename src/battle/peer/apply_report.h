// Applies a report of the other device to this device's battle. Implausible reports are dropped.
#pragma once
#include "battle/peer/report.h"

namespace battle {
class ReportValidator;
class ScoreValidator;
struct World;

void applyReport(World&, ReportValidator&, ScoreValidator&, const Report&);

}
