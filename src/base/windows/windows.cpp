#include "base/windows/building_window.h"
#include "base/windows/construction_menu.h"
#include "base/windows/factory_window.h"

namespace base {

void addWindows(kit::Context& context) {
  namespace open = kit::open;
  const auto add = [&]<class Request, class Window>(Request, Window*) {
    context.windows.add<Request>([&context](engine::Group& view, const Request& wish) -> engine::Node* {
      if constexpr (requires { wish.building; }) {
        if (!context.data.buildings.find(wish.building)) return nullptr;
        return &view.add<Window>(context, wish.building);
      } else {
        return &view.add<Window>(context);
      }
    });
  };
  add(open::WeaponFactory{}, (FactoryWindow*)nullptr);
  add(open::NewBuilding{}, (ConstructionMenu*)nullptr);
}

}
