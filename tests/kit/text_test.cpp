#include <gtest/gtest.h>

#include "kit/text.h"
#include "tests/kit/game.h"

namespace kit {
namespace {

std::string lines(const RichText& text) {  // the words of each line: "a b|c"
  std::string out;
  float y = -1e9f, end = 0;
  for (int i = 0; i < text.count(); ++i) {
    const auto& word = static_cast<const Label&>(text.child(i));
    if (word.y > y + 1)
      out += out.empty() ? "" : "|";
    else
      out += word.x > end + 1 ? " " : "";
    out += word.get();
    y = word.y, end = word.x + word.width;
  }
  return out;
}

TEST(RichText, LaysOutMarksAndWraps) {
  Game game;
  const core::Placeholder values[] = {{"##1", "two tanks"}, {"#", "5"}};
  struct Case {
    const char* text;
    float width;
    const char* laidOut;
  } cases[] = {
      {"one two three", 900, "one two three"},
      {"one two ##N three", 900, "one two|three"},
      {"one\ntwo", 900, "one|two"},
      {"wait ##1 ##< !", 900, "wait two tanks!"},
      {"@#@ days, @@all@@!", 900, "5 days, all!"},
      {"aaaaaaaa bbbbbbbb cccccccc", 10, "aaaaaaaa|bbbbbbbb|cccccccc"},
      {"aaaa aaaa aaaa aaaa", 180, "aaaa aaaa|aaaa aaaa"},  // not three words and a single one
      {"   ", 900, ""},
  };
  for (const Case& c : cases) {
    auto& text = game.stage.add<RichText>(c.text, RichStyle{.width = c.width}, values);
    EXPECT_EQ(lines(text), c.laidOut) << c.text;
  }
}

TEST(RichText, AlignsAndColours) {
  Game game;
  const auto edges = [&](Align align) {
    auto& text = game.stage.add<RichText>("ab cd", RichStyle{.width = 400, .align = align});
    const auto r = text.bounds();
    return Vec{r.left, r.right()};
  };
  EXPECT_NEAR(edges(Align::left).x, -200, 3);
  EXPECT_NEAR(edges(Align::right).y, 200, 3);
  EXPECT_NEAR(edges(Align::centre).x, -edges(Align::centre).y, 3);

  auto& text =
      game.stage.add<RichText>("Defeat (@10@) soldiers of 100", RichStyle{.highlight = rgb(0xff0000)});
  std::string red;
  for (int i = 0; i < text.count(); ++i) {
    const auto& word = static_cast<const Label&>(text.child(i));
    if (word.style().colour == rgb(0xff0000)) red += word.get() + ";";
  }
  EXPECT_EQ(red, "10;");
}

TEST(Label, ShrinksToItsPlate) {
  Game game;
  auto& label = game.stage.add<Label>("short", engine::TextStyle{.size = 40});
  label.fit(200);
  EXPECT_FLOAT_EQ(label.style().size, 40);
  label.setText("a text that is far too long for it", TextAnimation::expand);
  EXPECT_LE(label.width, 206);
  label.setText("short");
  EXPECT_FLOAT_EQ(label.style().size, 40);
  EXPECT_FLOAT_EQ(label.xScale, 1);
}

}
}
