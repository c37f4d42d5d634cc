#include "battlefield/actions.h"

namespace battlefield {

std::vector<ActionButton> chooseActions(const std::vector<const battle::Unit*>& units) {
  int vehicles = 0, guns = 0, infantry = 0;
  int miners = 0, carriers = 0, towed = 0, canDig = 0, dug = 0;
  int ready = 0, packedUp = 0, farReaching = 0, firing = 0;
  int housed = 0, lying = 0, standing = 0, staying = 0;  // staying: can't switch between lying and standing
  bool isEntrenched = false;
  for (const battle::Unit* unit : units) {
    const battle::UnitType& type = *unit->type;
    miners += type.minelayer && !unit->busy();
    carriers += !type.carries.empty();
    towed += bool(unit->pulledBy);
    const bool stays = type.hasHeavyWeapon || unit->inTrench;
    staying += stays;
    isEntrenched |= unit->inTrench;
    if (type.artillery()) {
      ++guns;
      if (type.deployable()) ++(unit->deployed ? ready : packedUp);
      farReaching += type.firesAtCells();
      firing += unit->barrage.on;
    } else if (type.infantry()) {
      ++infantry;
      if (unit->building)
        ++housed;
      else if (!stays)
        ++(unit->lying ? lying : standing);
    } else if (type.vehicle()) {
      ++vehicles;
      canDig += type.digsIn && !unit->dug;
      dug += unit->dug;
    }
  }

  if (vehicles && miners) return {{Action::layMine}};
  if (vehicles && carriers) return {{Action::disembark}};
  if (units.size() == 1 && units[0]->type->canTow) return {{units[0]->pulls ? Action::unhook : Action::hook}};
  if (towed && towed == int(units.size())) return {{Action::unhook}};
  if (guns) {
    if (packedUp && ready <= packedUp) return {{Action::deploy}};
    const Action far = firing ? Action::stopBarrage : Action::barrage;
    if (!ready) return {{far}};
    if (!farReaching) return {{Action::packUp}};
    return {{Action::packUp}, {far, 2}};
  }
  std::vector<ActionButton> buttons;
  if (infantry) {
    if (housed)
      buttons.push_back({Action::leaveBuilding});
    else if (staying < infantry)
      buttons.push_back({standing > lying ? Action::lieDown : Action::standUp});
    else if (isEntrenched)  // without this button, a hasty tap would hit the map and send the soldiers away
      buttons.push_back({.action = Action::lieDown, .isIdle = true});
    if (infantry > 1) buttons.push_back({{}, 2});
  } else if (vehicles) {
    if (vehicles > 1 && dug < vehicles) buttons.push_back({});
    // Always at the upper place: the squad may shrink to one tank while the finger comes down.
    if (dug || canDig) buttons.push_back({dug ? Action::digOut : Action::digIn, 2});
  }
  return buttons;
}

}
