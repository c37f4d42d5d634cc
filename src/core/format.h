#pragma once
#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace core {

constexpr std::int64_t HOUR = 3600, DAY = 24 * HOUR;  // seconds

std::string formatNumber(std::int64_t number, std::string_view separator = ".");  // 1500: 1.500
std::string decimal(double number);          // 0.5, 12: as many digits as it needs, six at most
std::string roman(int number);               // 1 to 109; else the digits
std::string twoDigits(std::int64_t number);  // at least: 7 is 07

struct TimeParts {
  std::string hours, minutes, seconds;  // two digits at least
  std::string text;                     // joined by the separator
};
// full: with hours.
TimeParts formatTime(std::int64_t seconds, std::string_view separator = " ", bool full = false);

// Calendar times are seconds since 1970.
// A zone tells how many seconds east of UTC the player's clock is then.
using Zone = std::function<int(std::int64_t)>;
inline int utc(std::int64_t) { return 0; }
// Any separators; noon of that day.
std::optional<std::int64_t> parseDate(std::string_view dayMonthYear, const Zone&);
std::optional<std::int64_t> parseDateTime(std::string_view text, const Zone&);  // "2024-12-31 18:00:00"
struct DateText {
  std::string time, date;  // 18.00.00 and 31.12.2024
};
DateText formatDate(std::int64_t seconds, const Zone&);

// "Collect # of ## in @three days@": a run of k "#" takes value k, words between "@" belong to colour group
// k, where k counts the opening "@". The marks themselves vanish.
struct MarkedText {
  struct Part {
    std::string words;
    int group;
  };
  std::string text;
  std::vector<Part> groups;
};
MarkedText formatText(std::string_view text, std::span<const std::string> values = {});

// A text as translators write it, cut into words to be set one by one.
// "##N" breaks the line, "##<" pulls the next word to the last one.
// A placeholder is a word of its own ("##1", "#", "##BOXES##"); its value stays one word, spaces or not.
struct Word {
  enum Kind { plain, replaced, lineBreak, pullBack } kind = plain;
  std::string text;
  bool operator==(const Word&) const = default;
};
struct Placeholder {
  std::string_view mark;
  std::string value;
};
// The first such mark becomes the value.
std::string fill(std::string text, std::string_view mark, std::string_view value);
std::vector<Word> richText(std::string_view text, std::span<const Placeholder> = {});

std::string lowerCase(std::string_view ascii);

}
