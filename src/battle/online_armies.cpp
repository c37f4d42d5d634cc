#include "battle/online_armies.h"

#include "battle/line_up.h"
#include "battle/unit_type.h"
#include "core/units.h"

namespace battle {

namespace {
constexpr int NO_SKILLS = 26;  // a gadget that cancels the skills of both players' generals

// Adds the tank that both armies hunt. The host's device drives it.
void addTank(BattleSetup& setup, const TankHunt& hunt) {
  if (setup.online.isHost) setup.controllers[std::size_t(Side::enemy)] = Controller::script;
  setup.rules.winCondition = BattleRules::WinCondition::hunt;
  setup.rules.sharesArmy = true;
  setup.online.hunt = hunt;
  auto tank = std::make_shared<UnitType>(*setup.catalogue->unit(core::unit::ZEVO));
  tank->hp = float(hunt.hp);
  auto catalogue = std::make_shared<Catalogue>(*setup.catalogue);
  catalogue->add(tank);
  setup.catalogue = catalogue;
  const auto& middle = setup.level->cellsOf(1);
  setup.army.push_back({.kind = core::unit::ZEVO,
                        .cell = middle.empty() ? FIELD_START : middle[middle.size() / 2],
                        .side = Side::enemy,
                        .number = int(setup.army.size()) + 1});
}
}

void placeArmies(BattleSetup& setup, const OnlineArmies& armies, const core::Tuning& tuning) {
  const auto opponent = armies.hasPeer ? Controller::peer : Controller::bot;
  setup.controllers[std::size_t(Side::enemy)] = opponent;
  setup.online.isHost = armies.isHost;
  setup.online.hasPeer = armies.hasPeer;
  for (std::size_t rank = 0; rank < setup.online.zoneUnits.size(); ++rank)
    setup.online.zoneUnits[rank] = tuning.rare_tanks[5 - rank];
  const auto place = [&](const std::vector<PlacedUnit>& army, Side side, Side mark) {
    const auto start = setup.level->start[std::size_t(mark)];
    for (PlacedUnit unit : army) {
      unit.number = int(setup.army.size()) + 1;
      unit.side = side;
      if (side == Side::enemy) unit.controller = opponent;
      // In a hunt, the partner's units are on the player's side. The partner's planes aren't, so that the
      // player can't call them.
      const UnitType* type = setup.catalogue->unit(unit.kind);
      if (armies.hunt && type && type->family != Family::aircraft) unit.side = Side::own;
      unit.cell = start ? *start + unit.cell - FIELD_START : core::Cell{};
      setup.army.push_back(unit);
    }
  };
  // The host's army comes first on both devices, so that all units have the same numbers.
  if (armies.isHost) place(armies.own, Side::own, Side::own);
  place(armies.others, Side::enemy, armies.isHost ? Side::enemy : Side::own);
  if (!armies.isHost) place(armies.own, Side::own, Side::enemy);
  lineUp(setup);
  if (armies.hunt) addTank(setup, *armies.hunt);

  // In a hunt the enemy is the tank, which has no general.
  General &own = setup.generals[std::size_t(Side::own)],
          &others = setup.generals[std::size_t(armies.hunt ? PARTNER : Side::enemy)];
  others = armies.othersGeneral;
  // The opponent's device counts the hits of units that see everything. This one has to show their shots.
  if (armies.hasPeer && !armies.hunt && others.hasGadget(GADGET_NO_FOG)) setup.rules.enemyFog = false;
  if (own.hasGadget(NO_SKILLS) || others.hasGadget(NO_SKILLS)) own.skillPoints = others.skillPoints = {};
}

}
