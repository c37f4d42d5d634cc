#include "online/lobby.h"

#include "online/army_scene.h"

namespace online {

void addLobby(engine::App& app, kit::Context& context) {
  app.scenes.add<OpenArmy, ArmyScene>("army", context);
}

}
