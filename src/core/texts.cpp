#include "core/texts.h"

#include <algorithm>
#include <cmath>
#include <fstream>
#include <nlohmann/json.hpp>
#include <stdexcept>

#include "core/format.h"
#include "core/skills.h"

namespace core {

std::string_view detectLanguage(std::string_view device) {
  // Ukrainian and Belarusian players get Russian texts. Some devices return a language's name instead of its
  // code. The name of Belarusian ends with an invisible mark.
  for (std::string_view name :
       {"русский", "Русский", "Беларуская\u202C", "українська", "Українська", "uk", "be"})
    if (device == name) return "ru";
  const auto language = std::find(LANGUAGES.begin(), LANGUAGES.end(), device.substr(0, 2));
  return language == LANGUAGES.end() ? "en" : *language;
}

Texts::Texts(const std::filesystem::path& folder, std::string_view deviceLanguage, std::string_view country)
    : language(detectLanguage(deviceLanguage)),
      pictureLanguage(language == "ru" ? "ru" : "en"),
      country(country.empty() ? "GB" : std::string(country)) {
  if (const auto english = folder / "en.json"; !read(english))
    throw std::runtime_error(english.string() + " can't be read");
  if (language != "en") read(folder / (language + ".json"));
}

bool Texts::read(const std::filesystem::path& file) {
  std::ifstream stream(file);
  const auto all = nlohmann::json::parse(stream, nullptr, false);
  if (!all.is_object()) return false;
  for (const auto& [key, value] : all.items()) {
    std::vector<std::string> list;
    if (value.is_string()) list.push_back(value.get<std::string>());
    if (value.is_array())
      for (const auto& item : value)
        if (item.is_string()) list.push_back(item.get<std::string>());
    if (!list.empty()) texts[key] = std::move(list);
  }
  return true;
}

bool Texts::has(std::string_view key) const { return texts.find(key) != texts.end(); }

const std::string& Texts::get(std::string_view key) const {
  if (const auto text = texts.find(key); text != texts.end()) return text->second.front();
  const auto [missing, isNew] = missingTexts.try_emplace(std::string(key), key);
  if (isNew && reportMissing) reportMissing(key);
  return missing->second;
}

std::string Texts::withColon(std::string_view key) const { return get(key) + colon(); }

std::string Texts::colon() const { return language == "fr" ? "\u00a0:" : ":"; }

std::string Texts::numbered(std::string_view key, std::int64_t number) const {
  const std::string digits = std::to_string(number);
  if (language == "hu" || language == "tr") return digits + ". " + lowerCase(get(key));
  return get(key) + ' ' + digits;
}

std::string Texts::number(std::string written) const {
  if (language != "en") std::ranges::replace(written, '.', ',');
  return written;
}

std::string Texts::percent(int number) const { return percent(std::to_string(number)); }

std::string Texts::percent(const std::string& written) const {
  if (language == "tr") return '%' + written;
  for (const std::string_view apart : {"cs", "de", "es", "fr", "ru"})
    if (language == apart) return written + "\u00a0%";
  return written + '%';
}

std::string Texts::skillBonus(int skill, double value) const {
  const std::string size = number(decimal(std::abs(value)));
  const bool isCount = core::skill(skill).figure == Skill::number;
  return (value < 0 ? "-" : "+") + (isCount ? size : percent(size));
}

std::string Texts::date(std::string_view written) const {
  const std::string day(written.substr(0, 2)), month(written.substr(3, 2)), year(written.substr(6));
  if (language == "hu") return year + ". " + month + ". " + day + '.';
  if (language == "en" && country == "US") return month + '/' + day + '/' + year;
  const auto plain = [](const std::string& number) { return number.substr(number.starts_with('0')); };
  if (language == "cs") return plain(day) + ".\u00a0" + plain(month) + ".\u00a0" + year;
  std::string date(written);
  if (language == "nl") std::ranges::replace(date, '.', '-');
  for (const std::string_view slashed : {"en", "fr", "es", "it", "pt"})
    if (language == slashed) std::ranges::replace(date, '.', '/');
  return date;
}

const std::vector<std::string>& Texts::list(std::string_view key) const {
  static const std::vector<std::string> none;
  const auto text = texts.find(key);
  return text == texts.end() ? none : text->second;
}

}
