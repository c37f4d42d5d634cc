/*
 * Collects the current general's skills and gadgets into a battle::General and lets the battle
 * code apply them to a unit from the dictionary. The changed figures are then written back into
 * the dictionary's form, so both forms of a unit must stay in step here.
 */
#include "home/unit_bonuses.h"

#include <algorithm>
#include <cmath>

#include "battle/unit_type.h"
#include "core/format.h"
#include "player/generals.h"
#include "store/dictionary.h"

namespace home {

void applyGadget(battle::General& general, const store::dict::Gadget& gadget) {
  general.gadgets.push_back(gadget.id);
  if (gadget.unit_influence)
    for (const auto& influence : gadget.influence)
      general.extras.push_back({gadget.unit_influence, influence.skill, float(influence.points)});
}

battle::General currentGeneral(const player::Player& player) {
  battle::General general;
  const player::General* row = player.generals.currentGeneral();
  if (!row) return general;
  // copy() doesn't check the size, so skillPoints must have room for all the points.
  std::ranges::copy(player.generals.currentSkillPoints(), general.skillPoints.begin());
  for (int slot : row->gadget) {
    // Empty slots, gadgets with none left and gadgets unknown to the dictionary are skipped.
    const player::Gadget* held = slot > 0 ? player.generals.gadgets.find(slot) : nullptr;
    const store::dict::Gadget* gadget =
        held && held->count > 0 ? player.dict.gadgets.find(held->dict_gadget_id) : nullptr;
    if (gadget) applyGadget(general, *gadget);
  }
  return general;
}

store::dict::Unit underCurrentGeneral(const player::Player& player, store::dict::Unit unit) {
  const battle::UnitType type = battle::withSkillsOf(currentGeneral(player), battle::fromDictionary(unit));
  unit.hp = type.hp;
  unit.armor = type.armour;
  unit.speed = type.speed;
  unit.vision = type.vision;
  unit.fire_damage = type.gun.damage;
  unit.fire_distance = type.gun.range;
  unit.fire_delay = type.gun.delayMs;
  unit.machine_gun_damage = type.lightGun.damage;
  unit.machine_gun_distance = type.lightGun.range;
  unit.machine_gun_fire_delay = type.lightGun.delayMs;
  return unit;
}

// Smaller figures keep more decimals: 0.254 gives 0.25, 1.84 gives 1.8 and 652.3 gives 652.
std::string readable(double figure) {
  const double size = std::abs(figure), fine = size < 1 ? 100 : size < 10 ? 10 : 1;
  return core::decimal(std::round(figure * fine) / fine);
}

}
