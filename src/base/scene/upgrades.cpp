#include "base/scene/upgrades.h"

#include "core/constants.h"
#include "core/lessons.h"
#include "home/first_buildings.h"
#include "home/lessons.h"
#include "kit/message_box.h"
#include "player/building_kind.h"
#include "player/home_base.h"
#include "store/dictionary.h"

namespace base {

Upgrades::Upgrades(Site& site, Hud& hud, Collector& collector, NoticeScheduler& notices)
    : Owner(site.view.app()), site(site), hud(hud), collector(collector), notices(notices) {
  listen<store::Changed<player::Building>>([this](const auto& changed) { hear(changed); });
}

void Upgrades::hear(const store::Changed<player::Building>& changed) {
  if (changed.type != store::Changed<player::Building>::updated) return;
  for (std::size_t i = 0; i < changed.rows.size(); ++i) {
    const player::Building &before = changed.old[i], &now = changed.rows[i];
    const bool isRunning = now.isUpgrading();
    BuildingView* view = site.find(now.id);
    if (!view || isRunning == before.isUpgrading()) continue;
    view->update();
    collector.refresh(*view);
    if (isRunning) {
      if (now.dict_building_id == core::BARRACKS)
        home::teachIfDue(app().bus, site.player, core::lesson::LABORATORY, home::Due::inTurn);
      continue;
    }
    if (home::entranceOf(now, view->dictRow()) != home::entranceOf(before, view->dictRow())) {
      site.roadView->destroy(now.id);
      site.roadView->pave(now);
    }
    finished(now);
  }
}

void Upgrades::finished(const player::Building& building) {
  const player::Player& player = site.player;
  const int kind = building.dict_building_id;
  using enum player::BuildingRole;
  const player::BuildingRole role = player::roleOf(kind);
  if (role == oilRig) hud.showLimits();
  if (role == oilRig || role == station) {
    ended.push_back(building.id);
    // One message tells about all upgrades that end in this frame.
    if (ended.size() == 1) after(0, [this] { tellFinished(); });
  }
  if (role != headquarters && role != laboratory) return;
  if (player.homeBase.highestLevel(kind) <= building.level)
    notices.plan({.subject = Congratulation::upgraded, .id = kind, .level = building.level});
  if (role == headquarters && building.level == 2)
    home::teachIfDue(app().bus, site.player, core::lesson::BIG_TASKS, home::Due::next);
}

void Upgrades::tellFinished() {
  site.context.windows.whenFree(site.view, [this, ids = std::exchange(ended, {})] {
    kit::Context& context = site.context;
    const player::Player& player = site.player;
    if (ids.size() == 1 && player.homeBase.buildings.find(ids[0]))
      return void(site.view.add<UpgradeCompletedWindow>(context, ids[0]));
    std::string lines;
    for (const int id : ids)
      if (const player::Building* building = player.homeBase.buildings.find(id))
        lines += (lines.empty() ? "" : "\n") + player.dict.buildings[building->dict_building_id].name.text +
                 ": @" + context.texts.numbered("level", building->level) + '@';
    kit::showNotice(context, app(), {.title = context.texts["congratulations"], .text = lines});
  });
}

}
