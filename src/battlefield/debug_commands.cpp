#include "battlefield/debug_commands.h"

#include <fstream>

#include "battle/map.h"
#include "battle/staging.h"
#include "kit/text.h"

namespace battlefield {

namespace {
constexpr float TOUGH = 10000;

std::int64_t memoryInUse() {  // kB; 0 if the system doesn't tell
  std::ifstream file("/proc/self/statm");
  std::int64_t all = 0, resident = 0;
  file >> all >> resident;
  return resident * 4;
}
}

DebugCommands::DebugCommands(engine::Group& view, Field& field, const OpenBattle& battle)
    : Owner(view.app()), view(view), field(field), battle(battle) {
  listen<SpawnUnit>([this](const SpawnUnit& request) { spawn(request); });
  listen<CheckMemory>([this](const CheckMemory&) { checkMemory(); });
}

void DebugCommands::spawn(const SpawnUnit& request) {
  const auto& zone = field.battle.map().level().spawn;
  if (zone.empty()) return;
  const core::Cell cell =
      request.cell.value_or(zone[std::size_t(app().random.whole(0, int(zone.size()) - 1))]);
  battle::Staging staging(field.battle);
  staging.setHitPoints(staging.add(request.kind, request.side, core::centre(cell)), TOUGH);
}

void DebugCommands::checkMemory() {
  constexpr engine::Ms READING = 5000;
  const std::int64_t used = memoryInUse(), change = battle.memoryUsed ? used - battle.memoryUsed : 0;
  view.add<kit::Label>(std::to_string(used) + "  (" + (change > 0 ? "+" : "") + std::to_string(change) + ")",
                       engine::TextStyle{.size = 65, .align = engine::Align::left})
      .place({50, 300});
  battle.memoryUsed = used;
  battle.isRestart = true;
  after(READING, [this] { app().scenes.go(battle); });
}

}
