#include <fribidi.h>

#include <algorithm>
#include <numeric>
#include <optional>
#include <span>
#include <utility>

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

// Places letters side by side. Returns their width.
float place(Font& font, std::span<Layout::Letter> letters) {
  float pen = 0;
  char32_t before = 0;
  for (auto& letter : letters) {
    letter.glyph = &font.glyph(letter.code);
    if (before) pen += font.kerning(before, letter.code);
    letter.at = {pen, 0};
    pen += letter.glyph->advance;
    before = letter.code;
  }
  return pen;
}

std::span<Layout::Letter> lettersOf(const Layout::Line& line, std::vector<Layout::Letter>& letters) {
  return std::span(letters).subspan(line.first, line.end - line.first);
}

// A text with Arabic words.
class ArabicText {
 public:
  explicit ArabicText(std::vector<Layout::Letter>& letters) : types(letters.size()), levels(letters.size()) {
    joinLetters(letters);
  }

  // Puts the letters of each line into the order on the screen: Arabic from right to left, numbers and Latin
  // words in it from left to right.
  void reorder(Layout& layout) {
    const std::vector<Layout::Letter> asWritten = layout.letters;
    std::vector<FriBidiStrIndex> order(asWritten.size());
    std::iota(order.begin(), order.end(), 0);
    for (auto& line : layout.lines) {
      if (!fribidi_reorder_line(FLAGS, types.data(), FriBidiStrIndex(line.end - line.first),
                                FriBidiStrIndex(line.first), direction, levels.data(), nullptr, order.data()))
        continue;
      for (std::size_t i = line.first; i < line.end; ++i)
        layout.letters[i] = asWritten[std::size_t(order[i])];
      line.width = place(*layout.font, lettersOf(line, layout.letters));
    }
    for (std::size_t i = 0; i < order.size(); ++i) {
      const auto& letter = layout.letters[i];
      const auto written = std::size_t(order[i]);
      float left = letter.at.x, right = left + letter.glyph->advance;
      if (levels[written] % 2) std::swap(left, right);
      layout.carets[written] = left;
      if (written + 1 == order.size()) layout.carets.back() = right;
    }
  }

 private:
  // Without REORDER_NSM, because the font draws a vowel sign over the letter to its right.
  static constexpr FriBidiFlags FLAGS = FRIBIDI_FLAG_SHAPE_MIRRORING | FRIBIDI_FLAGS_ARABIC;

  void joinLetters(std::vector<Layout::Letter>& letters) {
    const auto count = FriBidiStrIndex(letters.size());
    std::vector<FriBidiChar> codes;
    for (const auto& letter : letters) codes.push_back(letter.code);
    std::vector<FriBidiBracketType> brackets(letters.size());
    std::vector<FriBidiJoiningType> joins(letters.size());
    fribidi_get_bidi_types(codes.data(), count, types.data());
    fribidi_get_bracket_types(codes.data(), count, types.data(), brackets.data());
    if (!fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), count, &direction, levels.data()))
      return;
    fribidi_get_joining_types(codes.data(), count, joins.data());
    fribidi_join_arabic(types.data(), count, levels.data(), joins.data());
    fribidi_shape(FLAGS, levels.data(), count, joins.data(), codes.data());
    for (std::size_t i = 0; i < letters.size(); ++i) letters[i].code = codes[i];
  }

  FriBidiParType direction = FRIBIDI_PAR_ON;  // of the text; its first Latin or Arabic letter decides
  std::vector<FriBidiCharType> types;
  std::vector<FriBidiLevel> levels;  // of each letter; odd: runs from right to left
};

// Thai has no spaces between words either, but its lines break at the spaces between sentences if they can.
bool isThai(char32_t letter) { return letter >= 0xe01 && letter <= 0xe5b; }
bool isThaiMark(char32_t letter) {  // belongs to the letter before it
  return (letter >= 0xe30 && letter <= 0xe3a) || (letter >= 0xe45 && letter <= 0xe4e);
}

// The part of a line that letters may fill. `top`: distance from the first line.
struct Room {
  float left, width;
};
Room roomBesideGap(const TextStyle& style, float top, float width) {
  const float taken = top < style.gap.y ? std::min(style.gap.x, width) : 0;
  return {style.isGapRight ? 0 : taken, width - taken};
}

struct Break {            // between two lines
  std::size_t end, next;  // spaces between two lines belong to neither
};

// A word of one letter, such as the Czech "v", belongs to the word after it. So it doesn't end a line.
Break beforeLoneLetters(Break at, std::size_t start, const std::vector<Layout::Letter>& letters) {
  const auto isLetter = [](char32_t code) {  // Latin or Cyrillic
    return ((code | 32) >= 'a' && (code | 32) <= 'z') || (code >= 0xc0 && code < 0x530);
  };
  constexpr int MOST_LETTERS = 2;  // "i v". Some players s p a c e whole messages
  for (int moved = 0; moved < MOST_LETTERS && at.end > start + 3 && letters[at.end - 2].code == ' ' &&
                      isLetter(letters[at.end - 1].code);
       ++moved)
    at = {at.end - 2, at.end - 1};
  return at;
}

