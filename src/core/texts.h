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

// One of LANGUAGES for what the device calls its language: a code, a code with a region, or a native name.
std::string_view detectLanguage(std::string_view device);

// Every word the game shows, in the player's language; English where a translation is missing.
class Texts {
 public:
  // Reads `<lang>.json` and `en.json` of the folder: an object of key and text, or key and list of texts.
  Texts(const std::filesystem::path& folder, std::string_view deviceLanguage, std::string_view country);

  const std::string& get(std::string_view key) const;  // an unknown key gives itself, so that a gap is seen
  const std::string& operator[](std::string_view key) const { return get(key); }
  bool has(std::string_view key) const;
  std::string headed(std::string_view key) const;  // with a colon, before which the French leave a blank
  const std::vector<std::string>& list(std::string_view key) const;  // column headings and the like
  std::string number(std::string written) const;                     // 4.5 is 4,5 for all but the English
  std::string percent(int) const;                                    // 50%, 50 % or %50
  std::string percent(const std::string& written) const;
  std::string date(std::string_view written) const;  // 31.12.2024 as the country writes it
  // Level 3; Hungarians and Turks put the number first: 3. szint.
  std::string numbered(std::string_view key, std::int64_t number) const;

  std::string lang;                                  // of the texts and of the dictionary
  std::string langpic;                               // of pictures with lettering: "ru" or "en"
  std::string country;                               // two capitals; "GB" when the device names none
  std::function<void(std::string_view key)> missed;  // somebody has asked for a text that there isn't; once

 private:
  struct Hash {
    using is_transparent = void;
    std::size_t operator()(std::string_view text) const { return std::hash<std::string_view>{}(text); }
  };
  void read(const std::filesystem::path& file);
  std::unordered_map<std::string, std::vector<std::string>, Hash, std::equal_to<>> texts;
  mutable std::unordered_map<std::string, std::string, Hash, std::equal_to<>> gaps;
};

}
