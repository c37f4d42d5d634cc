/*
 * Builds the dictionary and the texts from a temporary copy of their sources and compares the
 * problems that are reported. The fixture makes a fresh copy for each of its tests, and problems()
 * runs the whole build on it and joins the messages. One test puts in a single mistake at a time,
 * and another builds twice and compares the bytes. The sources are found by relative paths, so the
 * tests have to start in the folder that holds content.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include "content/checks.h"
#include "content/dictionary_build.h"
#include "content/marks.h"
#include "content/texts_build.h"
#include "engine/files.h"

namespace {

namespace fs = std::filesystem;

// A copy of the game's dictionary and texts, in which a test can make mistakes.
class Content : public testing::Test {
 protected:
  // A folder left behind by a killed run has to go first, since fs::copy fails on files that
  // already exist. It doesn't create missing parent folders either.
  Content() {
    fs::remove_all(root);
    fs::create_directories(root / "content");
    fs::copy("content/dictionary", root / "content/dictionary", fs::copy_options::recursive);
    fs::copy("content/texts.json", root / "content/texts.json");
  }
  ~Content() override { fs::remove_all(root); }

  // Gives one line for each problem, or an empty text. checkDictionary reads the finished
  // database, so it runs only after a build without problems, and a mistake found while building
  // hides what it would report. The texts are built in either case.
  std::string problems() {
    content::Problems problems;
    content::Translations translations(root, "content/dictionary/translations", problems);
    fs::remove(root / "main.db");
    content::buildDictionary(root, root / "main.db", translations, problems);
    if (problems.none()) content::checkDictionary(root / "main.db", problems);
    content::buildTexts(root, false, translations, problems);
    std::string all;
    for (const std::string& problem : problems.all()) all += problem + "\n";
    return all;
  }

  // The process id keeps test processes that run at the same time out of each other's folders.
  fs::path root = fs::temp_directory_path() / ("content-test-" + std::to_string(getpid()));
};

TEST_F(Content, NamesThePositionOfEachMistake) {
  struct Case {
    const char *file, *text, *mistake, *problem;
  };
  const Case cases[] = {
      {"dictionary/packs.tsv", "\n1\t", "\n2\t", "packs.tsv:2: id: must be 1"},
      {"dictionary/storage.tsv", "capacity", "capacty",
       "storage.tsv:1: capacty: the table has no such column"},
      {"dictionary/storage.tsv", "\n1\t50\t", "\n1\tten\t", "storage.tsv:2: capacity: cannot hold \"ten\""},
      {"dictionary/storage.tsv", "\n1\t50\t", "\n1\t9000\t", "storage.tsv:3: capacity: falls"},
      {"dictionary/gadget_shop.tsv", "\n1\t1\t7\t", "\n1\t1\t700\t",
       "gadget_shop.tsv:2: gadget_id: 700 doesn't exist"},
      {"dictionary/special_offer.tsv", "\t26\t6\t", "\t926\t6\t",
       "special_offer.tsv:14: building_id: 926 doesn't exist"},
      {"dictionary/missions_usa.tsv", "[164,164,164]", "[164,999,164]",
       "missions_usa.tsv:2: army: 999 is no unit"},
      {"dictionary/missions_usa.tsv", "[164,164,164]", "[164,rifleman]",
       "missions_usa.tsv:2: army: cannot hold \"[164,rifleman]\""},
      {"dictionary/missions_usa.tsv", "[164,164,164]", "[9,9,9,9,9,9,9,9]",
       "missions_usa.tsv:2: army: needs 1 to 7 groups"},
      {"dictionary/mission_backups.tsv", "\n14\t1\t2\t", "\n14\t1\t1\t",
       "missions_ger.tsv:2: id: mission_backups.tsv has no row"},
      {"dictionary/units.tsv", "\ttow never_digs_in", "\ttow never_dig_in",
       "units.tsv:87: roles: there is no role \"never_dig_in\""},
      {"dictionary/units.tsv", "\taimed_bullet", "\tbullet",
       "units.tsv:29: munition: there is no munition \"bullet\""},
      {"dictionary/units.tsv", "[31,28,29]", "[31,28,2900]", "units.tsv:8: passengers: 2900 doesn't exist"},
      {"dictionary/units.tsv", "\tpatrol", "\t", "units.tsv:61: raid: planes without passengers need one"},
      {"dictionary/translations/de.tsv", "##1 von ##2", "##1 von", "the mark ##2"},
      {"texts.json", "\"en\": \"Cancel\"", "\"eng\": \"Cancel\"",
       "texts.json: cancel: isn't there in English"},
  };
  for (const Case& test : cases) {
    const fs::path file = root / "content" / test.file;
    const std::string good = engine::readFile(file).value_or("");
    std::string bad = good;
    // Stops at a case whose text is no longer in the sources. Without this, replace() would throw
    // for the position npos.
    ASSERT_NE(bad.find(test.text), std::string::npos) << test.file << " has no " << test.text;
    bad.replace(bad.find(test.text), std::string(test.text).size(), test.mistake);
    engine::writeFile(file, bad);
    const std::string found = problems();
    EXPECT_NE(found.find(test.problem), std::string::npos) << test.problem << " is not in:\n" << found;
    // Restored before the next case, so that mistakes don't add up. The check after the loop
    // relies on this, too.
    engine::writeFile(file, good);
  }
  EXPECT_EQ(problems(), "");
}

TEST_F(Content, BuildsTheSameBytesFromTheSameSources) {
  ASSERT_EQ(problems(), "");
  const std::string first = engine::readFile(root / "main.db").value_or("");
  problems();
  // Compared with == inside EXPECT_TRUE, so that a failure doesn't print two whole databases.
  EXPECT_TRUE(first == engine::readFile(root / "main.db").value_or(""));
}

TEST(Marks, AreTheSameInEveryTranslation) {
  using content::compareMarks;
  // The marks may change their order, but not their number or kind.
  EXPECT_EQ(compareMarks("Win ##1 of ##2 in @one day@", "##2, ##1: @ein Tag@"), "");
  EXPECT_EQ(compareMarks("One line", "Eine ##N Zeile"), "");  // each language may break its lines elsewhere
  EXPECT_NE(compareMarks("for # days", "für Tage"), "");
  EXPECT_NE(compareMarks("Buy", "Kaufe #"), "");
  EXPECT_NE(compareMarks("Buy", "[Kaufen]"), "");
}

}
