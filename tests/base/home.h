// A test game with the scene of the home base.
#pragma once
#include "base/scene/base_scene.h"
#include "player/home_base.h"
#include "player/player.h"
#include "tests/kit/game.h"

namespace base {

struct Home : kit::Game {
  explicit Home(int party = 3) : Game(party) {
    player.setSetting("no_tutorial", 1);
    app.scenes.add<OpenBase, BaseScene>("base", context);
  }
  void enter() {
    app.scenes.go(OpenBase{});
    run(8000);
  }
  const player::Building& building(int kind) {
    return *player.homeBase.buildings.find(&player::Building::dict_building_id, kind);
  }
  template <class T>
  T* find(engine::Group& group) {
    for (int i = group.count(); i-- > 0;) {
      if (auto* found = dynamic_cast<T*>(&group.child(i))) return found;
      if (auto* inner = dynamic_cast<engine::Group*>(&group.child(i)))
        if (T* found = find<T>(*inner)) return found;
    }
    return nullptr;
  }
  Land& land() { return *find<Land>(*app.scenes.current()); }
  Vec onScreen(int kind) {
    engine::Group& buildings = land().buildings();
    for (int i = 0; i < buildings.count(); ++i)
      if (auto* view = dynamic_cast<BuildingView*>(&buildings.child(i)); view && view->kind == kind)
        return view->toScreen();
    return {};
  }
};

}
