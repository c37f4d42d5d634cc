/*
 * Tests the basic helpers of the game: the clock, the texts in their languages, formats for
 * numbers and dates, the pattern replacement and the tuning. Most tests are tables of inputs and
 * expected results. The clock tests instead set a simulated time and step the clock by hand. Some
 * tests of the texts read assets/texts and src by relative paths, so they have to start in the
 * folder that holds both.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "core/clock.h"
#include "core/format.h"
#include "core/pattern_replacement.h"
#include "core/texts.h"
#include "core/tuning.h"
#include "engine/files.h"
#include "engine/testgame.h"

namespace core {
namespace {

// game comes before clock, which keeps references to its bus and its time source.
struct Clock : testing::Test {
  engine::TestGame game;
  GameClock clock{game.app.bus, game.clock};
  // Sets the time since the start in seconds; it doesn't add to the time of the last step.
  void step(double seconds) {
    game.clock.time = seconds * 1000;
    clock.step();
  }
};

// Tickers of longer periods come first, and 60 is a multiple of all four periods, hence "mhts".
// The jump from 30 to 59 passes 40, whose OneThirdMinuteTicker is dropped.
TEST_F(Clock, SendsTickersOfNewSeconds) {
  std::string heard;
  engine::Owner owner(game.app);
  owner.listen<MinuteTicker>([&](const MinuteTicker&) { heard += 'm'; });
  owner.listen<HalfMinuteTicker>([&](const HalfMinuteTicker&) { heard += 'h'; });
  owner.listen<OneThirdMinuteTicker>([&](const OneThirdMinuteTicker&) { heard += 't'; });
  owner.listen<SecondTicker>([&](const SecondTicker&) { heard += 's'; });
  const std::pair<double, const char*> cases[] = {
      // A long frame only sends the tickers of its last second.
      {0.5, ""}, {1, "s"}, {20, "ts"}, {30, "hs"}, {59, "s"}, {60, "mhts"}, {62.5, "s"}};
  for (const auto& [seconds, tickers] : cases) {
    heard.clear();
    step(seconds);
    EXPECT_EQ(heard, tickers) << seconds;
  }
  EXPECT_EQ(clock.time(), 62);
}

TEST_F(Clock, PausesWithoutCatchingUp) {
  step(0.5);
  EXPECT_DOUBLE_EQ(clock.frameLength(), 30);
  clock.stop();
  step(9);
  EXPECT_EQ(clock.frameLength(), 0);
  clock.start();
  step(9.1);
  EXPECT_NEAR(clock.frameLength(), 6, 1e-9);

  clock.stop(true);
  clock.start();  // the later call replaces the delayed one
  step(10);
  EXPECT_TRUE(clock.isRunning());
  // A call with true takes effect half a second later. Stopped at 10, the clock still runs at 10.4
  // and stands at 10.5; started at 10.5, it runs from 11, so the step to 12 has a length of one
  // second.
  clock.stop(true);
  step(10.4);
  EXPECT_TRUE(clock.isRunning());
  step(10.5);
  EXPECT_FALSE(clock.isRunning());
  clock.start(true);
  step(12);  // the clock has run since 11
  EXPECT_NEAR(clock.frameLength(), 60, 1e-9);
}

// The device may give a code, with a hyphen or an underscore, or the language's own name. Names
// have to match exactly: with the invisible U+202C at its end the Belarusian one leads to Russian,
// without it to English, like anything unknown.
TEST(Texts, FindTheDevicesLanguage) {
  const std::pair<std::string_view, std::string_view> cases[] = {
      {"ru", "ru"},         {"de-DE", "de"}, {"Українська", "ru"},
      {"be", "ru"},         {"uk-UA", "en"}, {"Беларуская\u202C", "ru"},
      {"Беларуская", "en"}, {"ja", "en"},    {"", "en"},
      {"hu_HU", "hu"}};
  for (const auto& [device, language] : cases) EXPECT_EQ(detectLanguage(device), language) << device;
}

// Searches the source code for calls with a literal key and looks each key up in the English
// texts. Keys that are put together at run time are not covered.
TEST(Texts, ContainEveryKeyThatTheGameUses) {
  const Texts texts("assets/texts", "en", "");
  int found = 0;
  for (const auto& file : std::filesystem::recursive_directory_iterator("src")) {
    if (file.path().extension() != ".cpp") continue;
    const std::string code = engine::readFile(file.path()).value_or("");
    for (const std::string_view call :
         {"texts[\"", "texts.get(\"", "texts.withColon(\"", "texts.list(\"", "texts.numbered(\""})
      for (std::size_t at = code.find(call); at != code.npos; at = code.find(call, at)) {
        // Moves on to the first letter of the key, which also lets the next search start behind
        // this call.
        at += call.size();
        const std::size_t end = code.find('"', at);
        // Only the beginning of a longer key.
        if (code[end + 1] != ']' && code[end + 1] != ')' && code[end + 1] != ',') continue;
        const std::string key = code.substr(at, end - at);
        EXPECT_TRUE(texts.has(key)) << file.path() << ": " << key;
        ++found;
      }
  }
  // Guards the search itself: if the calls were renamed, nothing would be found and the loop would
  // pass without a check.
  EXPECT_GT(found, 300);
}

TEST(Texts, FallBackToEnglish) {
  const auto folder = std::filesystem::temp_directory_path() / ("core_texts_" + std::to_string(getpid()));
  std::filesystem::create_directories(folder);
  std::ofstream(folder / "en.json") << R"({"yes": "Yes", "no": "No", "heads": ["a", "b"]})";
  std::ofstream(folder / "de.json") << R"({"yes": "Ja", "no": ""})";
  const Texts texts(folder, "de-AT", "");
  EXPECT_EQ(texts["yes"], "Ja");
  EXPECT_EQ(texts["no"], "");  // an empty text is valid, too
  // The German file has no "heads", so the list comes from the English one. A key that neither
  // file has is returned as it is.
  EXPECT_EQ(texts.list("heads").size(), 2u);
  EXPECT_EQ(texts["missing"], "missing");
  // The AT of "de-AT" has no effect on the country.
  EXPECT_EQ(texts.country, "GB");
  std::filesystem::remove_all(folder);
}

// The inputs have one fixed form, a decimal point and day.month.year, and the texts turn it into
// that of the language. The number of a level may also move in front of its word.
TEST(Texts, FormatNumbersByLanguage) {
  const struct {
    const char *language, *number, *percent, *date, *level;
  } countries[] = {{"en", "4.5", "50%", "24/12/2026", "level 3"},
                   {"de", "4,5", "50\u00a0%", "24.12.2026", "Stufe 3"},
                   {"tr", "4,5", "%50", "24.12.2026", "3. seviye"},
                   {"nl", "4,5", "50%", "24-12-2026", "niveau 3"},
                   {"hu", "4,5", "50%", "2026. 12. 24.", "3. szint"}};
  for (const auto& country : countries) {
    SCOPED_TRACE(country.language);
    const Texts texts("assets/texts", country.language, "");
    EXPECT_EQ(texts.number("4.5"), country.number);
    EXPECT_EQ(texts.percent(50), country.percent);
    EXPECT_EQ(texts.date("24.12.2026"), country.date);
    EXPECT_EQ(texts.numbered("level", 3), country.level);
  }
  // The country matters besides the language: English with US puts the month first.
  EXPECT_EQ(Texts("assets/texts", "en", "US").date("24.12.2026"), "12/24/2026");
}

TEST(Format, FormatsNumbersAndTimes) {
  EXPECT_EQ(formatNumber(999), "999");
  EXPECT_EQ(formatNumber(-1234567, " "), "-1 234 567");
  EXPECT_EQ(roman(4), "IV");
  EXPECT_EQ(roman(40), "XL");
  EXPECT_EQ(roman(109), "CIX");
  EXPECT_EQ(formatTime(65, ":").text, "01:05");
  // Without the third argument, the minutes go on beyond 59. With it, 3725 seconds become 1 hour,
  // 2 minutes and 5 seconds.
  EXPECT_EQ(formatTime(7200, ":").text, "120:00");
  EXPECT_EQ(formatTime(3725, ":", true).text, "01:02:05");
  EXPECT_EQ(clockText(3599), "59:59");
  EXPECT_EQ(clockText(3600), "01:00:00");
}

// A date without a time means noon in the zone of that day. 30 March gives 11:00 UTC, as the
// offset is still 3600, and 31 March gives 10:00 UTC with 7200.
TEST(Format, ConvertsDatesByTheZoneOfTheirDay) {
  constexpr std::int64_t SUMMER = 1'711'846'800;  // 31 March 2024, 01:00 UTC
  // The offset stays at 7200 from SUMMER on, so the date in December is converted with it, too:
  // 18:00:05 there is 16:00:05 UTC.
  const Zone berlin = [](std::int64_t time) { return time < SUMMER ? 3600 : 7200; };
  EXPECT_EQ(parseDate("30.3.2024", berlin), 1'711'796'400);
  EXPECT_EQ(parseDate("31 / 03 / 2024", berlin), 1'711'879'200);
  EXPECT_EQ(parseDateTime("2024-12-31 18:00:05", berlin), 1'735'660'805);
  EXPECT_EQ(parseDateTime("2024-03-31 01:30:00", berlin), SUMMER - 1800);
  EXPECT_EQ(formatDate(1'735'660'805, berlin).date, "31.12.2024");
  EXPECT_EQ(formatDate(1'735'660'805, berlin).time, "18.00.05");
  // Too few parts, a day that the month doesn't have, and a number too large for an int all give
  // no date.
  for (const char* wrong : {"", "12.5", "31.2.2024", "99999999999 1 1"})
    EXPECT_FALSE(parseDate(wrong, berlin)) << wrong;
  EXPECT_FALSE(parseDateTime("2024-12-31 999999:00:05", berlin));
}

// A replaced text stays one word even with a space in it. A mark counts only as a whole word, so
// "##1," with its comma stays plain, and double spaces make no empty words.
TEST(Format, SplitsRichText) {
  const Placeholder placeholders[] = {{"##1", "two words"}};
  const std::vector<Word> words = richText("Take  ##1 ##< ! ##N ##1, ", placeholders);
  EXPECT_EQ(words, (std::vector<Word>{{Word::plain, "Take"},
                                      {Word::replaced, "two words"},
                                      {Word::pullBack, ""},
                                      {Word::plain, "!"},
                                      {Word::lineBreak, ""},
                                      {Word::plain, "##1,"}}));
}

// In the third case, the second pattern fits from column 1 on: OOO above XOX becomes OOO above
// mOn. The X in front lies outside the match but makes the row one in which a match can begin.
TEST(MatrixReplace, SmoothsTheFog) {
  const PatternReplacement wide[] = {{{"XOX", "OOO"}, {"iOl", "OOO"}},
                                     {{"OOO", "XOX"}, {"OOO", "mOn"}},
                                     {{"XOO", "OOO", "XOO"}, {"iOO", "OOO", "mOO"}}};
  const std::pair<std::vector<std::string>, std::vector<std::string>> cases[] = {
      {{"XOX", "OOO"}, {"iOl", "OOO"}},
      {{"OOO", "XOX"}, {"OOO", "XOX"}},  // no match begins in a row without an X
      {{"XOOO", "OXOX"}, {"XOOO", "OmOn"}},
      {{"XOX"}, {"XOX"}},
      {{"XOO", "OOO", "XOO"}, {"iOO", "OOO", "mOO"}},
      {{}, {}}};
  // Copies each pair, because replacePatterns changes the map in place and the cases are const.
  for (auto [map, expected] : cases) {
    replacePatterns(map, wide);
    EXPECT_EQ(map, expected);
  }
}

TEST(Tuning, ComputesPricesBeyondTheList) {
  const Tuning tuning;
  EXPECT_EQ(tuning.baseExtendPrice(2), 2);
  EXPECT_EQ(tuning.baseExtendPrice(8), 6);
  EXPECT_EQ(tuning.baseExtendPrice(9), 7);
  EXPECT_EQ(baseArmy(50).price, 500);
  const auto& net = tuning.net_prizes;
  // The five chances share 100, so raising one means lowering another.
  EXPECT_EQ(net.recruits.prob + net.steel.prob + net.coins.prob + net.medals.prob + net.units.prob, 100);
}

}
}
