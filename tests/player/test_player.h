// A player with a small dictionary. Time stands still until the test changes it.
#pragma once
#include <filesystem>

#include "player/player.h"
#include "store/dictionary.h"

namespace player {

using namespace store;

// Builds a Player on a few hand-written dictionary rows, so that tests can name exact ids, prices
// and counts. The constructors differ only in what they set (a file, a bus or a function that
// changes the rows) and then share open(). That method makes fresh rows, lets the function change
// them and hands them to a new Player. A test may call open() again to replace the player while
// the file, bus, clock and row changes stay the same.
constexpr Time DAY = 86'400;

struct TestPlayer {
  Time time = 1'700'000'000;
  std::filesystem::path file;
  std::unique_ptr<Player> player;

  explicit TestPlayer(std::filesystem::path file = {}) : file(std::move(file)) { open(); }
  explicit TestPlayer(engine::Bus& bus) : bus(&bus) { open(); }
  explicit TestPlayer(std::function<void(Dictionary&)> addRows) : addRows(std::move(addRows)) { open(); }
  void open() {
    // The old player is destroyed before the new one is built, so two players never hold the same
    // file at once.
    player.reset();
    Dictionary dict = dictionary();
    if (addRows) addRows(dict);
    // The clock captures this, so the object must stay where it is while its player lives.
    Options options{.file = file,
                    .edition = core::edition(1),
                    .now = [this] { return time; },
                    .hashKey = "key",
                    .bus = bus};
    player = std::make_unique<Player>(options, std::move(dict));
  }
  Player* operator->() { return player.get(); }

  template <class Row>
  static List<Row> list(std::vector<Row> rows) {
    // Ids follow the position, from 1, and replace an id set in the row: the unit of type 12 below
    // becomes unit 2.
    for (std::size_t i = 0; i < rows.size(); ++i) rows[i].id = int(i) + 1;
    return {std::move(rows)};
  }

  static Dictionary dictionary() {
    Dictionary dict;
    dict.units = list<dict::Unit>({{.type = 21}, {.type = 12}, {.type = 31}});
    dict.buildings.list.resize(38);
    for (int i = 0; i < 38; ++i) dict.buildings.list[std::size_t(i)] = {.id = i + 1, .price = 10 * (i + 1)};
    dict.headquarters = list<dict::Headquarters>({{.building_max_upgrade = 3,
                                                   .building_copy_number = 2,
                                                   .buiding_at_the_same_time = 1,
                                                   .base_expansion = 1},
                                                  {.building_max_upgrade = 5,
                                                   .building_copy_number = 3,
                                                   .buiding_at_the_same_time = 2,
                                                   .base_expansion = 2}});
    dict.pump_price = list<dict::PumpPrice>({{.limit_up = 300}, {.limit_up = 400}});
    dict.storage = list<dict::Storage>({{.capacity = 10}, {.capacity = 20}});
    dict.research = list<dict::Research>({{}, {}});
    dict.generals.list.resize(41);
    for (int i = 0; i < 41; ++i) {
      dict::General& general = dict.generals.list[std::size_t(i)];
      general = {.id = i + 1, .isvisible = i != 13};  // general 14 can only be rented
      // Skills are numbered from 1 but stored from 0: this gives 3 points in skill 1, and the next
      // line one each in skills 7 and 11.
      general.skill[0] = 3;
      general.skill[6] = general.skill[10] = 1;
    }
    dict.generals_military_rank =
        list<dict::MilitaryRank>({{.sort = 1, .pic = "one"}, {.sort = 2}, {.sort = 3}});
    dict.gadgets =
        list<dict::Gadget>({{.type = 1, .count = 5, .influence = {{3, 10}}},
                            {.type = 3, .count = 5, .influence = {{1, 4}, {30, 9}}, .unit_influence = 2}});
    dict.rewards.list.resize(4);
    for (int i = 0; i < 4; ++i) dict.rewards.list[std::size_t(i)].id = i + 1;
    return dict;
  }

 private:
  std::function<void(Dictionary&)> addRows;
  engine::Bus* bus = nullptr;
};

}
