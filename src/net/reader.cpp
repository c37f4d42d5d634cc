#include "net/reader.h"

namespace net {

using nlohmann::json;

Reader::Reader(const json& answer) : answer(answer) {
  if (!answer.is_object()) fault = "is no record";
}

void Reader::spoil(std::string_view name, std::string_view why) {
  if (fault.empty()) fault = std::string(name) + ' ' + std::string(why);
}

const json* Reader::field(std::string_view name) {
  if (!answer.is_object()) return nullptr;
  const auto found = answer.find(name);
  if (found != answer.end() && !found->is_null()) return &*found;
  if (!isOptional) spoil(name, "is missing");
  return nullptr;
}

std::optional<std::int64_t> Reader::read(std::string_view name, std::int64_t lowest, std::int64_t highest) {
  const json* value = field(name);
  if (!value) return {};
  const auto number = wholeNumber(*value);
  if (!number)
    spoil(name, "is no whole number");
  else if (*number < lowest || *number > highest)
    spoil(name, "is beyond all limits");
  else
    return number;
  return {};
}

Reader& Reader::text(std::string_view name, std::string& to, std::size_t longest) {
  const json* value = field(name);
  if (!value) return *this;
  if (!value->is_string())
    spoil(name, "is no text");
  else if (value->get_ref<const std::string&>().size() > longest)
    spoil(name, "is too long");
  else
    to = value->get<std::string>();
  return *this;
}

Reader& Reader::numbers(std::string_view name, std::vector<int>& to, std::size_t most) {
  const json* list = field(name);
  if (!list) return *this;
  if (!list->is_array() || list->size() > most) {
    spoil(name, "is no list of sound length");
    return *this;
  }
  std::vector<int> read;
  for (const json& entry : *list) {
    const auto number = wholeNumber(entry);
    if (!number || std::abs(*number) > 1'000'000'000) {
      spoil(name, "holds something else than numbers");
      return *this;
    }
    read.push_back(int(*number));
  }
  to = std::move(read);
  return *this;
}

}
