/*
 * Turns numbers, durations and calendar times into text, and splits dates and translated texts
 * into their parts. Both date parsers collect digits with numbersIn() and leave the calendar check
 * and the step from local time to UTC to toSeconds(); formatDate() goes the opposite way. The
 * functions keep no state between calls.
 */
#include "core/format.h"

#include <algorithm>
#include <chrono>
#include <cstdio>

namespace core {

namespace {

bool isDigit(char c) { return c >= '0' && c <= '9'; }

// The numbers in a text, at most `count`. Only the first six digits of a number count, so that it can't
// overflow.
std::vector<int> numbersIn(std::string_view text, std::size_t count) {
  std::vector<int> numbers;
  for (std::size_t i = 0; i < text.size() && numbers.size() < count; ++i) {
    if (!isDigit(text[i])) continue;
    int number = 0;
    // Digits after the sixth are skipped but still consumed, so 1234567 gives 123456 and not a
    // second number 7.
    for (; i < text.size() && isDigit(text[i]); ++i)
      if (number < 100'000) number = number * 10 + text[i] - '0';
    numbers.push_back(number);
  }
  return numbers;
}

std::optional<std::int64_t> toSeconds(int year, int month, int day, int secondOfDay, const Zone& zone) {
  const std::chrono::year_month_day date{std::chrono::year(year), std::chrono::month(unsigned(month)),
                                         std::chrono::day(unsigned(day))};
  // Refuses days that the calendar doesn't have, such as 30 February.
  if (!date.ok()) return {};
  const std::int64_t local =
      std::int64_t(std::chrono::sys_days(date).time_since_epoch().count()) * DAY + secondOfDay;
  // zone() expects a time in UTC. For a local time, its answer can be wrong when summer time begins or ends,
  // so the first result is only a guess.
  const std::int64_t guess = local - zone(local);
  return local - zone(guess);
}

}

std::string formatNumber(std::int64_t number, std::string_view separator) {
  std::string digits = std::to_string(number < 0 ? -number : number);
  // Working from the right keeps the remaining positions valid: 1234567 becomes 1234.567, then
  // 1.234.567. The loop ends before 0, so 123 gets no leading separator.
  for (std::ptrdiff_t at = std::ptrdiff_t(digits.size()) - 3; at > 0; at -= 3)
    digits.insert(std::size_t(at), separator);
  return number < 0 ? "-" + digits : digits;
}

std::string twoDigits(std::int64_t number) {
  const std::string text = std::to_string(number);
  return text.size() < 2 ? "0" + text : text;
}

std::string decimal(double number) {
  std::string text = std::to_string(number);
  // The text has six decimal places here, so the zeros of 100.000000 are cut only as far as the
  // point, and 100 keeps its own.
  text.erase(text.find_last_not_of('0') + 1);
  if (text.back() == '.') text.pop_back();
  return text;
}

std::string roman(int number) {
  if (number < 1 || number > 109) return std::to_string(number);
  static constexpr std::pair<int, std::string_view> NUMERALS[] = {
      {100, "C"}, {90, "XC"}, {50, "L"}, {40, "XL"}, {10, "X"}, {9, "IX"}, {5, "V"}, {4, "IV"}, {1, "I"}};
  std::string text;
  // Works only with the values in falling order and with pairs such as XC among them: 94 takes XC,
  // then IV.
  for (const auto& [value, numeral] : NUMERALS)
    for (; number >= value; number -= value) text += numeral;
  return text;
}

TimeParts formatTime(std::int64_t seconds, std::string_view separator, bool withHours) {
  // A countdown that has run out shows zeros instead of negative parts.
  seconds = std::max<std::int64_t>(seconds, 0);
  TimeParts parts;
  if (withHours) parts.hours = twoDigits(seconds / 3600);
  // 3725 seconds give 02 minutes beside 01 hours, but 62 minutes without hours.
  parts.minutes = twoDigits(withHours ? seconds / 60 % 60 : seconds / 60);
  parts.seconds = twoDigits(seconds % 60);
  if (withHours) parts.text.append(parts.hours).append(separator);
  parts.text.append(parts.minutes).append(separator).append(parts.seconds);
  return parts;
}

std::string clockText(std::int64_t seconds) { return formatTime(seconds, ":", seconds >= HOUR).text; }

std::optional<std::int64_t> parseDate(std::string_view text, const Zone& zone) {
  const std::vector<int> numbers = numbersIn(text, 3);
  if (numbers.size() < 3) return {};
  return toSeconds(numbers[2], numbers[1], numbers[0], 12 * 3600, zone);
}

std::optional<std::int64_t> parseDateTime(std::string_view text, const Zone& zone) {
  std::vector<int> numbers = numbersIn(text, 6);
  if (numbers.size() < 3) return {};
  // Missing parts of the time become 0, so a date alone means midnight, while parseDate() gives
  // noon.
  numbers.resize(6);
  if (numbers[3] > 23 || numbers[4] > 59 || numbers[5] > 59) return {};
  return toSeconds(numbers[0], numbers[1], numbers[2], numbers[3] * 3600 + numbers[4] * 60 + numbers[5],
                   zone);
}

DateText formatDate(std::int64_t seconds, const Zone& zone) {
  const std::int64_t local = seconds + zone(seconds);
  // Rounds days down, also before 1970: -1 gives day -1 and second 86399, which is 23.59.59. Plain
  // division would give day 0 and a negative second.
  const std::int64_t days = local >= 0 ? local / DAY : (local - DAY + 1) / DAY, second = local - days * DAY;
  const std::chrono::year_month_day date{std::chrono::sys_days(std::chrono::days(days))};
  const TimeParts time = formatTime(second, ".", true);
  return {time.text, twoDigits(unsigned(date.day())) + "." + twoDigits(unsigned(date.month())) + "." +
                         std::to_string(int(date.year()))};
}

std::string fill(std::string text, std::string_view mark, std::string_view value) {
  if (const auto at = text.find(mark); at != std::string::npos) text.replace(at, mark.size(), value);
  return text;
}

std::vector<Word> richText(std::string_view text, std::span<const Placeholder> placeholders) {
  std::vector<Word> words;
  while (true) {
    const std::size_t start = text.find_first_not_of(' ');
    if (start == std::string_view::npos) return words;
    // The last word has no space after it; the minimum then turns `npos` into the end of the text.
    const std::size_t end = std::min(text.find(' ', start), text.size());
    const std::string_view word = text.substr(start, end - start);
    text.remove_prefix(end);

    // A mark must be the whole word: "##1," with a comma stays plain text.
    const auto value = std::find_if(placeholders.begin(), placeholders.end(),
                                    [&](const Placeholder& placeholder) { return placeholder.mark == word; });
    // These marks are tested before the result of the search is used, so a placeholder can't
    // redefine them.
    if (word == "#N#" || word == "##N##" || word == "##N")
      words.push_back({Word::lineBreak, {}});
    else if (word == "#<#" || word == "##<##" || word == "##<")
      words.push_back({Word::pullBack, {}});
    else if (value != placeholders.end())
      words.push_back({Word::replaced, value->value});
    else
      words.push_back({Word::plain, std::string(word)});
  }
}

std::string lowerCase(std::string_view ascii) {
  std::string lower(ascii);
  // Bytes outside A to Z stay unchanged, so other letters in UTF-8 remain intact but keep their
  // case.
  for (char& c : lower)
    if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
  return lower;
}

}
