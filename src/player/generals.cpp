#include "player/generals.h"

#include <algorithm>

#include "core/constants.h"
#include "core/edition.h"
#include "core/skills.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace player {

Generals::Generals(Player& player, store::Store& store)
    : PlayerModule(player), generals(store), generals_enabled(store), gadgets(store), rewards(store) {}

namespace {

std::vector<int> skillsOf(const dict::General& general) {  // numbers of the skills, from 1
  std::vector<int> skills;
  for (std::size_t i = 0; i < general.skill.size(); ++i)
    if (general.skill[i]) skills.push_back(int(i) + 1);
  return skills;
}

int pointsLeft(const General& general, int skill) {
  return std::max(Generals::MOST_POINTS - general.skill[std::size_t(skill - 1)], 0);
}

}

Generals::SkillPoints Generals::gadgetPoints(const General& general) const {
  SkillPoints points{};
  for (int slot : general.gadget) {
    const Gadget* held = slot > 0 ? gadgets.find(slot) : nullptr;
    if (!held) continue;
    const dict::Gadget& gadget = dict.gadgets[held->dict_gadget_id];
    if (gadget.unit_influence) continue;
    for (const dict::Influence& influence : gadget.influence)
      if (influence.skill >= 1 && influence.skill <= int(points.size()))
        points[std::size_t(influence.skill - 1)] += influence.points;
  }
  return points;
}

Generals::SkillPoints Generals::currentSkillPoints() const {
  const General* general = currentGeneral();
  if (!general) return {};
  SkillPoints points = gadgetPoints(*general);
  if (const dict::General* dictRow = dict.generals.find(general->dict_general_id))
    for (std::size_t i = 0; i < points.size(); ++i) points[i] += general->skill[i] + dictRow->skill[i];
  return points;
}

bool Generals::addGadgets(int dictGadgetId, int uses, int generalId) {
  if (!dict.gadgets.find(dictGadgetId)) return false;
  Gadget row{.dict_gadget_id = dictGadgetId, .general_id = generalId};
  if (const Gadget* held = gadgets.find(&Gadget::dict_gadget_id, dictGadgetId)) row = *held;
  row.count += uses;
  return gadgets.addOrUpdate(row) != 0;
}

bool Generals::rentGeneral(int dictGeneralId, double hours) {
  if (!dict.generals.find(dictGeneralId)) return false;
  return transaction([&] {
    GeneralRental rental{.general_id = dictGeneralId};
    for (const GeneralRental& row : generals_enabled)
      if (row.general_id == dictGeneralId) rental = row;
    const Time time = now(), left = std::max<Time>(rental.time_end - time, 0);
    rental.status = 1;
    rental.time_start = time;
    rental.time_end = time + left + Time(core::HOUR * hours);
    if (!generals_enabled.addOrUpdate(rental)) return false;
    return generals.find(&General::dict_general_id, dictGeneralId) ||
           generals.add({.dict_general_id = dictGeneralId}) != 0;
  });
}

bool Generals::addReward(int rewardId) {
  if (!dict.rewards.find(rewardId)) return false;
  if (rewardId != REPEATED_REWARD && rewards.find(&Reward::reward_id, rewardId)) return true;
  return rewards.add({.reward_id = rewardId}) != 0;
}

Generals::Rank Generals::getMilitaryRank(int stars) const {
  int top = 1;
  for (const dict::MilitaryRank& row : dict.generals_military_rank) top = std::max(top, row.sort);
  const int earned = std::max(stars, 0) / 5 + 1, rank = std::min(earned, top);
  Rank result{&dict.generals_military_rank[1], {}, std::clamp(stars - (earned - 1) * 5, 0, 5)};
  for (const dict::MilitaryRank& row : dict.generals_military_rank)
    if (row.sort == rank) result.row = &row;
  result.pic = result.row->pic.empty() ? "starshina" : result.row->pic;
  return result;
}

std::vector<Generals::SkillValue> Generals::skillBonuses(int dictGeneralId,
                                                         const std::vector<int>& points) const {
  std::vector<SkillValue> values;
  for (int skill : skillsOf(dict.generals[dictGeneralId]))
    if (const std::size_t i = std::size_t(skill - 1); i < points.size())
      values.push_back({skill, points[i] * core::SKILLS[i].rate});
  return values;
}

