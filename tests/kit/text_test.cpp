/*
 * Lays out texts and reads back the words, line widths and style of the resulting labels. A
 * RichText replaces placeholders and marks, and puts the result into a Label, which labelOf()
 * fetches for the checks. The last test uses a Label directly and changes its text and limits in
 * turn, so each step there depends on the one before.
 */
#include <gtest/gtest.h>

#include "kit/text.h"
#include "tests/kit/game.h"

namespace kit {
namespace {

// The cast is unchecked, so the first child of the RichText must exist and be a Label.
const Label& labelOf(const RichText& text) { return static_cast<const Label&>(text.child(0)); }

TEST(RichText, LaysOutMarksAndWraps) {
  Game game;
  const core::Placeholder values[] = {{"##1", "two tanks"}, {"#", "5"}};
  // `words` is the text after all replacements: ##N becomes a line break, and ##< removes the
  // spaces around it. The space within the value "two tanks" becomes a no-break space, which keeps
  // the value on one line.
  struct Case {
    const char* text;
    float width;
    const char* words;
    std::size_t lines;
  } cases[] = {
      {"one two three", 900, "one two three", 1},
      {"one two ##N three", 900, "one two\nthree", 2},
      {"one\ntwo", 900, "one\ntwo", 2},
      {"wait ##1 ##< !", 900, "wait two\u00a0tanks!", 1},
      {"@#@ days, @@all@@!", 900, "5 days, all!", 1},
      {"aaaaaaaa bbbbbbbb cccccccc", 80, "aaaaaaaa bbbbbbbb cccccccc", 3},  // small letters, no cut word
      {"aaaaaaaa-bbbbbbbb", 100, "aaaaaaaa-bbbbbbbb", 2},
      {"aaaaaaaaaaaaaa-34", 100, "aaaaaaaaaaaaaa-34", 1},
  };
  for (const Case& c : cases) {
    const Label& label = labelOf(game.stage.add<RichText>(c.text, RichStyle{.width = c.width}, values));
    EXPECT_EQ(label.get(), c.words);
    EXPECT_EQ(label.lineWidths().size(), c.lines) << c.text;
    EXPECT_FALSE(label.cutsWord()) << c.text;
  }
  EXPECT_EQ(game.stage.add<RichText>("   ").height(), 0);
  const auto& even = game.stage.add<RichText>("aaaa aaaa aaaa aaaa", RichStyle{.width = 180});
  const std::vector<float> widths = labelOf(even).lineWidths();  // not three words and a single one
  ASSERT_EQ(widths.size(), 2u);
  EXPECT_EQ(widths[0], widths[1]);
}

TEST(RichText, AlignsAndColours) {
  Game game;
  // Returns the left edge as x and the right edge as y. A text of width 400 reaches from -200 to
  // 200 around its origin.
  const auto edges = [&](Align align) {
    auto& text = game.stage.add<RichText>("ab cd", RichStyle{.width = 400, .align = align});
    const auto r = text.bounds();
    return Vec{r.left, r.right()};
  };
  EXPECT_NEAR(edges(Align::left).x, -200, 3);
  EXPECT_NEAR(edges(Align::right).y, 200, 3);
  EXPECT_NEAR(edges(Align::centre).x, -edges(Align::centre).y, 3);

  const Colour red = rgb(0xff0000);
  const auto& text = game.stage.add<RichText>("Defeat (@10@) soldiers", RichStyle{.highlight = red});
  EXPECT_EQ(labelOf(text).get(), "Defeat (10) soldiers");
  // Each pair holds the index at which a colour begins. In "Defeat (10) soldiers", the highlighted
  // 10 takes up the indexes 8 and 9, so the normal colour returns at 10.
  const std::vector<std::pair<std::size_t, Colour>> colours{{0, {}}, {7, {}}, {8, red}, {10, {}}, {12, {}}};
  EXPECT_EQ(labelOf(text).style().colours, colours);
}

TEST(Label, ShrinksToItsPlate) {
  Game game;
  auto& label = game.stage.add<Label>("short", engine::TextStyle{.size = 40});
  label.fit(200);
  EXPECT_FLOAT_EQ(label.style().size, 40);
  label.setText("a text that is far too long for it", TextAnimation::expand);
  EXPECT_LE(label.width, 206);
  // A short text gets the full size 40 back, so shrinking must start from the original size and
  // not from the last one.
  label.setText("short");
  EXPECT_FLOAT_EQ(label.style().size, 40);
  EXPECT_FLOAT_EQ(label.xScale, 1);

  label.setText("three words wrapped");
  // With a height as well as a width, the label may wrap instead of only shrinking.
  label.fit({130, 50});
  EXPECT_EQ(label.lineWidths().size(), 2u);
  EXPECT_LE(label.width, 130);
}

}
}
