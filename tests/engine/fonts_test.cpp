// Fonts and text layout for all languages of the players.
#include "engine/fonts.h"

#include <gtest/gtest.h>

#include "engine/testgame.h"
#include "engine/utf8.h"

using namespace engine;

namespace {
bool canDraw(std::string_view text) {
  for (std::size_t i = 0; i < text.size();)
    if (const char32_t letter = nextLetter(text, i); letter != '\n' && !fontWith(letter)) return false;
  return true;
}
}

TEST(Fonts, HaveAllLettersOfTheirRanges) {
  for (const auto& [text, isKnown] :
       std::initializer_list<std::pair<const char*, bool>>{{"To battle! ЖДЁМ ÜÉŐŻ", true},
                                                           {"Đội trưởng", true},
                                                           {"مرحبا 123", true},
                                                           {"ผู้บัญชาการ", true},
                                                           {"指挥官 司令官 지휘관", true},
                                                           {"two\nlines", true},
                                                           {"☃", false},
                                                           {"\u202e backwards", false},
                                                           {"broken \xff", false}})
    EXPECT_EQ(canDraw(text), isKnown) << text;

  TestGame game;
  Fonts fonts(game.app);
  std::map<std::string, TTF_Font*> files;
  std::string gaps;
  for (char32_t letter = 1; letter < 0x10000; ++letter) {
    const char* name = fontWith(letter);
    if (!name) continue;
    TTF_Font*& file = files[name];
    const auto place = game.app.ports().folders.resources / "assets/fonts" / (std::string(name) + ".ttf");
    if (!file) file = TTF_OpenFont(place.c_str(), 10);
    ASSERT_TRUE(file) << name;
    if (!TTF_GlyphIsProvided32(file, letter)) gaps += std::to_string(letter) + ' ';
  }
  EXPECT_EQ(gaps, "");
  for (const auto& [name, file] : files) TTF_CloseFont(file);
}

TEST(Fonts, JoinArabicLettersFromRightToLeft) {
  TestGame game;
  Fonts fonts(game.app);
  const auto codes = [&](const char* text, float width = 0) {
    const auto layout = fonts.layOut(text, {.size = 20, .width = width});
    std::u32string seen;
    for (const auto& line : layout->lines) {
      for (std::size_t i = line.first; i < line.end; ++i) seen += layout->letters[i].code;
      seen += U'|';
    }
    return seen;
  };
  // Final, middle and initial form; the number keeps its direction.
  EXPECT_EQ(codes("سلم 12"), U"12 \ufee2\ufee0\ufeb3|");
  EXPECT_EQ(codes("T-34 سلم"), U"T-34 \ufee2\ufee0\ufeb3|");
  EXPECT_EQ(codes("سُل"), U"\ufede\u064f\ufeb3|");  // a vowel sign stands before its letter
  // A line can end between two characters, but not before a full stop or a Thai vowel.
  EXPECT_EQ(codes("中文。中", 50), U"中|文。|中|");
  EXPECT_EQ(codes("และ", 25), U"และ|");
  // A word of one letter stays with the next one if there is room for both.
  EXPECT_EQ(codes("les i v noci", 70), U"les|i v noci|");
  EXPECT_EQ(codes("les v noci", 40), U"les|v|noci|");
  EXPECT_EQ(codes("h e l l o a l l", 80), U"h e l l o|a l l|");

  // Each word keeps its colour, also where the line breaks.
  const auto colours = [&](const char* text, float width) {
    const TextStyle style{.size = 20, .width = width, .colours = {{3, rgb(0xff0000)}, {8, rgb(0)}}};
    const auto layout = fonts.layOut(text, style);
    std::string seen;
    for (const auto& letter : layout->letters)
      if (letter.code != ' ')
        seen += letter.colour == rgb(0xff0000) ? 'r' : letter.colour == rgb(0) ? 'b' : 'w';
    return seen;
  };
  EXPECT_EQ(colours("س سل سلم", 0), "bbbrrw");
  EXPECT_EQ(colours("س سل سلم", 70), "rrwbbb");

  const auto layout = fonts.layOut("سل", {.size = 20});
  ASSERT_EQ(layout->carets.size(), 3u);
  EXPECT_GT(layout->carets[0], layout->carets[1]);  // the caret moves to the left
  EXPECT_GT(layout->carets[1], layout->carets[2]);
}
