#include "base/open_base.h"
#include "base/windows/army_panel.h"
#include "base/windows/construction_menu.h"
#include "base/windows/factory_window.h"
#include "base/windows/hq_window.h"
#include "base/windows/laboratory_window.h"
#include "base/windows/notices.h"
#include "base/windows/oil_window.h"
#include "base/windows/railway_window.h"
#include "base/windows/readiness_window.h"
#include "base/windows/warehouse_windows.h"
#include "player/home_base.h"
#include "player/player.h"

namespace base {

namespace {

template <class Request, class Window>
void add(kit::Context& context) {
  context.windows.add<Request>([&context](engine::Group& view, const Request& wish) -> engine::Node* {
    if constexpr (std::is_constructible_v<Window, engine::Parent, kit::Context&, const Request&>)
      return context.player.homeBase.buildings.find(wish.building) ? &view.add<Window>(context, wish)
                                                                   : nullptr;
    else if constexpr (requires { wish.building; })
      return context.player.homeBase.buildings.find(wish.building) ? &view.add<Window>(context, wish.building)
                                                                   : nullptr;
    else if constexpr (requires { wish.kind; })
      return &view.add<Window>(context, wish.kind);
    else
      return &view.add<Window>(context);
  });
}

}

void addWindows(kit::Context& context) {
  namespace open = kit::open;
  add<open::HQ, HQWindow>(context);
  add<open::HQLimits, HQLimitsWindow>(context);
  add<open::WeaponFactory, FactoryWindow>(context);
  add<open::Research, LaboratoryWindow>(context);
  add<open::Oil, OilWindow>(context);
  add<open::Railway, RailwayWindow>(context);
  add<open::Warehouse, WarehouseWindow>(context);
  add<open::WarehouseExcess, ExcessWindow>(context);
  add<open::ConstructionMenu, ConstructionMenu>(context);
  add<open::Army, ArmyPanel>(context);
  add<open::UpgradeCompleted, UpgradeCompletedWindow>(context);
  context.windows.add<CheckReadiness>(
      [&context](engine::Group& view, const CheckReadiness&) -> engine::Node* {
        const store::dict::HForce* missed = home::missedMilestone(context.player);
        return missed ? &view.add<ReadinessWindow>(context, *missed) : nullptr;
      });
  context.windows.add<open::Congratulation>(
      [&context](engine::Group& view, const open::Congratulation& notice) -> engine::Node* {
        return &view.add<CongratulationWindow>(context, notice);
      });
}

}
