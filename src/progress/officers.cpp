/*
 * Works out which generals the player has or can hire, hires them, and moves gadgets between them
 * and the stock; it also turns skill points into percentages. The functions keep no state of their
 * own and work on the Data they are given. Changes run in transactions and report success as a
 * bool. A gadget and its general hold each other's id, so both rows have to change together.
 */
#include "progress/officers.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "core/constants.h"

namespace progress {

using data::Data;

namespace {

// Each edition begins with generals of its own; those of the others don't serve in it.
bool isForeign(const Data& data, int dictId) {
  // Party 3 has its own late list, so id 39 is foreign in the other editions but not there, and id
  // 5 the reverse.
  constexpr int FIRST[] = {1, 2, 20, 34, 35, 37, 38}, LATE[] = {39, 40, 41}, LATE_AMERICAN[] = {5, 7, 27};
  const auto has = [dictId](const auto& ids) { return std::ranges::find(ids, dictId) != std::end(ids); };
  return has(FIRST) || (data.edition.party == 3 ? has(LATE_AMERICAN) : has(LATE));
}

int headquarters(const Data& data) {
  return std::min(data.getHQLevel().level, data.dict.headquarters.size());
}

data::Time serviceEnd(const Data& data, int dictId) {
  data::Time end = 0;
  for (const data::GeneralEnable& rental : data.generals_enabled)
    if (rental.general_id == dictId) end = rental.time_end;
  return end;
}

}

// Kept generals in service come first, then others in service, then kept ones not yet in service,
// then the rest. Ids in keptGenerals have to be among those that isForeign() rejects, or a general
// can be listed twice.
std::vector<Officer> listOfficers(const Data& data) {
  const int level = headquarters(data);
  const auto owned = [&](const data::General& row) {
    const data::Time end = serviceEnd(data, row.dict_general_id);
    return Officer{&data.dict.generals[row.dict_general_id], row.id, false, end > data.now() ? end : 0};
  };
  const auto candidate = [&](const data::dict::General& meta) {
    return Officer{&meta, 0, meta.hq_level > level};
  };
  const auto isOwned = [&](int dictId) {
    return data.generals.find(&data::General::dict_general_id, dictId) != nullptr;
  };

  std::vector<Officer> list;
  for (int id : data.edition.keptGenerals)
    for (const data::General& row : data.generals)
      if (row.dict_general_id == id) list.push_back(owned(row));
  for (const data::General& row : data.generals) {
    const Officer officer = owned(row);
    if (isForeign(data, row.dict_general_id) || !data.dict.generals.find(row.dict_general_id)) continue;
    // One who isn't visible in the dictionary is listed only while his rental runs, because
    // owned() sets an ended one to 0.
    if (officer.meta->isvisible || officer.serviceEnd) list.push_back(officer);
  }
  for (int id : data.edition.keptGenerals)
    if (const auto* meta = data.dict.generals.find(id); meta && !isOwned(id))
      list.push_back(candidate(*meta));

  std::vector<Officer> others;
  for (const data::dict::General& meta : data.dict.generals)
    if (meta.isvisible && !isForeign(data, meta.id) && !isOwned(meta.id)) others.push_back(candidate(meta));
  // Splits first, because the two parts are sorted by different keys. Headquarters levels 3, 0, 1,
  // 0 become 1, 3 and then the two without a level, cheaper first. Equal keys keep the order of
  // the dictionary.
  const auto free = std::stable_partition(others.begin(), others.end(),
                                          [](const Officer& officer) { return officer.meta->hq_level > 0; });
  std::stable_sort(others.begin(), free, [](const Officer& one, const Officer& other) {
    return one.meta->hq_level < other.meta->hq_level;
  });
  std::stable_sort(free, others.end(), [](const Officer& one, const Officer& other) {
    return one.meta->price < other.meta->price;
  });
  list.insert(list.end(), others.begin(), others.end());
  return list;
}

bool muster(Data& data) {
  const int level = headquarters(data);
  return data.transaction([&] {
    for (const data::dict::General& meta : data.dict.generals)
      if (meta.isvisible && meta.price == 0 && meta.hq_level <= level &&
          !data.generals.find(&data::General::dict_general_id, meta.id) &&
          !data.generals.add({.dict_general_id = meta.id}))
        return false;
    // Ids are collected first, so that no gadgets are released while the loop still runs over the
    // rows.
    std::vector<int> leaving;
    for (const data::General& row : data.generals) {
      // An end equal to now counts as over, as in listOfficers(). An end of 0 means that there is
      // no rental.
      const data::Time end = serviceEnd(data, row.dict_general_id);
      const bool isHired = data.dict.generals[row.dict_general_id].isvisible;  // for good, rented once or not
      if (!isHired && end > 0 && end <= data.now() && row.gadget != decltype(row.gadget){})
        leaving.push_back(row.id);
    }
    return std::ranges::all_of(leaving, [&](int id) { return data.releaseGadgets(id); });
  });
}

bool hire(Data& data, int dictGeneralId) {
  const data::dict::General* meta = data.dict.generals.find(dictGeneralId);
  if (!meta || meta->hq_level > headquarters(data) ||
      data.generals.find(&data::General::dict_general_id, dictGeneralId))
    return false;
  // Payment comes first, and if it fails, the general isn't added.
  return data.transaction([&] {
    return data.pay({meta->price, data::Currency::badges}) &&
           data.generals.add({.dict_general_id = dictGeneralId}) != 0;
  });
}

// --- gadgets

bool giveGadget(Data& data, int general, int slot, int gadget) {
  const data::General* row = data.generals.find(general);
  const data::Gadget* held = data.gadgets.find(gadget);
  if (!row || !held || slot < 0 || slot >= int(row->gadget.size()) || held->general_id != 0 ||
      held->count <= 0)
    return false;
  // An id that finds no gadget counts as an empty slot.
  if (data.gadgets.find(row->gadget[std::size_t(slot)])) return false;
  return data.transaction([&] {
    return data.generals.update(general, [&](data::General& r) { r.gadget[std::size_t(slot)] = gadget; }) &&
           data.gadgets.update(gadget, [&](data::Gadget& r) { r.general_id = general; });
  });
}

bool takeGadget(Data& data, int general, int slot) {
  const data::General* row = data.generals.find(general);
  if (!row || slot < 0 || slot >= int(row->gadget.size())) return false;
  // Read before the updates, since the last one sets the slot to 0. If the gadget's row is gone,
  // the slot is cleared all the same.
  const int gadget = row->gadget[std::size_t(slot)];
  return data.transaction([&] {
    if (data.gadgets.find(gadget) && !data.gadgets.update(gadget, [](data::Gadget& r) { r.general_id = 0; }))
      return false;
    return data.generals.update(general, [&](data::General& r) { r.gadget[std::size_t(slot)] = 0; });
  });
}

bool takeAllGadgets(Data& data) {
  return data.transaction([&] {
    // Works on copies and writes each table back in one call. An empty table is passed over and
    // counts as success.
    std::vector<data::General> generals(data.generals.begin(), data.generals.end());
    std::vector<data::Gadget> gadgets(data.gadgets.begin(), data.gadgets.end());
    for (data::General& row : generals) row.gadget = {};
    for (data::Gadget& row : gadgets) row.general_id = 0;
    return (generals.empty() || data.generals.updateAll(std::move(generals))) &&
           (gadgets.empty() || data.gadgets.updateAll(std::move(gadgets)));
  });
}

// --- skills

double Skill::percent() const {
  // The result is cut to one decimal place, not rounded: 3 points at a rate of 0.25 are 0.75 and
  // give 0.7.
  const double exact = (own + learned + worn) * core::GENERAL_UPGRADE_RATE[std::size_t(number - 1)];
  return std::floor(exact * 10 + 1e-6) / 10;  // 3 points of 0.3 are 0.9, whatever binary fractions say
}

// Leaves out skills without starting points, so a position in the result isn't a skill number:
// points of 0, 5 and 0 yield one entry with number 2 and own 5. Without a row, learned and worn
// are 0.
std::vector<Skill> skillsOf(const Data& data, const data::dict::General& meta, const data::General* row) {
  const Data::Rates worn = row ? data.ratesOfGadgets(*row) : Data::Rates{};
  std::vector<Skill> skills;
  for (std::size_t i = 0; i < meta.skill.size(); ++i)
    if (meta.skill[i])
      skills.push_back({int(i) + 1, meta.skill[i], row ? std::max(row->skill[i], 0) : 0, worn[i]});
  return skills;
}

std::string percentText(double value) {
  char text[32];
  // Adding 0.0 turns a negative zero into a positive one, and 14 digits hide binary noise: 2.0
  // gives +2%, and 0.1 + 0.2 gives +0.3%.
  std::snprintf(text, sizeof text, "%+.14g%%", value + 0.0);
  return text;
}

}
