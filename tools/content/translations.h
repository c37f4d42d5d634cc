#pragma once
#include <filesystem>
#include <map>
#include <set>
#include <string>
#include <string_view>

#include "problems.h"

namespace content {

// Translations of the dictionary's texts. The tables contain the English texts; translations/<language>.tsv
// has a line for each, with its translation. So each text is translated once, and a changed text needs a new
// translation.
class Translations {
 public:
  Translations(const std::filesystem::path& root, const std::filesystem::path& folder, Problems&);

  // The English text if there is no translation, so that no column is empty.
  const std::string& get(const std::string& english, std::string_view language);

  void lacks(std::string_view language, const std::string& english);  // notes a missing translation

  // Lists with a text on each line. missing(): texts without a translation into this language, or into any
  // language. unused(): translations that no table needs.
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
  std::map<std::string, std::set<std::string>> gaps;  // English text, and the languages without a translation
  Lines names;                                        // the same in all languages with Latin letters
};

}
