/*
 * Compares the marks in a translation with those in its English text, and prepares French texts
 * for print. compareMarks() counts the marks of both texts, returns the first difference it meets,
 * and then refuses a translation that looksLikeList(). typeset() replaces only apostrophes and
 * spaces, so the marks are the same before and after it.
 */
#include <algorithm>
#include <map>

#include "marks.h"

namespace content {

namespace {

// Counts each mark. Of a coloured @word@, counts only the @ signs, because the word is translated. Skips ##N
// (a line break) and ##<, because each language puts them elsewhere.
std::map<std::string, int> marks(const std::string& text) {
  std::map<std::string, int> found;
  for (std::size_t i = 0; i < text.size();) {
    if (text[i] == '@') {
      std::size_t end = text.find_first_not_of('@', i);
      if (end == std::string::npos) end = text.size();
      ++found[text.substr(i, end - i)];
      i = end;
    } else if (text[i] == '#') {
      // Takes the # signs, the name after them and the # signs that close it as one mark. In "##1
      // gold" the space ends the mark "##1", but "##1st" is a single mark.
      std::size_t end = text.find_first_not_of('#', i);
      if (end == std::string::npos) end = text.size();
      while (end < text.size() &&
             (std::isalnum(static_cast<unsigned char>(text[end])) || text[end] == '_' || text[end] == '<'))
        ++end;
      while (end < text.size() && text[end] == '#') ++end;
      std::string mark = text.substr(i, end - i);
      std::string word = mark;
      word.erase(std::remove(word.begin(), word.end(), '#'), word.end());
      if (word != "N" && word != "<") ++found[mark];
      i = end;
    } else {
      ++i;
    }
  }
  return found;
}

}

std::string compareMarks(const std::string& english, const std::string& translation) {
  const auto wanted = marks(english), found = marks(translation);
  for (const auto& [mark, times] : wanted)
    if (const auto other = found.find(mark); other == found.end() || other->second != times)
      return "the mark " + mark + " of \"" + english + "\" is missing or stands there too often";
  // Wrong counts were found above, so this looks only for marks that the English text lacks.
  for (const auto& [mark, times] : found)
    if (!wanted.contains(mark)) return "the mark " + mark + " isn't in \"" + english + "\"";
  if (looksLikeList(translation)) return "a text in brackets would be read as a list";
  return {};
}

std::string typeset(std::string_view language, const std::string& text) {
  if (language != "fr") return text;
  std::string result;
  for (std::size_t i = 0, word = 0; i < text.size(); ++i) {
    // `word` is where the current word starts. In "Prix !" that word has no mark, so the space is
    // replaced; in "##1 !" it has one before i, so the space stays.
    const bool isBefore = text[i] == ' ' && i + 1 < text.size() &&
                          std::string_view("!?:;").find(text[i + 1]) != std::string_view::npos;
    if (text[i] == '\'')
      result += "\u2019";
    else if (isBefore && text.find_first_of("#@", word) >= i)
      result += "\u00a0";
    else
      result += text[i];
    if (text[i] == ' ') word = i + 1;
  }
  return result;
}

bool looksLikeList(const std::string& text) {
  // front() and back() need at least one character.
  return !text.empty() &&
         ((text.front() == '[' && text.back() == ']') || (text.front() == '{' && text.back() == '}'));
}

}
