#pragma once
#include <filesystem>
#include <map>
#include <set>
#include <string>
#include <string_view>

#include "problems.h"

namespace content {

// The dictionary's texts in other languages. The tables hold the English text; translations/<language>.tsv
// has a line of English text and translation for each. So a word is translated once, wherever it stands, and
// a text that changes asks for a new translation by itself.
class Translations {
 public:
  Translations(const std::filesystem::path& root, const std::filesystem::path& folder, Problems&);

  // English where there is no translation, so that no column is ever empty.
  const std::string& get(const std::string& english, std::string_view language);

  void lacks(std::string_view language, const std::string& english);  // the game shows it in English

  // Lists, one text a line: those still in English, in this language or with the languages that lack each;
  // and translations that no table needs any more.
  std::string missing(const std::string& language) const;
  std::string missing() const;
  std::string unused() const;

 private:
  struct Line {
    std::string text;
    int number = 0;
    bool isUsed = false;
  };
  using Lines = std::map<std::string, Line, std::less<>>;
  std::map<std::string, Lines, std::less<>> languages;
  std::map<std::string, std::set<std::string>> gaps;  // English text, languages that lack it
  Lines names;                                        // written alike in every language with Latin letters
};

}
