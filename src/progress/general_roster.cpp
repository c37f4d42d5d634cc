#include "progress/general_roster.h"

#include <algorithm>
#include <cmath>

#include "core/edition.h"
#include "core/skills.h"
#include "player/generals.h"
#include "player/home_base.h"
#include "player/player.h"
#include "player/wallet.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace progress {

using player::Player;

namespace {

// True for generals of other editions. Also true for the permanent generals of this edition, because
// listGenerals() adds them separately.
bool isLeftOut(const player::Player& player, int dictId) {
  const std::span<const int> permanent = player.edition.permanentGenerals;
  return !player.edition.hasGeneral(dictId) || std::ranges::find(permanent, dictId) != permanent.end();
}

int cappedHqLevel(const player::Player& player) {
  return std::min(player.homeBase.hqLevel(), player.dict.headquarters.size());
}

player::Time serviceEnd(const player::Player& player, int dictId) {
  player::Time end = 0;
  for (const player::GeneralRental& rental : player.generals.generals_enabled)
    if (rental.general_id == dictId) end = rental.time_end;
  return end;
}

}

std::vector<GeneralEntry> listGenerals(const player::Player& player) {
  const int level = cappedHqLevel(player);
  const auto owned = [&](const player::General& row) {
    const player::Time end = serviceEnd(player, row.dict_general_id);
    return GeneralEntry{&player.dict.generals[row.dict_general_id], row.id, false,
                        end > player.now() ? end : 0};
  };
  const auto candidate = [&](const store::dict::General& dictGeneral) {
    return GeneralEntry{&dictGeneral, 0, dictGeneral.hq_level > level};
  };
  const auto isOwned = [&](int dictId) {
    return player.generals.generals.find(&player::General::dict_general_id, dictId) != nullptr;
  };

  std::vector<GeneralEntry> list;
  for (int id : player.edition.permanentGenerals)
    for (const player::General& row : player.generals.generals)
      if (row.dict_general_id == id) list.push_back(owned(row));
  for (const player::General& row : player.generals.generals) {
    const GeneralEntry officer = owned(row);
    if (isLeftOut(player, row.dict_general_id) || !player.dict.generals.find(row.dict_general_id)) continue;
    if (officer.dictRow->isvisible || officer.serviceEnd) list.push_back(officer);
  }
  for (int id : player.edition.permanentGenerals)
    if (const auto* dictGeneral = player.dict.generals.find(id); dictGeneral && !isOwned(id))
      list.push_back(candidate(*dictGeneral));

  std::vector<GeneralEntry> others;
  for (const store::dict::General& dictGeneral : player.dict.generals)
    if (dictGeneral.isvisible && !isLeftOut(player, dictGeneral.id) && !isOwned(dictGeneral.id))
      others.push_back(candidate(dictGeneral));
  const auto free = std::stable_partition(others.begin(), others.end(), [](const GeneralEntry& officer) {
    return officer.dictRow->hq_level > 0;
  });
  std::stable_sort(others.begin(), free, [](const GeneralEntry& one, const GeneralEntry& other) {
    return one.dictRow->hq_level < other.dictRow->hq_level;
  });
  std::stable_sort(free, others.end(), [](const GeneralEntry& one, const GeneralEntry& other) {
    return one.dictRow->price < other.dictRow->price;
  });
  list.insert(list.end(), others.begin(), others.end());
  return list;
}

bool updateRoster(player::Player& player) {
  const int level = cappedHqLevel(player);
  return player.transaction([&] {
    for (const store::dict::General& dictGeneral : player.dict.generals)
      if (dictGeneral.isvisible && dictGeneral.price == 0 && dictGeneral.hq_level <= level &&
          !player.generals.generals.find(&player::General::dict_general_id, dictGeneral.id) &&
          !player.generals.generals.add({.dict_general_id = dictGeneral.id}))
        return false;
    std::vector<int> leaving;
    for (const player::General& row : player.generals.generals) {
      const player::Time end = serviceEnd(player, row.dict_general_id);
      // Generals with `isvisible` stay forever, even if they were first hired for a limited time.
      const bool isHired = player.dict.generals[row.dict_general_id].isvisible;
      if (!isHired && end > 0 && end <= player.now() && row.gadget != decltype(row.gadget){})
        leaving.push_back(row.id);
    }
    return std::ranges::all_of(leaving, [&](int id) { return player.generals.releaseGadgets(id); });
  });
}

