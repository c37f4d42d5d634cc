/*
 * Splits UTF-8 into letters. letters() and part() both walk through the text with nextLetter(), so
 * they agree on what counts as one letter, broken bytes included; cut() only looks for the start
 * of a letter.
 */
#include "engine/utf8.h"

namespace engine {

char32_t nextLetter(std::string_view text, std::size_t& at) {
  // LEAST[n]: the smallest letter that needs n bytes after the first.
  constexpr char32_t BROKEN = 0xFFFD, LEAST[] = {0, 0x80, 0x800, 0x10000};
  const auto first = static_cast<unsigned char>(text[at++]);
  if (first < 0x80) return first;
  const int more = first >> 5 == 6 ? 1 : first >> 4 == 14 ? 2 : first >> 3 == 30 ? 3 : 0;
  if (!more) return BROKEN;
  // Keeps the data bits of the first byte: for 0xE2, `more` is 2, the mask 0x0F and the result 2.
  char32_t letter = first & (0x3F >> more);
  std::size_t next = at;
  for (int i = 0; i < more; ++i, ++next) {
    if (next >= text.size() || (text[next] & 0xC0) != 0x80) return BROKEN;
    letter = letter << 6 | (text[next] & 0x3F);
  }
  if (letter < LEAST[more] || letter > 0x10FFFF) return BROKEN;
  // Until here `at` is just after the first byte, so a broken sequence costs one byte and reading
  // resumes at the next.
  at = next;
  return letter;
}

int letters(std::string_view text) {
  int count = 0;
  for (std::size_t i = 0; i < text.size(); ++count) nextLetter(text, i);
  return count;
}

std::string_view part(std::string_view text, int first, int count) {
  std::size_t start = 0;
  while (first-- > 0 && start < text.size()) nextLetter(text, start);
  std::size_t end = count < 0 ? text.size() : start;
  while (count-- > 0 && end < text.size()) nextLetter(text, end);
  return text.substr(start, end - start);
}

std::string_view cut(std::string_view text, std::size_t bytes) {
  if (bytes >= text.size()) return text;
  while (bytes > 0 && (text[bytes] & 0xc0) == 0x80) --bytes;
  return text.substr(0, bytes);
}

}
