// The texts of the game in the player's language.
#pragma once
#include <array>
#include <filesystem>
#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace core {

constexpr std::array<std::string_view, 12> LANGUAGES = {"ru", "pl", "de", "es", "it", "pt",
                                                        "nl", "cs", "tr", "fr", "hu", "en"};

// Finds the LANGUAGES entry for the device's language: a code such as "de" or "de-AT". The default is English.
std::string_view detectLanguage(std::string_view device);

// Missing translations are shown in English.
class Texts {
 public:
  // Reads `en.json` and the file of the player's language, such as `de.json`. Each file contains a text or a
  // list of texts for each key. Throws if `en.json` can't be read.
  Texts(const std::filesystem::path& folder, std::string_view deviceLanguage, std::string_view country);

  const std::string& get(std::string_view key) const;  // an unknown key returns itself, so that it is noticed
  const std::string& operator[](std::string_view key) const { return get(key); }
  bool has(std::string_view key) const;
  std::string withColon(std::string_view key) const;                 // the text and a colon
  std::string colon() const;                                         // French has a space before it
  const std::vector<std::string>& list(std::string_view key) const;  // column headings and the like
  std::string number(std::string written) const;                     // 4.5 is 4,5 except in English
  std::string percent(int) const;                                    // 50%, 50 % or %50
  std::string percent(const std::string& written) const;
  std::string skillBonus(int skill, double) const;   // +1.5%, but +3 for a number of planes
  std::string date(std::string_view written) const;  // 31.12.2024 is 31/12/2024 in British English
  // "Level 3". In Hungarian and Turkish the number comes first: "3. szint".
  std::string numbered(std::string_view key, std::int64_t number) const;

  std::string language;         // of the texts and of the dictionary
  std::string pictureLanguage;  // suffix of pictures that contain text: "ru" or "en"
  std::string country;          // two letters, such as "DE"; "GB" if the device doesn't tell
  std::function<void(std::string_view key)> reportMissing;  // called once for each missing key

 private:
  struct Hash {
    using is_transparent = void;
    std::size_t operator()(std::string_view text) const { return std::hash<std::string_view>{}(text); }
  };
  bool read(const std::filesystem::path& file);
  std::unordered_map<std::string, std::vector<std::string>, Hash, std::equal_to<>> texts;
  mutable std::unordered_map<std::string, std::string, Hash, std::equal_to<>> missingTexts;
};

}
