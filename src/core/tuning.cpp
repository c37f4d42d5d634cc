#include "core/tuning.h"

#include <algorithm>

#include "core/edition.h"

namespace core {

namespace {

using Item = PrizeItem;

Item resource(Item::Kind kind, int num) { return {kind, num}; }
Item drawn(Item::Kind kind, int num, int type) { return {.kind = kind, .num = num, .type = type}; }
Item rareTanks(int num, std::vector<int> levels) {
  return {.kind = Item::rare_tank, .num = num, .rare = std::move(levels)};
}
Item anyResource(int num) {
  return {.kind = Item::random, .num = num, .among = {Item::coin, Item::steel, Item::soldier}};
}

// The better the place, the better all of it: `first`
// medals for the winner, then less for each place after him.
std::vector<Prizes> byPlace(int places, int first) {
  std::vector<Prizes> table;
  for (int place = 1; place <= places; ++place) {
    const int level = std::min(1 + place / 2, 6);
    table.push_back({resource(Item::badge, std::max(first / place, 1)),
                     rareTanks(std::max(6 - place, 1), {level}),
                     anyResource(std::max(200 / place, 20)),
                     {.kind = Item::remote}});
  }
  return table;
}

}

int Tuning::baseExtendPrice(int size) const {
  const int listed = int(base_extend_price.size());
  if (size < 1) return 0;
  return size <= listed ? base_extend_price[std::size_t(size - 1)]
                        : base_extend_price.back() + base_extend_increase * (size - listed);
}

Tuning::Tuning()
    : daily_bonus{105, 22,  104, 4,   23,  76,  36,  106, 37,  93,  96,  107, 106, 109, 119, 93,  96,  121,
                  122, 123, 124, 125, 85,  59,  106, 37,  93,  96,  107, 106, 109, 50,  93,  96,  126, 23,
                  127, 128, 119, 121, 122, 123, 124, 125, 126, 127, 128, 129, 130, 131, 132, 133, 134, 125,
                  134, 121, 134, 130, 132, 133, 134, 135, 128, 109, 121, 125, 126, 130, 16,  23},
      rare_tanks{{{123, 122, 107, 109, 37, 96, 124, 93, 16, 69},
                  {23, 36, 37, 94, 126, 97, 125, 121},
                  {4, 1, 68, 76, 106, 92, 50, 53, 33, 119, 32, 134, 131},
                  {2, 21, 22, 28, 33, 52, 94, 66, 108, 62},
                  {98, 55, 35, 30, 59, 45, 53, 21, 62, 75, 105, 104},
                  {71, 110, 20, 3, 81, 5, 48, 58, 51, 47, 77, 35, 113, 52, 115}}} {
  net_prizes = {.recruits = {30, 2},
                .steel = {25, 3},
                .coins = {25, 4},
                .medals = {5, 1},
                .units = {15, 2},
                .ids = {{0, 4, {31, 51, 164, 12, 52, 115, 10, 39}},
                        {5, 9, {5, 20, 113, 3, 110, 33, 72, 48}},
                        {10, 19, {6, 21, 119, 55, 35, 76, 50, 53}},
                        {20, 0, {1, 23, 94, 36, 106, 125, 126, 121}}}};

  clan_prizes.clans = byPlace(5, 20);
  clan_prizes.royal = byPlace(10, 30);
  clan_prizes.superbowl = byPlace(3, 50);
  clan_prizes.best = byPlace(10, 100);
  clan_prizes.champ = {
      {resource(Item::badge, 100), drawn(Item::general, 5, 3), rareTanks(5, {1}), {.kind = Item::remote}}};
  clan_prizes.stage = {{resource(Item::badge, 2), drawn(Item::gadget, 1, 2), rareTanks(2, {3, 4})}};
  clan_prizes.netplay = {{anyResource(50), rareTanks(1, {5, 6}), drawn(Item::gadget, 1, 3)}};
  top_prizes = {Prizes{rareTanks(10, {1})}, Prizes{rareTanks(7, {2})}, Prizes{rareTanks(5, {3})},
                Prizes{resource(Item::badge, 3)}};

  gifts = {Gift{Item::gadget, 3, {1, 7, 13, 17, 21, 25, 27}}, Gift{Item::unit, 5, {4, 22, 76, 106, 119, 125}},
           Gift{Item::general, 3, {28, 29, 31, 32}}};
  gift_reward = {3, 1};

  ready_army = {{{5, 10}, {31, 15}, {4, 5}, {33, 5}},
                {{21, 10}, {51, 15}, {22, 5}, {72, 5}},
                {{113, 10}, {165, 15}, {119, 5}, {154, 5}}};
}

ReadyArmy baseArmy(int hqLevel) {
  const int level = std::clamp(hqLevel, 1, 20);
  return {25 * level, {25, level < 10 ? 5 : 6, 31, 55, 57, 5, 2}};
}

namespace {

// The campaign arms itself as the enemy does. A stage holds until the next one begins.
struct Stage {
  int from;
  std::vector<int> units;
};

ReadyArmy armyOf(const std::vector<Stage>& stages, int mission) {
  ReadyArmy army{std::min(20 + 10 * mission, 300), {}};
  for (const Stage& stage : stages)
    if (stage.from <= mission) army.units = stage.units;
  return army;
}

}

ReadyArmy missionArmy(int party, int mission) {
  static const std::vector<Stage> SOVIET = {{1, {31, 9, 9}},
                                            {3, {5, 31, 9}},
                                            {4, {5, 31, 31, 9}},
                                            {6, {5, 31, 8, 10, 30}},
                                            {10, {2, 31, 8, 24, 10, 30}},
                                            {15, {125, 5, 8, 31, 25, 33}},
                                            {22, {125, 5, 8, 24, 14, 33, 57}},
                                            {30, {53, 53, 5, 8, 24, 14, 33}},
                                            {38, {4, 4, 8, 24, 14, 33, 57}},
                                            {40, {1, 16, 8, 87, 14, 97, 58}},
                                            {44, {1, 16, 8, 87, 77, 97, 58}}};
  static const std::vector<Stage> GERMAN = {{1, {51, 51, 38}},
                                            {2, {51, 51, 39}},
                                            {3, {52, 51, 38}},
                                            {5, {20, 51, 42, 39, 61}},
                                            {9, {20, 42, 51, 48, 39, 61}},
                                            {12, {22, 42, 51, 48, 39, 61}},
                                            {14, {22, 20, 42, 48, 49, 61, 44}},
                                            {15, {21, 22, 42, 48, 49, 72, 44}},
                                            {16, {21, 22, 42, 59, 49, 72, 44}}};
  static const std::vector<Stage> AMERICAN = {{1, {164, 164, 164}},
                                              {2, {164, 164, 165}},
                                              {3, {115, 164, 165}},
                                              {4, {115, 164, 165, 168}},
                                              {5, {113, 115, 165, 165, 168, 148}},
                                              {8, {113, 108, 165, 168, 148, 170}},
                                              {11, {113, 108, 165, 169, 151, 155, 158}},
                                              {12, {119, 119, 165, 169, 151, 155, 158}},
                                              {13, {119, 94, 165, 169, 151, 155, 158}}};
  return armyOf(party == SOVIETS ? SOVIET : party == GERMANS ? GERMAN : AMERICAN, mission);
}

ReadyArmy packMissionArmy(int mission) {
  static const std::vector<Stage> MOSCOW = {
      {1, {5, 31, 10}}, {4, {5, 8, 31, 24, 10, 30}}, {8, {2, 8, 31, 24, 14, 33, 57}}};
  return armyOf(MOSCOW, mission);
}

}
