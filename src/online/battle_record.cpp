/*
 * Sorts the two sides of a record into own and opponent, and fills the duel from them: map, units,
 * the opponent's general, the seed and, for a hunt, the tank's values. readRecord() does this with
 * the helpers above it, which turn plain numbers into units and a general. combatant() works apart
 * from it and takes one side at a time.
 */
#include "online/battle_record.h"

#include <algorithm>

#include "engine/files.h"
#include "home/unit_bonuses.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace online {

namespace {

std::vector<battle::PlacedUnit> place(const api::Army& army, battle::Side side) {
  std::vector<battle::PlacedUnit> units;
  for (const api::ArmyEntry& entry : army)
    units.push_back({.kind = entry.unit,
                     .group = entry.group,
                     .cell = {entry.x, entry.y},
                     .side = side,
                     .isLent = entry.isAuto});
  return units;
}

battle::General readGeneral(const api::BattleGeneral& told, const store::Dictionary& dict) {
  battle::General general;
  // Skills beyond the general's slots are dropped, and slots without a told skill keep their
  // default. The clamp turns 1200 into 1000 and -5 into 0.
  for (std::size_t i = 0; i < general.skillPoints.size() && i < told.skills.size(); ++i)
    general.skillPoints[i] = float(std::clamp(told.skills[i], 0, 1000));
  for (const int id : told.gadgets)
    if (const store::dict::Gadget* gadget = dict.gadgets.find(id)) home::applyGadget(general, *gadget);
  return general;
}

}

Combatant combatant(const api::GetBattleData::Side& side, const player::Player& player) {
  const api::PlayerCard& card = side.card;
  // A code with anything but a to z, such as "GB", becomes an empty flag.
  const bool hasFlag = std::ranges::all_of(card.flag, [](char c) { return c >= 'a' && c <= 'z'; });
  return {.name = card.name,
          .flag = hasFlag ? card.flag : "",
          .avatar = card.photo,
          .wins = card.wins,
          .stars = card.stars.value_or(-1),
          .clanLogo = card.clanLogo,
          .rewards = card.rewards,
          .general = side.general.id,
          .level = side.general.level,
          .skills = side.general.skills,
          .gadgets = {side.general.gadgets.begin(), side.general.gadgets.end()},
          .isMe = side.player == player.getSetting("id")};
}

std::optional<Sides> readRecord(const api::GetBattleData::Answer& record, const player::Player& player,
                                OpenDuel& duel) {
  const std::int64_t id = player.getSetting("id");
  // These checks must stay ahead of the first write to `duel`. An id on both sides is refused like
  // one on neither, but an empty map name passes.
  if (std::ranges::count(record.sides, id, &api::GetBattleData::Side::player) != 1 ||
      record.sides[0].army.empty() || record.sides[1].army.empty() ||
      (!record.mapFile.empty() && !engine::isFileName(record.mapFile)))
    return {};
  const bool isFirst = record.sides[0].player == id;
  // These are references into `record`, so it must outlive the result.
  const Sides sides{record.sides[isFirst ? 0 : 1], record.sides[isFirst ? 1 : 0]};
  const api::PlayerCard& card = sides.opponent.card;
  duel.map = record.mapFile;
  duel.mapId = record.map;
  duel.opponent = {sides.opponent.player, card.name, card.party, card.wins, card.photo};
  duel.army = place(sides.own.army, battle::Side::own);
  duel.opponentArmy = place(sides.opponent.army, battle::Side::enemy);
  duel.opponentGeneral = readGeneral(sides.opponent.general, player.dict);
  duel.seed = std::uint64_t(record.seed);
  duel.isChosenOpponent = record.target > 0;
  if (record.type == api::GetBattleData::Answer::hunt) {
    // Values that the record lacks keep TankHunt's defaults. A delay of 0 is taken, since only its
    // presence is tested.
    TankHunt& hunt = duel.hunt.emplace();
    if (record.tankHp) hunt.hp = record.tankHp;
    if (record.tankTime) hunt.seconds = record.tankTime;
    if (record.tankDelay) hunt.restSeconds = *record.tankDelay;
  }
  return sides;
}

}
