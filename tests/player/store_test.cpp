#include <gtest/gtest.h>
#include <sqlite3.h>
#include <sys/mman.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>
#include <nlohmann/json.hpp>
#include <sstream>

#include "engine/testgame.h"
#include "player/army.h"
#include "player/generals.h"
#include "player/home_base.h"
#include "player/offers.h"
#include "player/player.h"
#include "player/records.h"
#include "store/setting_names.h"
#include "store/sqlite.h"
#include "store/table_code.h"
#include "tests/player/test_player.h"

namespace player {
namespace {

struct StoreTest : testing::Test {
  std::filesystem::path folder = std::filesystem::temp_directory_path() /
                                 ("data_" + std::to_string(getpid()) +
                                  std::string(testing::UnitTest::GetInstance()->current_test_info()->name()));
  std::filesystem::path file = folder / "general.db";
  StoreTest() {
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
  }
  ~StoreTest() override { std::filesystem::remove_all(folder); }
  void change(const std::string& sql) { Database(file, Database::readWrite).run(sql); }
};

TEST_F(StoreTest, GivesANewPlayerAllSettingsAndAGeneral) {
  TestPlayer player(file);
  EXPECT_EQ(player->getSetting("balance"), 150);
  EXPECT_EQ(player->getSetting("current_mission"), 1);
  EXPECT_EQ(player->getSetting("game_started"), player.time);
  EXPECT_EQ(player->getText("username"), "Commander");
  ASSERT_NE(player->generals.currentGeneral(), nullptr);
  EXPECT_EQ(player->generals.currentGeneral()->dict_general_id, 1);
  player.player.reset();
  Database written(file, Database::readOnly);
  const auto inserted = [](const auto& settings) {
    return std::ranges::count_if(settings, [](const auto& setting) { return setting.isInserted; });
  };
  EXPECT_EQ(written.number("SELECT COUNT(*) FROM settings"),
            inserted(store::NUMBER_SETTINGS) + inserted(store::TEXT_SETTINGS));
  Statement tables(written,
                   "SELECT group_concat(name, ' ') FROM (SELECT name FROM sqlite_master WHERE type = 'table' "
                   "AND name NOT LIKE 'sqlite%' ORDER BY name)");
  ASSERT_TRUE(tables.step());
  EXPECT_EQ(tables.text(0),
            "barrels big_quests buildings cached_images events gadgets generals generals_enabled goals "
            "level_caches pack_goals parcels prebuilded premium_quests promo "
            "quests_local "
            "researches rewards roads settings special_offers top_daily top_month top_total units");
}

TEST_F(StoreTest, ShowsAnOldOfferAgainAtAStart) {
  TestPlayer player(file);
  player.time += core::DAY;
  player->setSetting("special_offer_showed", 3);
  for (const auto& [later, shown] : {std::pair{120, 3}, {3000, 3}, {600, 0}}) {
    player.time += later;
    player.open();
    EXPECT_EQ(player->getSetting("special_offer_showed"), shown) << later;
  }
}

TEST_F(StoreTest, SavesEveryKindOfValue) {
  TestPlayer player(file);
  const int building =
      player->homeBase.buildings.add({.dict_building_id = 5, .position = {160.5f, 38, "19-5"}});
  player->homeBase.roads.add({.id = 12, .building_id = building, .start = {1, 2}, .cells = {{1, 2}, {2, 3}}});
  player->generals.generals.update(1, [](General& general) { general.skill[19] = 7, general.gadget[2] = 4; });
  player->offers.promo.add({.number = "[1]'; DROP TABLE units; --"});
  player->setSetting("username", "{}");  // a name that looks like JSON
  player->setSetting(player->settings.numberedKey("units_scroll_position", 77), -5);
  player.open();

  EXPECT_EQ(player->homeBase.buildings.find(building)->position.x, 160.5f);
  EXPECT_EQ(player->homeBase.buildings.find(building)->position.cell, "19-5");
  EXPECT_EQ(player->homeBase.roads.find(12)->cells.back(), (RoadCell{2, 3}));
  EXPECT_EQ(player->generals.generals.find(1)->skill[19], 7);
  EXPECT_EQ(player->offers.promo.newest().number, "[1]'; DROP TABLE units; --");
  EXPECT_EQ(player->getText("username"), "{}");
  EXPECT_EQ(player->getSetting(player->settings.numberedKey("units_scroll_position", 77)), -5);
}

TEST_F(StoreTest, KeepsTheOrderAndIdsOfRows) {
  TestPlayer player(file);
  EXPECT_EQ(player->army.units.addAll({{.dict_unit_id = 1}, {.dict_unit_id = 2}, {.dict_unit_id = 3}}), 3);
  EXPECT_TRUE(player->army.units.remove(3));
  EXPECT_FALSE(player->army.units.removeAll({1, 99}));  // with an unknown id, none is removed
  EXPECT_FALSE(player->army.units.update({.id = 99}));
  EXPECT_EQ(player->army.units.size(), 2);
  player.open();
  EXPECT_EQ(player->army.units.add({.dict_unit_id = 1}), 4);  // not 3, the id of the removed row
  player->army.units.add({.id = 3, .dict_unit_id = 2});
  EXPECT_EQ(player->army.units.add({.id = 3}), 0) << "an added row mustn't replace another one";
  std::vector<int> ids;
  for (const Unit& unit : player->army.units) ids.push_back(unit.id);
  EXPECT_EQ(ids, (std::vector{1, 2, 3, 4}));
  for (int id : ids) EXPECT_EQ(player->army.units.find(id)->id, id);
  EXPECT_EQ(player->army.units.find(5), nullptr);
}

TEST_F(StoreTest, UndoesAFailedTransaction) {
  TestPlayer player(file);
  player->army.units.addAll({{.dict_unit_id = 1}, {.dict_unit_id = 2}});
  const auto unchanged = [&] {
    EXPECT_EQ(player->getSetting("balance"), 150);
    EXPECT_EQ(player->army.units.size(), 2);
    EXPECT_EQ(player->army.units.find(1)->status, Unit::queued);
    EXPECT_EQ(player->army.units.find(2)->dict_unit_id, 2);
  };
  const bool isDone = player->transaction([&] {
    player->whenSaved([] { ADD_FAILURE() << "nothing has been saved"; });
    player->addSettingValue("balance", 50);
    player->army.units.update(1, [](Unit& unit) { unit.status = Unit::ready; });
    player->army.units.update(1, [](Unit& unit) { unit.building_id = 9; });
    player->army.units.remove(2);
    player->army.units.add({.dict_unit_id = 3});
    EXPECT_EQ(player->getSetting("balance"), 200);
    EXPECT_EQ(player->army.units.size(), 2);
    return false;
  });
  EXPECT_FALSE(isDone);
  unchanged();

  // The inner transaction writes something and fails. So the outer transaction fails, too, although its steps
  // return true.
  EXPECT_FALSE(player->transaction([&] {
    player->addSettingValue("balance", 50);
    player->transaction([&] { return player->army.units.remove(2), false; });
    return true;
  }));
  unchanged();
  player.open();
  unchanged();
}

TEST_F(StoreTest, ChangesNothingWhenTheDiskIsFull) {
  TestPlayer player(file);
  change(
      "CREATE TRIGGER refuse BEFORE INSERT ON units WHEN NEW.dict_unit_id = 3 BEGIN SELECT RAISE(ABORT, "
      "'full'); END");
  EXPECT_FALSE(player->transaction([&] {
    player->addSettingValue("balance", -100);
    return player->army.units.addAll({{.dict_unit_id = 1}, {.dict_unit_id = 3}}) != 0;
  }));
  EXPECT_EQ(player->getSetting("balance"), 150);
  EXPECT_TRUE(player->army.units.empty());
  EXPECT_NE(player->army.units.add({.dict_unit_id = 1}), 0);  // the table still works
}

TEST_F(StoreTest, IgnoresRowsThatWereEditedOutsideTheGame) {
  {
    TestPlayer player(file);
    player->army.units.addAll({{.dict_unit_id = 1}, {.dict_unit_id = 2}});
  }
  change(
      "UPDATE units SET dict_unit_id = 3 WHERE id = 1; UPDATE generals SET level = 'x';"
      "UPDATE settings SET int = 99999 WHERE var = 'steel'");
  {
    player::Player developer({.file = file,
                              .edition = core::edition(1),
                              .now = [] { return 0; },
                              .hashKey = "key",
                              .skipsHashCheck = true},
                             TestPlayer::dictionary());
    EXPECT_EQ(developer.army.units.size(), 2);
    EXPECT_EQ(developer.getSetting("steel"), 99'999);
  }
  TestPlayer player(file);
  EXPECT_EQ(player->army.units.size(), 1);
  EXPECT_EQ(player->getSetting("steel"), 0);
  EXPECT_EQ(player->generals.currentGeneral()->dict_general_id, 1);
  player->setSetting("steel", 5);  // a new value repairs the row
  player.open();
  EXPECT_EQ(player->getSetting("steel"), 5);
}

TEST_F(StoreTest, AddsNewColumnsAndSettingsToOldFiles) {
  {
    TestPlayer player(file);
    player->homeBase.buildings.add({.dict_building_id = 5, .level = 4});
    player->setSetting("steel", 77);
  }
  change("ALTER TABLE buildings DROP COLUMN resource_count; DELETE FROM settings WHERE var = 'horns'");
  TestPlayer player(file);
  EXPECT_EQ(player->homeBase.buildings.newest().level, 4);
  EXPECT_EQ(player->getSetting("steel"), 77);
  EXPECT_EQ(player->getSetting("horns"), 10);
  EXPECT_TRUE(player->homeBase.buildings.update(1, [](Building& building) { building.resource_count = 3; }));
}

struct OldRow {
  int id = 0, number = 0;
  COLUMNS("samples", number)
};
struct NewRow {
  int id = 0, number = 0, condition = 100;
  bool isNew = true;
  std::vector<int> missions;
  COLUMNS("samples", number, condition, isNew, missions)
};

TEST_F(StoreTest, GivesOldRowsTheDefaultsOfNewColumns) {
  const auto open = [&] { return store::Store(file, "key", false, nullptr, {}); };
  {
    store::Store store = open();
    EXPECT_TRUE(Table<OldRow>(store).addAll({{.number = 7}, {.number = 8}}));
  }
  for (int start = 0; start < 2; ++start) {
    store::Store store = open();
    Table<NewRow> rows(store);
    ASSERT_EQ(rows.size(), 2);
    EXPECT_EQ(rows.newest().condition, 100);
    EXPECT_TRUE(rows.update(1, [](NewRow& row) { row.condition = 0; }));
    NewRow loaded;
    EXPECT_EQ(store::fromJson(store::toJson(rows.newest()), loaded), "")
        << "a backup must be able to hold it";
  }
}

TEST_F(StoreTest, OpensSavedGamesOfTheFirstVersion) {
  std::ifstream saved("tests/player/saved_game.sql");
  ASSERT_TRUE(saved);
  change(std::string(std::istreambuf_iterator<char>(saved), {}));
  TestPlayer player(file);
  EXPECT_EQ(player->getSetting("balance"), 4321);
  EXPECT_EQ(player->getSetting("current_mission"), 23);
  EXPECT_EQ(player->getText("username"), "Old Hand");
  player.player.reset();

  // Each row is still there with each value.
  Database then({}, Database::readWrite), now(file, Database::readOnly);
  saved.clear();
  saved.seekg(0);
  then.run(std::string(std::istreambuf_iterator<char>(saved), {}));
  Statement tables(then, "SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite%'");
  int rows = 0;
  while (tables.step()) {
    const std::string query = "SELECT * FROM " + std::string(tables.text(0)) + " ORDER BY id";
    Statement before(then, query), after(now, query);
    for (; before.step(); ++rows) {
      ASSERT_TRUE(after.step()) << query;
      for (int i = 0; i < before.columns(); ++i) EXPECT_EQ(before.text(i), after.text(i)) << query;
    }
  }
  EXPECT_GT(rows, 230);
}

TEST_F(StoreTest, MovesAFileAwayThatIsNoDatabase) {
  {
    std::ofstream(file) << std::string(5000, 'x');
  }
  TestPlayer player(file);
  EXPECT_EQ(player->getSetting("balance"), 150);
  EXPECT_TRUE(player->wasDamaged());
  EXPECT_EQ(std::filesystem::file_size(file.string() + ".damaged"), 5000u);
}

TEST_F(StoreTest, GoesOnWithTheCopyOfADamagedFile) {
  std::string before;
  {
    TestPlayer player(file);
    player->setSetting("username", "Old Hand");
    player->army.units.addAll({{.dict_unit_id = 1}, {.dict_unit_id = 2}});
    player->homeBase.buildings.add({.dict_building_id = 5, .level = 4});
    before = player->makeBackup().dump();
    player->sync();
  }
  std::stringstream sound;
  sound << std::ifstream(file, std::ios::binary).rdbuf();
  const auto start = [&](const std::string& bytes, const std::string& damage) {
    std::ofstream(file, std::ios::binary) << bytes;
    TestPlayer player(file);
    EXPECT_TRUE(player->makeBackup().dump() == before) << damage;
    EXPECT_TRUE(player->wasDamaged()) << damage;
    player->sync();
  };
  for (std::size_t page = 0; page < sound.str().size(); page += 4096) {
    std::string spoiled = sound.str();
    spoiled[page] = '?';
    start(spoiled, "page " + std::to_string(page / 4096 + 1));
  }
  start("", "an empty file");
}

TEST_F(StoreTest, NeedsNoSharedMemory) {  // some network disks have none
  sqlite3_vfs* const system = sqlite3_vfs_find(nullptr);
  const auto fail = +[](void*, std::size_t, int, int, int, off_t) { return MAP_FAILED; };
  system->xSetSystemCall(system, "mmap", reinterpret_cast<sqlite3_syscall_ptr>(fail));
  EXPECT_NO_THROW(TestPlayer{file});
  system->xSetSystemCall(system, "mmap", nullptr);  // as before
}

// A file that can't be opened may still contain the saved game.
TEST_F(StoreTest, LeavesAFileThatIsOutOfReach) {
  TestPlayer{file};
  sqlite3_vfs* const system = sqlite3_vfs_find(nullptr);
  const auto fail = +[](const char*, int, int) { return errno = EACCES, -1; };
  system->xSetSystemCall(system, "open", reinterpret_cast<sqlite3_syscall_ptr>(fail));
  EXPECT_THROW(TestPlayer{file}, DatabaseError);
  system->xSetSystemCall(system, "open", nullptr);  // as before
  EXPECT_TRUE(std::filesystem::exists(file));
}

TEST(Notices, ReportSavedChanges) {
  engine::TestGame game;
  TestPlayer player(game.app.bus);
  engine::Owner owner(game.app);
  std::vector<std::string> heard;
  owner.listen<SettingChanged>([&](const SettingChanged& change) {
    heard.push_back(std::string(change.name) + " " + std::to_string(change.old) + ">" +
                    std::to_string(change.value));
    if (change.name == "steel") player->setSetting("horns", change.value);  // a listener may write
  });
  owner.listen<Changed<Unit>>([&](const Changed<Unit>& change) {
    heard.push_back("units " + std::to_string(change.type) + " " + std::to_string(change.rows.size()) + " " +
                    std::to_string(change.old.size()));
  });
  player->transaction([&] {
    player->addSettingValue("balance", -5);
    player->army.units.addAll(std::vector<Unit>(3));
    player->army.units.update(1, [](Unit& unit) { unit.status = Unit::ready; });
    player->army.units.remove(3);
    EXPECT_TRUE(heard.empty());  // nothing is saved yet
    return true;
  });
  EXPECT_EQ(heard, (std::vector<std::string>{"balance 150>145", "units 0 2 0"}));
  heard.clear();
  player->army.units.update(2, [](Unit& unit) { unit.status = Unit::ready; });
  player->army.units.remove(2);
  player->setSetting("steel", 7);
  player->transaction([&] { return player->army.units.remove(1), false; });
  EXPECT_EQ(heard, (std::vector<std::string>{"units 1 1 1", "units 2 0 1", "steel 120>7", "horns 10>7"}));
}

TEST(Notices, LetAListenerFailWithoutLoss) {
  engine::TestGame game;
  TestPlayer player(game.app.bus);
  engine::Owner owner(game.app);
  owner.listen<SettingChanged>([&](const SettingChanged&) {
    EXPECT_FALSE(player->transaction([&] { return player->army.units.add({.dict_unit_id = 2}), false; }));
  });
  EXPECT_TRUE(player->transaction([&] {
    return player->addSettingValue("balance", -5) && player->army.units.add({.dict_unit_id = 1}) != 0;
  }));
  EXPECT_EQ(player->army.units.size(), 1);
}

TEST_F(StoreTest, RestoresABackupCompletelyOrNotAtAll) {
  TestPlayer old;
  old->setSetting("steel", 77);
  old->setSetting("premium_owed", 30);  // isn't restored, because the server may already know these days
  old->homeBase.buildings.add({.dict_building_id = 5, .level = 4, .position = {1, 2, "3-4"}});
  old->generals.generals.update(1, [](General& general) { general.wins = 2; });
  old->records.pack_goals.add({.mission_id = 3, .goal = 1});
  old->army.addUnits(2, 3);
  ASSERT_TRUE(old->army.sendToBattle({{2, 1}}, {5, Currency::steel}));  // the backup is made during a battle
  old->army.researches.add({.dict_research_id = 1, .status = Research::running, .time_end = 9});
  old->homeBase.addToStock(5, 1, 2);
  ASSERT_TRUE(old->generals.addReward(4));
  ASSERT_TRUE(old->generals.rentGeneral(14, 24));
  const auto bought = [](const char* receipt) {
    return nlohmann::json{{"receipt", receipt}, {"key", "medals50"}, {"goods", ""}};
  };
  old->settings.setJson("orders", {{"credited", {"b", bought("c")}}, {"gold1", nlohmann::json::object()}});
  old->setSetting("last_tournament_id", 8);
  const nlohmann::json backup = nlohmann::json::parse(old->makeBackup().dump());

  TestPlayer player;
  player->setSetting("userdata", "mine");
  player->setSetting("premium_owed", 7);
  player->setSetting("prize_turns", 2);
  player->setSetting("research_news", "1 ");
  player->setSetting("orders", R"({"credited": ["a"], "gold2": {}})");
  player->army.addUnits(1, 7);
  player->setSetting("last_tournament_id", 9);
  player->homeBase.buildings.addAll({{.dict_building_id = 1}, {.dict_building_id = 2}});
  for (const char* change : {R"({"buildings": [{"level": "four"}]})", R"({"units": [{"id": 2147483647}]})",
                             R"({"settings": [{"var": "base_location_size", "int": 900000000000}]})", "5"}) {
    auto broken = backup;
    broken.merge_patch(nlohmann::json::parse(change));
    EXPECT_FALSE(player->restoreBackup(broken, {})) << change;
  }
  EXPECT_EQ(player->homeBase.buildings.size(), 2);
  EXPECT_EQ(player->getSetting("steel"), 120);

  auto strange = backup;
  strange["buildings"].push_back({{"id", 9}, {"dict_building_id", 999}});
  strange["settings"].push_back({{"var", "unheard_of"}, {"int", 5}});
  strange["settings"].push_back({{"var", "horns"}, {"int", std::numeric_limits<std::int64_t>::max()}});
  EXPECT_TRUE(player->restoreBackup(strange, {{"c", "medals50"}, {"d", "medals50"}}));
  EXPECT_EQ(player->homeBase.buildings.size(), 1);
  EXPECT_EQ(player->homeBase.buildings.newest().position.cell, "3-4");
  EXPECT_EQ(player->generals.currentGeneral()->wins, 2);
  EXPECT_TRUE(player->records.reachedObjectives(3, true).contains(core::Objective::victory));
  EXPECT_EQ(player->getSetting("steel"), 77);
  EXPECT_EQ(player->getSetting("horns"), old->getSetting("horns"));
  EXPECT_EQ(player->getText("userdata"), "mine");
  EXPECT_EQ(player->getSetting("premium_owed"), 7);
  EXPECT_EQ(player->getSetting("prize_turns"), 0);
  EXPECT_EQ(player->getText("research_news"), "");

  // The backup's units, researches, awards and rentals replace those of this device.
  EXPECT_EQ(player->army.getAllUnits(Unit::ready).size(), 3);
  EXPECT_EQ(player->army.units.size(), 3);
  EXPECT_EQ(player->army.researches.newest().status, Research::running);
  EXPECT_EQ(player->homeBase.stockOf(5).count, 1);
  EXPECT_EQ(player->generals.rewards.size(), 1);
  EXPECT_EQ(player->generals.generals_enabled.size(), 1);
  EXPECT_EQ(player->settings.getJson("orders"), (nlohmann::json{{"credited", {"b", bought("c")}},
                                                                {"owed", {bought("d")}},
                                                                {"gold2", nlohmann::json::object()}}));
  EXPECT_EQ(player->getSetting("last_tournament_id"), 8);

  auto leaderless = backup;  // there is always a current general
  leaderless["generals"] = nlohmann::json::array();
  EXPECT_TRUE(player->restoreBackup(leaderless, {}));
  ASSERT_NE(player->generals.currentGeneral(), nullptr);
  EXPECT_EQ(player->generals.currentGeneral()->dict_general_id, 1);

  player->army.addUnits(1, 30'000);
  player->setSetting("base_location_size", 1000);
  EXPECT_TRUE(player->restoreBackup(player->makeBackup(), {}));
}

}
}
