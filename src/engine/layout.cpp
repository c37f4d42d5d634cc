#include <fribidi.h>

#include <algorithm>

#include "engine/fonts.h"
#include "engine/utf8.h"

namespace engine {

namespace {

// Chinese and Japanese have no spaces between words. A line may break before any of these letters.
bool isIdeograph(char32_t letter) {
  return (letter >= 0x3041 && letter <= 0x30ff) || (letter >= 0x3105 && letter <= 0x3129) ||
         (letter >= 0x4e00 && letter <= 0x9fff);
}

bool runsToTheLeft(char32_t letter) {
  return (letter >= 0x590 && letter < 0x900) || (letter >= 0xfb1d && letter < 0xfe00) ||
         (letter >= 0xfe70 && letter < 0xfeff);
}

// Joins Arabic letters and puts the letters of each line into the order on the screen: Arabic from right to
// left, numbers and Latin words in it from left to right.
void joinAndTurn(Layout& layout) {
  std::vector<FriBidiChar> codes, seen(layout.letters.size());
  for (const auto& letter : layout.letters) codes.push_back(letter.code);
  const auto count = FriBidiStrIndex(codes.size());
  std::vector<FriBidiCharType> types(codes.size());
  fribidi_get_bidi_types(codes.data(), count, types.data());
  FriBidiParType direction = fribidi_get_par_direction(types.data(), count);

  std::vector<FriBidiStrIndex> places(codes.size());
  std::vector<FriBidiLevel> levels(codes.size());
  for (auto& line : layout.lines) {
    std::size_t end = line.end;
    // In text that runs from right to left, spaces at the end of a line would stand at its left edge.
    if (layout.lines.size() > 1)
      while (end > line.first && codes[end - 1] == ' ') --end;
    const std::size_t first = line.first;
    if (first == end || !fribidi_log2vis(&codes[first], FriBidiStrIndex(end - first), &direction,
                                         &seen[first], &places[first], nullptr, &levels[first]))
      continue;
    float pen = 0;
    for (std::size_t i = first; i < end; ++i) {
      if (i > first) pen += layout.font->kerning(seen[i - 1], seen[i]);
      const Glyph& glyph = layout.font->glyph(seen[i]);
      layout.letters[i] = {&glyph, {pen, 0}, seen[i]};
      pen += glyph.advance;
    }
    line.width = pen;
  }
  if (layout.lines.size() > 1 || codes.empty()) return;
  const auto edge = [&](std::size_t i, bool after) {
    const auto& letter = layout.letters[std::size_t(places[i])];
    return letter.at.x + (after == (levels[i] % 2 == 0) ? letter.glyph->advance : 0);
  };
  for (std::size_t i = 0; i < codes.size(); ++i) layout.carets[i] = edge(i, false);
  layout.carets.back() = edge(codes.size() - 1, true);
}

// Places letter after letter, and breaks lines that get too wide.
class Typesetter {
 public:
  Typesetter(Layout& layout, float width) : layout(layout), font(*layout.font), width(width) {}

  void add(char32_t letter) {
    if (letter == '\n') return endLine();
    if (letter == '\r') return;
    const Glyph& glyph = font.glyph(letter);
    if (before) pen += font.kerning(before, letter);
    if (isIdeograph(letter) && before != ' ') mayBreakHere(pen);
    const bool isTooWide = width > 0 && pen + glyph.advance > width && letter != ' ';
    if (isTooWide && letters.size() > lineStart) breakLine();
    const float withoutSpaces = letters.size() > wordStart ? pen : widthBeforeWord;
    layout.carets.push_back(pen);
    letters.push_back({&glyph, {pen, 0}, letter});
    pen += glyph.advance;
    if (letter == ' ') mayBreakHere(withoutSpaces);
    if (letter == '-' || letter == 0x2013) mayBreakHere(pen);
    before = letter;
  }

  void end() {
    layout.carets.push_back(pen);
    endLine();
  }

