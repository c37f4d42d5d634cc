#include "server/letters.h"

namespace server {

namespace {

struct Letter {
  char32_t code = 0;  // 0: the text is broken here
  std::size_t size = 1;
};

Letter letterAt(std::string_view text) {  // UTF-8
  const auto first = static_cast<unsigned char>(text.front());
  const std::size_t size = first < 0x80       ? 1
                           : first >> 5 == 6  ? 2
                           : first >> 4 == 14 ? 3
                           : first >> 3 == 30 ? 4
                                              : 0;
  if (!size || size > text.size()) return {};
  char32_t code = size > 1 ? first & (0x7F >> size) : first;
  for (std::size_t i = 1; i < size; ++i) {
    const auto next = static_cast<unsigned char>(text[i]);
    if (next >> 6 != 2) return {};
    code = code << 6 | (next & 0x3F);
  }
  constexpr char32_t LEAST[] = {0, 0, 0x80, 0x800, 0x10000};
  return code < LEAST[size] ? Letter{} : Letter{code, size};
}

// Those that the game's fonts can draw.
bool isLetter(char32_t c) {
  return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') ||
         (c >= 0xC0 && c <= 0x17F && c != 0xD7 && c != 0xF7) || (c >= 0x218 && c <= 0x21B) ||
         (c >= 0x400 && c <= 0x45F) || c == 0x490 || c == 0x491;
}

bool isSign(char32_t c) {
  constexpr std::u32string_view MORE = U"¡«»¿–—‘’‚“”„…€№";
  return (c >= ' ' && c <= '~' && c != '#' && c != '@') || MORE.find(c) != MORE.npos;
}

}

// Letters and digits, and single signs between them, so it is never empty to the eye.
bool isGoodName(std::string_view name) {
  constexpr std::u32string_view BETWEEN = U" -_.'";
  std::size_t count = 0;
  bool wasSign = true;
  for (; !name.empty(); ++count) {
    const Letter letter = letterAt(name);
    name.remove_prefix(letter.size);
    const bool isBetween = letter.code && BETWEEN.find(letter.code) != BETWEEN.npos;
    if (!isLetter(letter.code) && (!isBetween || wasSign)) return false;
    wasSign = isBetween;
  }
  return count >= 3 && count <= 20 && !wasSign;
}

std::string plainText(std::string_view text, std::size_t longest) {
  std::string plain;
  while (!text.empty()) {
    const Letter letter = letterAt(text);
    const std::string_view bytes = text.substr(0, letter.size);
    text.remove_prefix(letter.size);
    const bool isSpace = letter.code == ' ' || letter.code == '\n' || letter.code == '\t';
    if (isSpace ? plain.empty() || plain.back() == ' ' : !isLetter(letter.code) && !isSign(letter.code))
      continue;
    if (plain.size() + bytes.size() > longest) break;
    isSpace ? plain += ' ' : plain += bytes;
  }
  while (plain.ends_with(' ')) plain.pop_back();
  return plain;
}

}