bool Generals::releaseGadgets(int generalId) {
  return transaction([&] {
    const General* general = generals.find(generalId);
    if (!general) return false;
    for (int slot : general->gadget)
      if (slot > 0 && gadgets.find(slot) && !gadgets.update(slot, [](Gadget& held) { held.general_id = 0; }))
        return false;
    return generals.update(generalId, [](General& changed) { changed.gadget = {}; });
  });
}

int Generals::updateCurrentGeneral() {
  const auto isDue = [](const General& general) { return general.wins >= core::WINS_PER_GENERAL_UPGRADE; };
  const General* current = currentGeneral();
  int earned = current && isDue(*current) ? current->id : 0;
  if (!current || isRentalOver(*current)) appointDefaultGeneral();
  for (const General& general : generals)
    if (!earned && isDue(general) && isRentalOver(general)) earned = general.id;
  return earned;
}

bool Generals::isRentalOver(const General& general) const {
  const auto& kept = edition.permanentGenerals;
  if (dict.generals[general.dict_general_id].isvisible ||
      std::find(kept.begin(), kept.end(), general.dict_general_id) != kept.end())
    return false;
  Time end = -1;
  for (const GeneralRental& rental : generals_enabled)
    if (rental.general_id == general.dict_general_id) end = rental.time_end;
  return end < now();
}

void Generals::appointDefaultGeneral() {
  if (const General* current = currentGeneral()) {
    std::ignore = releaseGadgets(current->id);
    isCommanderNew = true;
  }
  const General* next = generals.find(&General::dict_general_id, edition.defaultGeneral);
  setSetting("current_general", next ? next->id : generals.add({.dict_general_id = edition.defaultGeneral}));
}

int Generals::promotionPoints(int generalId) const {
  const General* general = generals.find(generalId);
  if (!general) return 0;
  int free = 0;
  for (int skill : skillsOf(dict.generals[general->dict_general_id])) free += pointsLeft(*general, skill);
  return std::min(player.isPremium() ? 3 : 1, free);
}

int Generals::drawPromotionGadget(int generalId) {
  // Premium players always get a gadget, even if they buy premium after the draw.
  const std::int64_t drawn = getSetting("generated_gadget");
  if (drawn == 0 || (drawn < 0 && player.isPremium())) {
    const General* general = generals.find(generalId);
    int gadget = -1;
    if (player.isPremium() || player.random.whole(1, 100) >= 50 || (general && general->level >= 20)) {
      std::vector<int> ids;
      for (const dict::Gadget& row : dict.gadgets)
        if (row.type == dict::Gadget::golden || row.type == dict::Gadget::silver) ids.push_back(row.id);
      if (!ids.empty()) gadget = player.random.pick(ids);
    }
    setSetting("generated_gadget", gadget);
  }
  return std::max(int(getSetting("generated_gadget")), 0);
}

bool Generals::promote(int generalId, const std::vector<int>& assigned, int points) {
  const General* row = generals.find(generalId);
  if (!row || row->wins < core::WINS_PER_GENERAL_UPGRADE) return false;  // no promotion is due
  General general = *row;
  const std::vector<int> skills = skillsOf(dict.generals[general.dict_general_id]);
  const auto raise = [&](int skill) {
    if (points <= 0 || pointsLeft(general, skill) <= 0) return false;
    ++general.skill[std::size_t(skill - 1)];
    --points;
    return true;
  };
  for (int skill : assigned)
    if (std::find(skills.begin(), skills.end(), skill) != skills.end()) raise(skill);
  for (bool isGiven = true; isGiven;) {
    isGiven = false;
    for (int skill : skills) isGiven |= raise(skill);
  }
  general.wins -= core::WINS_PER_GENERAL_UPGRADE;
  ++general.level;
  const int gadget = int(getSetting("generated_gadget"));
  return transaction([&] {
    return generals.update(general) && (gadget <= 0 || addGadgets(gadget, dict.gadgets[gadget].count)) &&
           setSetting("generated_gadget", 0);
  });
}

bool Generals::useGadgets() {
  return transaction([&] {
    const General* current = currentGeneral();
    if (!current) return true;
    General general = *current;
    for (int& slot : general.gadget) {
      const Gadget* held = slot > 0 ? gadgets.find(slot) : nullptr;
      if (!held) continue;
      if (held->count > 1) {
        if (!gadgets.update(slot, [](Gadget& worn) { --worn.count; })) return false;
      } else {
        gadgets.remove(slot);
        slot = 0;
      }
    }
    return generals.update(general);
  });
}

bool Generals::countVictory() {
  const General* general = currentGeneral();
  return !general || generals.update(general->id, [](General& row) { ++row.wins; });
}

}