 private:
  void mayBreakHere(float wide) {
    wordStart = letters.size();
    widthBeforeWord = wide;
  }

  void endLine() {
    endLine(letters.size(), pen);
    pen = 0;
  }

  void endLine(std::size_t end, float wide) {
    layout.lines.push_back({lineStart, end, wide});
    lineStart = wordStart = end;
    widthBeforeWord = 0;
    before = 0;
  }

  void breakLine() {
    if (wordStart == lineStart) return endLine();
    // Move the whole word to the next line.
    const std::size_t word = wordStart;
    const float shift = word < letters.size() ? letters[word].at.x : pen;
    endLine(word, widthBeforeWord);
    for (std::size_t i = word; i < letters.size(); ++i) letters[i].at.x -= shift;
    pen -= shift;
  }

  Layout& layout;
  std::vector<Layout::Letter>& letters = layout.letters;
  Font& font;
  const float width;  // 0: no limit
  float pen = 0;
  char32_t before = 0;
  std::size_t lineStart = 0, wordStart = 0;  // indexes of letters
  float widthBeforeWord = 0;
};

// How far a line is shifted to the right. `room`: the width that the line leaves free.
float indent(Align align, float room) {
  return align == Align::left ? 0 : align == Align::right ? room : room / 2;
}

void arrange(Layout& layout, const TextStyle& style) {
  const Font& font = *layout.font;
  const float skip = style.lineHeight > 0 ? style.lineHeight * style.size : font.lineSkip;
  float widest = 0;
  for (const auto& line : layout.lines) widest = std::max(widest, line.width);
  layout.size = {style.width > 0 ? style.width : widest, font.height + skip * float(layout.lines.size() - 1)};
  for (std::size_t i = 0; i < layout.lines.size(); ++i) {
    const auto& line = layout.lines[i];
    const Vec shift = font.whole({indent(style.align, layout.size.x - line.width), skip * float(i)});
    for (std::size_t k = line.first; k < line.end; ++k) layout.letters[k].at = layout.letters[k].at + shift;
  }
}

}

std::shared_ptr<Layout> Fonts::layOut(std::string_view text, const TextStyle& style) {
  auto layout = std::make_shared<Layout>();
  layout->font = font(style.font, style.size);
  Typesetter typesetter(*layout, style.width);
  for (std::size_t i = 0; i < text.size();) typesetter.add(nextLetter(text, i));
  typesetter.end();
  if (std::ranges::any_of(layout->letters, runsToTheLeft, &Layout::Letter::code)) joinAndTurn(*layout);
  arrange(*layout, style);
  return layout;
}

const std::vector<Layout::Letter>& Fonts::sharpen(Layout& layout, const TextStyle& style, float scale) {
  auto& sharp = layout.sharp;
  if (sharp.scale == scale) return sharp.letters;
  sharp.scale = scale;
  sharp.font = font(style.font, style.size * scale);
  sharp.letters = layout.letters;
  const float middle = (layout.font->height * scale - sharp.font->height) / 2;
  for (const auto& line : layout.lines) {  // lines keep their words; only the widths change a little
    float pen = 0;
    char32_t before = 0;
    for (std::size_t i = line.first; i < line.end; ++i) {
      auto& letter = sharp.letters[i];
      letter.glyph = &sharp.font->glyph(letter.code);
      if (before) pen += sharp.font->kerning(before, letter.code);
      letter.at.x = pen;
      pen += letter.glyph->advance;
      before = letter.code;
    }
    if (line.first == line.end) continue;
    const float room = line.width * scale - pen;
    const Vec start = layout.letters[line.first].at * scale + Vec{indent(style.align, room), middle};
    for (std::size_t i = line.first; i < line.end; ++i)
      sharp.letters[i].at = sharp.font->whole(start) + Vec{sharp.letters[i].at.x, 0};
  }
  return sharp.letters;
}

}
