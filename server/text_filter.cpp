#include "server/text_filter.h"

#include <algorithm>
#include <utility>

#include "engine/utf8.h"

namespace server {

namespace {

struct Letter {
  char32_t code;
  std::size_t size;
};

Letter letterAt(std::string_view text) {
  std::size_t size = 0;
  const char32_t code = engine::nextLetter(text, size);
  return {code, size};
}

// Letters and digits that players may use. The game's fonts contain all of them (src/engine/letters.cpp).
bool isLetter(char32_t c) {
  static constexpr std::pair<char32_t, char32_t> LETTERS[] = {
      {'0', '9'},       {'A', 'Z'},       {'a', 'z'},       {0xC0, 0xD6},     {0xD8, 0xF6},
      {0xF8, 0x17F},    {0x1A0, 0x1A1},   {0x1AF, 0x1B0},   {0x218, 0x21B},   {0x386, 0x386},
      {0x388, 0x38A},   {0x38C, 0x38C},   {0x38E, 0x3A1},   {0x3A3, 0x3CE},   {0x400, 0x45F},
      {0x490, 0x491},   {0x620, 0x63F},   {0x641, 0x64A},   {0x660, 0x669},   {0x671, 0x6D3},
      {0xE01, 0xE30},   {0xE32, 0xE33},   {0xE40, 0xE46},   {0xE50, 0xE59},   {0x1EA0, 0x1EF9},
      {0x3041, 0x3094}, {0x30A1, 0x30F6}, {0x30FC, 0x30FC}, {0x3105, 0x3129}, {0x4E00, 0x9FA5},
      {0xAC00, 0xD7A3}};
  return std::ranges::any_of(LETTERS,
                             [c](const auto& range) { return c >= range.first && c <= range.second; });
}

// Thai signs that stand above or below a letter.
bool isMark(char32_t c) { return c == 0xE31 || (c >= 0xE34 && c <= 0xE3A) || (c >= 0xE47 && c <= 0xE4E); }

char32_t smallLetter(char32_t c) {
  const auto within = [c](char32_t first, char32_t last) { return c >= first && c <= last; };
  if (within('A', 'Z') || (within(0xC0, 0xDE) && c != 0xD7) || within(0x391, 0x3A9) || within(0x410, 0x42F))
    return c + 0x20;
  if (within(0x400, 0x40F)) return c + 0x50;
  if (c == 0x130) return 'i';
  if (c == 0x178) return 0xFF;
  // Ranges in which capital and small letters alternate. First those in which the capitals have odd codes.
  if (within(0x139, 0x148) || within(0x179, 0x17E) || c == 0x1AF) return c + c % 2;
  const bool isPaired = (within(0x100, 0x177) && c != 0x131 && c != 0x138) || c == 0x1A0 ||
                        within(0x218, 0x21B) || c == 0x490 || within(0x1EA0, 0x1EF9);
  return isPaired ? c | 1 : c;
}

bool isSign(char32_t c) {
  constexpr std::u32string_view OTHER_SIGNS = U"¡«»¿–—‘’‚“”„…€№،؛؟、。！，：？";
  return (c >= ' ' && c <= '~') || OTHER_SIGNS.find(c) != OTHER_SIGNS.npos;
}

}

// A name consists of letters and digits. Between two of them there may be one sign of BETWEEN. So no name is
// invisible.
bool isValidName(std::string_view name) {
  constexpr std::u32string_view BETWEEN = U" -_.'";
  // A name needs three characters. One with the code SYLLABLES or a higher code counts as two, so 王伟 is long
  // enough.
  constexpr char32_t SYLLABLES = 0x3041;
  std::size_t count = 0, syllables = 0, marks = 0;  // marks: number of Thai signs on the current letter
  bool wasSign = true;
  for (; !name.empty(); ++count) {
    const Letter letter = letterAt(name);
    name.remove_prefix(letter.size);
    if (isMark(letter.code) && !wasSign && ++marks <= 2) continue;
    marks = 0;
    const bool isBetween = letter.code && BETWEEN.find(letter.code) != BETWEEN.npos;
    if (!isLetter(letter.code) && (!isBetween || wasSign)) return false;
    wasSign = isBetween;
    syllables += letter.code >= SYLLABLES;
  }
  return count + syllables >= 3 && count <= 20 && !wasSign;
}

std::string filterText(std::string_view text, std::size_t longest) {
  std::string plain;
  while (!text.empty()) {
    const Letter letter = letterAt(text);
    const std::string_view bytes = text.substr(0, letter.size);
    text.remove_prefix(letter.size);
    const bool isSpace = letter.code == ' ' || letter.code == '\n' || letter.code == '\t';
    if (isSpace ? plain.empty() || plain.back() == ' '
                : !isLetter(letter.code) && !isMark(letter.code) && !isSign(letter.code))
      continue;
    if (plain.size() + bytes.size() > longest) break;
    if (isSpace)
      plain += ' ';
    else
      plain += bytes;
  }
  while (plain.ends_with(' ')) plain.pop_back();
  return plain;
}

std::string foldCase(std::string_view text) {
  std::string small;
  while (!text.empty()) {
    const Letter letter = letterAt(text);
    const char32_t code = smallLetter(letter.code);
    if (code == letter.code) {
      small += text.substr(0, letter.size);
    } else if (code < 0x80) {
      small += char(code);
    } else if (code < 0x800) {
      small += char(0xC0 | code >> 6);
      small += char(0x80 | (code & 0x3F));
    } else {
      small += char(0xE0 | code >> 12);
      small += char(0x80 | (code >> 6 & 0x3F));
      small += char(0x80 | (code & 0x3F));
    }
    text.remove_prefix(letter.size);
  }
  return small;
}

}
