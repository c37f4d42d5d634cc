// What bots say in the chat, from the game's texts.
#pragma once
#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace server {

class BotPhrases {
 public:
  explicit BotPhrases(std::filesystem::path textsFolder = {}) : folder(std::move(textsFolder)) {}
  // Returns English phrases if the game doesn't have the language. Empty if the texts are missing.
  const std::vector<std::string>& in(std::string_view language);

 private:
  std::filesystem::path folder;
  std::map<std::string, std::vector<std::string>, std::less<>> byLanguage;
};

}
