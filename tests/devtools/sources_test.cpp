/*
 * Saves cells into a private copy of the dictionary tables and checks both results of a save: the
 * text table and the database built from it. A save returns an empty string on success and a
 * message on failure. After a failed save the table must have the same bytes as before, whether
 * the value, the row or the database was the cause.
 */
#include <gtest/gtest.h>

#include <fstream>

#include "devtools/sources.h"
#include "store/dictionary.h"

namespace {

// A copy of the tables that tests can change.
struct Copy {
  // The process number keeps test processes that run at the same time out of each other's folders.
  std::filesystem::path root =
      std::filesystem::temp_directory_path() / ("sources-" + std::to_string(getpid()));
  devtools::Sources sources{root};
  Copy() {
    std::filesystem::create_directories(root / "content");
    std::filesystem::copy("content/dictionary", root / "content/dictionary",
                          std::filesystem::copy_options::recursive);
    std::filesystem::create_directories(root / "data");
    // Only a link, so the assets aren't copied; remove_all() deletes the link and not the files
    // behind it.
    std::filesystem::create_directory_symlink(std::filesystem::absolute("assets"), root / "assets");
  }
  ~Copy() { std::filesystem::remove_all(root); }
  std::string text(const char* table) const {
    std::ifstream file(root / "content/dictionary" / table);
    return {std::istreambuf_iterator<char>(file), {}};
  }
  // Opens the database anew at each call, so a test sees what the last save wrote.
  store::Dictionary dictionary() const { return {root / "data/main.db", core::edition(1), "en"}; }
};

}

TEST(Sources, WriteCellsIntoTheNextDictionary) {
  const Copy copy;
  ASSERT_TRUE(copy.sources.exist());
  EXPECT_EQ(copy.sources.save("units", "id", "5", {{"tower_offset_y", ""}}), "");  // adds the column
  // Read after the column was added, since otherwise the new column alone would make the later
  // comparison of bytes fail.
  const std::string before = copy.text("units.tsv");
  EXPECT_EQ(copy.sources.save("units", "id", "5", {{"tower_offset_y", "-7"}}), "");
  EXPECT_EQ(copy.dictionary().units[5].tower_offset_y, -7);
  const auto shape = copy.dictionary().units[5].body_dimension_points;
  EXPECT_FALSE(shape.empty()) << "the measured outline of the unit must stay";

  // With the old value, the file has the same bytes as before.
  EXPECT_EQ(copy.sources.save("units", "id", "5", {{"tower_offset_y", ""}}), "");
  EXPECT_EQ(copy.text("units.tsv"), before);

  const std::string good = copy.text("units.tsv");
  EXPECT_NE(copy.sources.save("units", "id", "5", {{"speed", "fast"}}), "");
  EXPECT_NE(copy.sources.save("units", "id", "99999", {{"speed", "3"}}), "");
  EXPECT_NE(copy.sources.save("units", "id", "5", {{"sound", "unknown"}}), "");
  EXPECT_EQ(copy.text("units.tsv"), good);
  EXPECT_NE(copy.sources.save("buildings_ingame", "id", "1", {{"width", "0"}}), "")
      << "a building must not have a width of 0";

  std::filesystem::remove(copy.root / "data/main.db");
  std::filesystem::create_directory(copy.root / "data/main.db");  // so no file can be written there
  EXPECT_NE(copy.sources.save("units", "id", "5", {{"tower_offset_y", "-7"}}), "");
  EXPECT_EQ(copy.text("units.tsv"), good);
}
