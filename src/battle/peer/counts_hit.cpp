/*
 * Decides from the connection, the kind of online battle, the unit and the blast's side whether
 * this device counts a hit.
 */
#include "battle/peer/counts_hit.h"

#include "battle/unit.h"
#include "battle/world.h"

namespace battle {

bool countsHit(const World& world, const Unit* on, Side blastOf) {
  if (world.connection != Connection::connected) return true;
  // False for a null `on`, which keeps the partners' branch from dereferencing it.
  const bool isOwn = on && on->side == Side::own;
  if (world.setup.online.arePartners())
    return !isOwn || on->controller != Controller::peer || blastOf != Side::own;
  return !isOwn && blastOf != Side::enemy;
}

}