// Where a word that is wider than its line is cut after a hyphen: "76-mm-" and "Regimentsgeschütz", but not "T-" and
// "34". `end`: the word's first letter without room. 0: nowhere.
std::size_t cutAfterHyphen(std::size_t start, std::size_t end, const std::vector<Layout::Letter>& letters) {
  const auto isDigit = [](char32_t code) { return code >= '0' && code <= '9'; };
  for (std::size_t cut = end; cut > start + 1; --cut)
    if (letters[cut - 1].code == '-' && !isDigit(letters[cut].code)) return cut;
  return 0;
}

// Finds the lines of a text whose letters stand side by side.
void breakLines(Layout& layout, const TextStyle& style) {
  const auto& letters = layout.letters;
  std::size_t start = 0;
  Break possible{};  // the last place where the line may end
  const auto widthUntil = [&](std::size_t end) {
    if (end == start) return 0.f;
    return letters[end - 1].at.x + letters[end - 1].glyph->advance - letters[start].at.x;
  };
  const auto endLine = [&](Break at) {
    layout.lines.push_back({start, at.end, widthUntil(at.end)});
    start = at.next;
    possible = {start, start};
  };
  for (std::size_t i = 0; i < letters.size(); ++i) {
    const char32_t code = letters[i].code;
    if (isIdeograph(code) && i > start && letters[i - 1].code != ' ') possible = {i, i};
    const bool mayBeginLine = i > start && code > ' ' && !isThaiMark(code);
    const float top = layout.lineSkip * float(layout.lines.size());
    if (style.width > 0 && mayBeginLine && widthUntil(i + 1) > roomBesideGap(style, top, style.width).width) {
      if (possible.next == start) {
        const std::size_t cut = cutAfterHyphen(start, i, letters);
        layout.cutsWord |= !cut && !isThai(code);
        possible = cut ? Break{cut, cut} : Break{i, i};
      }
      const Break last = possible;
      endLine(beforeLoneLetters(last, start, letters));
      if (last.next > start) possible = last;
    }
    if (code == ' ') possible = {i > possible.next ? i : possible.end, i + 1};
    if (code == '\n') endLine({i, i + 1});
  }
  endLine({letters.size(), letters.size()});
}

// How far a line is shifted to the right. `room`: the width that the line leaves free.
float indent(Align align, float room) {
  return align == Align::left ? 0 : align == Align::right ? room : room / 2;
}

void arrange(Layout& layout, const TextStyle& style) {
  float widest = 0;
  for (const auto& line : layout.lines) widest = std::max(widest, line.width);
  layout.size = {style.gap.y > 0 ? style.width : widest,
                 layout.font->height + layout.lineSkip * float(layout.lines.size() - 1)};
  for (std::size_t i = 0; i < layout.lines.size(); ++i) {
    const auto& line = layout.lines[i];
    if (line.first == line.end) continue;
    const float top = layout.lineSkip * float(i);
    const Room room = roomBesideGap(style, top, layout.size.x);
    const Vec start =
        layout.font->snapToPixels({room.left + indent(style.align, room.width - line.width), top});
    const Vec shift = start - layout.letters[line.first].at;
    for (auto& letter : lettersOf(line, layout.letters)) letter.at = letter.at + shift;
  }
}

}

std::shared_ptr<Layout> Fonts::layOut(std::string_view text, const TextStyle& style) {
  auto layout = std::make_shared<Layout>();
  layout->font = font(style.font, style.size);
  layout->lineSkip = style.lineHeight > 0 ? style.lineHeight * style.size : layout->font->lineSkip;
  layout->letters.reserve(text.size());
  Colour colour = style.colour;
  auto next = style.colours.begin();
  for (std::size_t i = 0; i < text.size();) {
    for (; next != style.colours.end() && next->first <= i; ++next) colour = next->second;
    layout->letters.push_back({nullptr, {}, nextLetter(text, i), colour});
  }
  std::optional<ArabicText> arabic;
  if (std::ranges::any_of(layout->letters, runsToTheLeft, &Layout::Letter::code))
    arabic.emplace(layout->letters);
  const float end = place(*layout->font, layout->letters);
  layout->carets.reserve(layout->letters.size() + 1);
  for (const auto& letter : layout->letters) layout->carets.push_back(letter.at.x);
  layout->carets.push_back(end);
  breakLines(*layout, style);
  if (arabic) arabic->reorder(*layout);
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
    if (line.first == line.end) continue;
    const auto letters = lettersOf(line, sharp.letters);
    const float room = line.width * scale - place(*sharp.font, letters);
    const Vec start = layout.letters[line.first].at * scale + Vec{indent(style.align, room), middle};
    for (auto& letter : letters) letter.at = letter.at + sharp.font->snapToPixels(start);
  }
  return sharp.letters;
}

}