store::Price priceOf(const store::dict::General& dictGeneral) {
  return {dictGeneral.price, store::Currency::badges};
}

bool hire(player::Player& player, int dictGeneralId) {
  const store::dict::General* dictGeneral = player.dict.generals.find(dictGeneralId);
  if (!dictGeneral || dictGeneral->hq_level > cappedHqLevel(player) ||
      player.generals.generals.find(&player::General::dict_general_id, dictGeneralId))
    return false;
  return player.wallet.charge(priceOf(*dictGeneral), [&] {
    return player.generals.generals.add({.dict_general_id = dictGeneralId}) != 0;
  });
}

// --- gadgets

bool giveGadget(player::Player& player, int general, int slot, int gadget) {
  const player::General* row = player.generals.generals.find(general);
  const player::Gadget* stock = player.generals.gadgets.find(gadget);
  if (!row || !stock || slot < 0 || slot >= int(row->gadget.size()) || stock->general_id != 0) return false;
  if (player.generals.gadgets.find(row->gadget[std::size_t(slot)])) return false;
  return player.transaction([&] {
    return player.generals.generals.update(general, [&](player::General& r) {
      r.gadget[std::size_t(slot)] = gadget;
    }) && player.generals.gadgets.update(gadget, [&](player::Gadget& r) { r.general_id = general; });
  });
}

bool takeGadget(player::Player& player, int general, int slot) {
  const player::General* row = player.generals.generals.find(general);
  if (!row || slot < 0 || slot >= int(row->gadget.size())) return false;
  const int gadget = row->gadget[std::size_t(slot)];
  return player.transaction([&] {
    if (player.generals.gadgets.find(gadget) &&
        !player.generals.gadgets.update(gadget, [](player::Gadget& r) { r.general_id = 0; }))
      return false;
    return player.generals.generals.update(general,
                                           [&](player::General& r) { r.gadget[std::size_t(slot)] = 0; });
  });
}

bool takeAllGadgets(player::Player& player) {
  return player.transaction([&] {
    std::vector<player::General> generals(player.generals.generals.begin(), player.generals.generals.end());
    std::vector<player::Gadget> gadgets(player.generals.gadgets.begin(), player.generals.gadgets.end());
    for (player::General& row : generals) row.gadget = {};
    for (player::Gadget& row : gadgets) row.general_id = 0;
    return (generals.empty() || player.generals.generals.updateAll(std::move(generals))) &&
           (gadgets.empty() || player.generals.gadgets.updateAll(std::move(gadgets)));
  });
}

// --- skills

double Skill::bonus() const {
  const double exact = (own + learned + fromGadgets) * core::skill(number).rate;
  return std::floor(exact * 10 + 1e-6) / 10;  // 9 * 0.3 is slightly less than 2.7 in binary fractions
}

std::vector<Skill> skillsOf(const player::Player& player, const store::dict::General& dictGeneral,
                            const player::General* row) {
  const player::Generals::SkillPoints fromGadgets =
      row ? player.generals.gadgetPoints(*row) : player::Generals::SkillPoints{};
  std::vector<Skill> skills;
  for (std::size_t i = 0; i < dictGeneral.skill.size(); ++i)
    if (dictGeneral.skill[i])
      skills.push_back(
          {int(i) + 1, dictGeneral.skill[i], row ? std::max(row->skill[i], 0) : 0, fromGadgets[i]});
  return skills;
}

}
