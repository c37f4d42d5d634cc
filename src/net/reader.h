// Typed values out of an answer, with limits:
//   Reader reader(answer);
//   reader.number("id", clan.id, 1).text("name", clan.name).optional().number("flag", clan.flag, 1, 28);
//   if (!reader) log(reader.problem());
// What is missing, of the wrong kind or beyond its limits spoils the reader; the first such field is named.
#pragma once
#include <cstdint>
#include <nlohmann/json.hpp>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "api/text.h"

namespace net {

using api::HIGHEST, api::wholeNumber;

class Reader {
 public:
  explicit Reader(const nlohmann::json& answer);

  Reader& optional() { return isOptional = true, *this; }  // fields from here on may be missing or null
  template <std::integral T>
  Reader& number(std::string_view name, T& to, std::int64_t lowest = -HIGHEST,
                 std::int64_t highest = std::min<std::int64_t>(HIGHEST, std::numeric_limits<T>::max())) {
    if (const auto value = read(name, std::max<std::int64_t>(lowest, std::numeric_limits<T>::min()), highest))
      to = T(*value);
    return *this;
  }
  Reader& text(std::string_view name, std::string& to, std::size_t longest = 200);  // bytes
  Reader& numbers(std::string_view name, std::vector<int>& to, std::size_t most = 100);

  explicit operator bool() const { return fault.empty(); }
  const std::string& problem() const { return fault; }

 private:
  const nlohmann::json* field(std::string_view name);
  std::optional<std::int64_t> read(std::string_view name, std::int64_t lowest, std::int64_t highest);
  void spoil(std::string_view name, std::string_view why);
  const nlohmann::json& answer;
  bool isOptional = false;
  std::string fault;
};

}
