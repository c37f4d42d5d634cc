// Declares the columns of a database table inside its row type.
#pragma once
#include <cstddef>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

// Every row type lists its columns once:
//
//   struct Storage {
//     int id = 0;
//     int capacity = 0, price = 0, time = 0;
//     COLUMNS("storage", capacity, price, time)
//   };
//
// All code that creates, reads and writes the table uses that list. `id` comes first in every table and is not
// repeated. How a member is stored follows from its type:
//   int, std::int64_t, bool            a number
//   float, double                      a number; in the dictionary only
//   std::string                        a text
//   Localised                          a text in twelve columns, <name>_<language>
//   std::array<int, N>                 N numbered columns: skill_1, skill_2 ...
//   vectors and small structs          JSON
#define COLUMNS(table, ...)                                     \
  static constexpr std::string_view TABLE = table;              \
  static constexpr std::string_view COLUMN_LIST = #__VA_ARGS__; \
  template <class Visit>                                        \
  void columns(Visit&& visit) {                                 \
    visit(__VA_ARGS__);                                         \
  }

namespace store {

// A translated text of the dictionary. The game only loads the text in the player's language; the content
// build writes the texts in all languages.
struct Localised {
  std::string text;
  std::vector<std::string> all;  // in the order of core::LANGUAGES; empty in the game
  operator const std::string&() const { return text; }
  bool operator==(const Localised&) const = default;
};

}
