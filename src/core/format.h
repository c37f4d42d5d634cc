// Formats numbers, times and dates, and splits translated texts into words and placeholders.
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
std::string decimal(double number);          // 0.5, 12: at most six decimal places
std::string roman(int number);               // 1 to 109; other numbers stay as digits
std::string twoDigits(std::int64_t number);  // 7 is 07; longer numbers stay

struct TimeParts {
  std::string hours, minutes, seconds;  // with at least two digits
  std::string text;                     // joined by the separator
};
// Without hours, the minutes can exceed 59.
TimeParts formatTime(std::int64_t seconds, std::string_view separator = " ", bool withHours = false);
std::string clockText(std::int64_t seconds);  // "59:59", from an hour on "01:00:00"

// Calendar times are seconds since 1970. A Zone returns the offset of the player's clock from UTC at such a
// time, in seconds.
using Zone = std::function<int(std::int64_t)>;
inline int utc(std::int64_t) { return 0; }
// Accepts any separators. Returns noon of that day.
std::optional<std::int64_t> parseDate(std::string_view dayMonthYear, const Zone&);
// Reads "2024-12-31 18:00:00", or only the date.
std::optional<std::int64_t> parseDateTime(std::string_view text, const Zone&);
struct DateText {
  std::string time, date;  // 18.00.00 and 31.12.2024
};
DateText formatDate(std::int64_t seconds, const Zone&);

// A word of a translated text. richText() splits the text at its spaces. The word "##N" (with the letter N)
// breaks the line, and "##<" joins the next word to the previous one. A placeholder, such as "##1" or
// "##BOXES##", becomes one word with its value, even if the value contains spaces.
struct Word {
  enum Kind { plain, replaced, lineBreak, pullBack } kind = plain;
  std::string text;
  bool operator==(const Word&) const = default;
};
struct Placeholder {
  std::string_view mark;
  std::string value;
};
// Replaces the first `mark` in the text by the value.
std::string fill(std::string text, std::string_view mark, std::string_view value);
std::vector<Word> richText(std::string_view text, std::span<const Placeholder> = {});

std::string lowerCase(std::string_view ascii);

}
