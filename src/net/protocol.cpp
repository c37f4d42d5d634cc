#include "net/protocol.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <nlohmann/json.hpp>
#include <random>

#include "engine/files.h"

namespace net {

namespace {
constexpr std::size_t MOST_FIELDS = 200;
constexpr int DEEPEST = 32;

int hexDigit(char c) {
  if (c >= '0' && c <= '9') return c - '0';
  if (c >= 'a' && c <= 'f') return c - 'a' + 10;
  if (c >= 'A' && c <= 'F') return c - 'A' + 10;
  return -1;
}

std::string decoded(std::string_view text) {
  std::string out;
  out.reserve(text.size());
  for (std::size_t i = 0; i < text.size(); ++i) {
    const int high = text[i] == '%' && i + 2 < text.size() ? hexDigit(text[i + 1]) : -1,
              low = high >= 0 ? hexDigit(text[i + 2]) : -1;
    if (low >= 0) {
      out += char(high * 16 + low);
      i += 2;
    } else {
      out += text[i] == '+' ? ' ' : text[i];
    }
  }
  return out;
}

int depthOf(std::string_view json) {
  int depth = 0, deepest = 0;
  bool inText = false;
  for (std::size_t i = 0; i < json.size(); ++i) {
    const char c = json[i];
    if (inText) {
      if (c == '\\')
        ++i;
      else if (c == '"')
        inText = false;
    } else if (c == '"') {
      inText = true;
    } else if (c == '[' || c == '{') {
      deepest = std::max(deepest, ++depth);
    } else if (c == ']' || c == '}') {
      --depth;
    }
  }
  return deepest;
}
}

bool isAction(std::string_view name) { return std::binary_search(ACTIONS.begin(), ACTIONS.end(), name); }

std::string urlEncode(std::string_view text) {
  constexpr char DIGITS[] = "0123456789ABCDEF";
  std::string out;
  out.reserve(text.size() + text.size() / 2);
  for (const char c : text) {
    const auto byte = static_cast<unsigned char>(c);
    if ((c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'))
      out += c;
    else if (c == ' ')
      out += '+';
    else if (c == '\n')
      out += "%0D%0A";
    else
      (out += '%', out += DIGITS[byte >> 4]) += DIGITS[byte & 15];
  }
  return out;
}

Form& Form::add(std::string_view name, std::string_view value) {
  if (!all.empty()) all += '&';
  all.append(name) += '=';
  all += urlEncode(value);
  return *this;
}

std::optional<Fields> parseForm(std::string_view text) {
  Fields fields;
  std::size_t count = 0;
  while (!text.empty()) {
    const std::string_view pair = text.substr(0, text.find('&'));
    text.remove_prefix(std::min(pair.size() + 1, text.size()));
    if (pair.empty()) continue;
    if (++count > MOST_FIELDS) return {};
    const std::string_view name = pair.substr(0, pair.find('='));
    fields[decoded(name)] = decoded(pair.substr(std::min(name.size() + 1, pair.size())));
  }
  return fields;
}

std::optional<nlohmann::json> parseJson(std::string_view text, std::size_t longest) {
  if (text.size() > longest || depthOf(text) > DEEPEST) return {};
  nlohmann::json value = nlohmann::json::parse(text, nullptr, false);
  if (value.is_discarded()) return {};
  return value;
}

namespace {
constexpr std::string_view NUMBER = "auth_number=", HASH = "&auth_hash=";
constexpr std::size_t DIGITS = 32;

std::string digestOf(std::string_view form, std::string_view key, std::string_view number,
                     std::string_view date, std::string_view player) {
  std::string hashed(number);
  hashed.append(date).append(player);
  return engine::hmacMd5Hex(std::string(key) + hashed, hashed.append(form));
}
}

std::string signForm(std::string form, std::string_view key, std::int64_t number, std::string_view date,
                     std::int64_t player) {
  const std::size_t place = form.find(UNSIGNED);
  if (place == std::string::npos) return form;
  const std::string digits = std::to_string(number);
  form.insert(place + NUMBER.size(), digits);
  const std::string digest = digestOf(form, key, digits, date, std::to_string(player));
  form.insert(place + NUMBER.size() + digits.size() + HASH.size(), digest);
  return form;
}

bool isSigned(std::string_view form, std::string_view key, std::string_view date) {
  // Values are encoded, so the names of fields stand nowhere else.
  const auto field = [&](std::string_view name) {
    const std::size_t place = form.find('&' + std::string(name));
    if (place == std::string_view::npos) return std::string_view();
    const std::string_view value = form.substr(place + 1 + name.size());
    return value.substr(0, value.find('&'));
  };
  const std::string_view given = field("auth_hash=");
  if (given.size() != DIGITS) return false;
  const auto place = std::size_t(given.data() - form.data());
  std::string unsignedForm(form.substr(0, place));
  unsignedForm += form.substr(place + DIGITS);
  const std::string digest = digestOf(unsignedForm, key, field(NUMBER), date, field("id="));
  unsigned char difference = 0;  // all digits are compared, so that the time taken tells nothing
  for (std::size_t i = 0; i < DIGITS; ++i) difference |= (unsigned char)(digest[i] ^ given[i]);
  return difference == 0;
}

std::string deliveryHash(std::string_view key, std::string_view amounts, const Owners& owners) {
  const std::string ids =
      std::to_string(owners.id) + ' ' + std::to_string(owners.gc) + ' ' + std::to_string(owners.gp);
  return engine::hmacMd5Hex(std::string(key) + ids, std::string(amounts) + ' ' + ids);
}

std::string isoDate(std::int64_t localSeconds) {
  const std::chrono::year_month_day day{
      std::chrono::floor<std::chrono::days>(std::chrono::sys_seconds(std::chrono::seconds(localSeconds)))};
  char text[32];
  std::snprintf(text, sizeof text, "%04d-%02u-%02u", int(day.year()), unsigned(day.month()),
                unsigned(day.day()));
  return text;
}

std::optional<Access> readAccess(const std::filesystem::path& file) {
  const auto text = engine::readFile(file);
  const auto json = text ? parseJson(*text) : std::nullopt;
  if (!json || !json->is_object()) return {};
  const auto field = [&](const char* name) {
    const auto found = json->find(name);
    return found != json->end() && found->is_string() ? found->get<std::string>() : std::string();
  };
  Access access{.address = field("address"),
                .requestKey = field("request_key"),
                .deliveryKey = field("delivery_key"),
                .deliveryOverride = field("delivery_override"),
                .server = field("server")};
  if (access.server.empty())
    access.server = engine::hmacMd5Hex("server", access.requestKey);  // an older file
  if (const auto tester = json->find("tester"); tester != json->end() && tester->is_number_integer())
    access.tester = tester->get<std::int64_t>();
  access.relay = field("relay");
  if (const auto port = json->find("relay_port"); port != json->end() && port->is_number_integer())
    access.relayPort = int(std::clamp<std::int64_t>(*port, 0, 65'535));
  while (access.address.ends_with('/')) access.address.pop_back();
  if (!access.address.starts_with("http://") && !access.address.starts_with("https://")) return {};
  return access;
}

bool writeAccess(const std::filesystem::path& file, const Access& access) {
  const nlohmann::json json{{"address", access.address},
                            {"request_key", access.requestKey},
                            {"delivery_key", access.deliveryKey},
                            {"server", access.server},
                            {"delivery_override", access.deliveryOverride},
                            {"relay", access.relay},
                            {"relay_port", access.relayPort},
                            {"tester", access.tester}};
  return engine::writePrivateFile(file, json.dump(2) + "\n");
}

std::string newKey() {
  std::random_device chance;  // the system's own source
  std::string key;
  for (int i = 0; i < 4; ++i) {
    char part[9];
    std::snprintf(part, sizeof part, "%08x", unsigned(chance()));
    key += part;
  }
  return key;
}

}
