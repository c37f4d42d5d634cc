#pragma once
#include "battle/peer/report.h"

namespace battle {
class ReportValidator;
class ScoreValidator;
struct World;

void applyReport(World&, ReportValidator&, ScoreValidator&, const Report&);

}
