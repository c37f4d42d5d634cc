/*
 * Defines what both ends of a connection must compute alike: signed forms, upload forms, delivery
 * hashes and dates, and also the file with the access data. signForm() fills a number and a digest
 * into a form, and isSigned() cuts the digest out and computes it again. Both use Signed, so they
 * hash the same sequence of bytes. readAccess() and writeAccess() convert between Access and JSON,
 * and newKey() makes random keys.
 */
#include "net/protocol.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <nlohmann/json.hpp>
#include <random>

#include "core/format.h"
#include "engine/files.h"

namespace net {

namespace {
// signForm() derives its insertion points from the lengths of these two, so they must agree with
// the layout of UNSIGNED.
constexpr std::string_view NUMBER = "auth_number=", HASH = "&auth_hash=";
constexpr std::size_t DIGITS = 32;

// The input of a digest: the key, the signed values and the request's form. They share one string, so that a
// long form is copied only once.
struct Signed {
  // The text is laid out as key, number, date, player, form. With the key "k", number 7, date
  // "2024-05-01" and player 3, the values start at 1 and the form at 13.
  Signed(std::string_view key, std::string_view number, std::string_view date, std::string_view player)
      : text(key), valuesStart(key.size()) {
    text.append(number).append(date).append(player);
    formStart = text.size();
  }
  std::string_view message() const { return std::string_view(text).substr(valuesStart); }
  // The values are used twice: behind the key as part of the HMAC key, and again at the start of
  // the message, before the form.
  std::string digest() const {
    return engine::hmacMd5Hex(std::string_view(text).substr(0, formStart), message());
  }
  // Older versions of the game that were built with GCC add the form to the key.
  std::string formerDigest() const { return engine::hmacMd5Hex(text, message()); }

  std::string text;
  // Positions instead of views, because appending the form may move the text in memory.
  std::size_t valuesStart, formStart = 0;  // where the signed values and the form begin in `text`
};

// Compares in constant time, against timing attacks.
bool areEqual(std::string_view digest, std::string_view received) {
  unsigned char difference = 0;
  // Reads 32 characters from both without a check, so the caller must have tested the length of
  // `received`.
  for (std::size_t i = 0; i < DIGITS; ++i) difference |= (unsigned char)(digest[i] ^ received[i]);
  return difference == 0;
}
}

std::string signForm(std::string form, std::string_view key, std::int64_t number, std::string_view date,
                     std::int64_t player) {
  const std::size_t place = form.find(UNSIGNED);
  // A form without the placeholder comes back unchanged and unsigned.
  if (place == std::string::npos) return form;
  const std::string digits = std::to_string(number);
  // The number goes in before hashing, the digest after it, so the signed form has its number but
  // an empty hash field. With the number 42, the digest lands at `place` + 12 + 2 + 11.
  form.insert(place + NUMBER.size(), digits);
  Signed whole(key, digits, date, std::to_string(player));
  whole.text += form;
  form.insert(place + NUMBER.size() + digits.size() + HASH.size(), whole.digest());
  return form;
}

bool isSigned(std::string_view form, std::string_view key, std::string_view date) {
  // A "&" inside a value is sent as "%26". So each "&" in the form begins a field.
  const auto field = [&](std::string_view name) {
    // The leading "&" keeps "id=" from matching the end of a longer field name. It also means that
    // a field at the very start of the form isn't found.
    const std::size_t place = form.find('&' + std::string(name));
    if (place == std::string_view::npos) return std::string_view();
    const std::string_view value = form.substr(place + 1 + name.size());
    return value.substr(0, value.find('&'));
  };
  const std::string_view received = field("auth_hash=");
  if (received.size() != DIGITS) return false;
  // `received` is a view into `form`, so the difference of the pointers is its position. This
  // holds only after the length check, since a missing field gives a view of nothing.
  const auto place = std::size_t(received.data() - form.data());
  Signed whole(key, field(NUMBER), date, field("id="));
  whole.text.reserve(whole.text.size() + form.size());
  // Without the 32 digits the form is again the text that signForm() hashed. The date comes from
  // the caller, so a form signed for another day fails.
  whole.text.append(form.substr(0, place)).append(form.substr(place + DIGITS));
  return areEqual(whole.digest(), received) || areEqual(whole.formerDigest(), received);
}

std::string uploadForm(const FormFields& headers, std::string_view bytes) {
  Form form;
  form.add("content", engine::md5Hex(bytes));
  // A missing header is added with an empty value, so the fields and their order stay the same for
  // every upload.
  for (const std::string_view name : UPLOAD_HEADERS) {
    const auto header = headers.find(name);
    form.add(name, header == headers.end() ? std::string_view() : header->second);
  }
  return form.text();
}

std::string deliveryHash(std::string_view key, std::string_view amounts, const Owners& owners) {
  // The spaces keep the ids apart: without them, 1 and 23 would give the same text as 12 and 3.
  const std::string ids =
      std::to_string(owners.id) + ' ' + std::to_string(owners.gc) + ' ' + std::to_string(owners.gp);
  return engine::hmacMd5Hex(std::string(key) + ids, std::string(amounts) + ' ' + ids);
}

std::string isoDate(std::int64_t localSeconds) {
  // Rounds down even before 1970, so -1 gives 1969-12-31. The seconds are already local, and no
  // time zone is applied here.
  const std::chrono::year_month_day day{
      std::chrono::floor<std::chrono::days>(std::chrono::sys_seconds(std::chrono::seconds(localSeconds)))};
  char text[32];
  std::snprintf(text, sizeof text, "%04d-%02u-%02u", int(day.year()), unsigned(day.month()),
                unsigned(day.day()));
  return text;
}

std::optional<std::int64_t> dayOf(const std::string& isoDate) {
  const auto midnight = core::parseDateTime(isoDate, core::utc);
  return midnight ? std::optional(*midnight / core::DAY) : std::nullopt;
}

std::optional<Access> readAccess(const std::filesystem::path& file, bool isOwn) {
  const auto text = engine::readFile(file);
  const auto json = text ? parseJson(*text) : std::nullopt;
  if (!json || !json->is_object()) return {};
  const auto field = [&](const char* name) {
    const auto found = json->find(name);
    // A field that is missing or isn't a string becomes empty instead of making the file invalid.
    return found != json->end() && found->is_string() ? found->get<std::string>() : std::string();
  };
  Access access{.address = field("address"),
                .requestKey = field("request_key"),
                .deliveryKey = field("delivery_key"),
                .deliveryOverride = field("delivery_override"),
                .server = field("server"),
                .fingerprint = field("fingerprint")};
  // Older files don't contain "server".
  if (access.server.empty()) access.server = engine::hmacMd5Hex("server", access.requestKey);
  if (const auto tester = json->find("tester"); tester != json->end() && tester->is_number_integer())
    access.tester = tester->get<std::int64_t>();
  access.relay = field("relay");
  // A port of 70000 becomes 65535 and -1 becomes 0. If the value isn't an integer, the default
  // stays.
  if (const auto port = json->find("relay_port"); port != json->end() && port->is_number_integer())
    access.relayPort = int(std::clamp<std::int64_t>(*port, 0, 65'535));
  while (access.address.ends_with('/')) access.address.pop_back();
  const bool isAddress = access.address.starts_with("http://") || access.address.starts_with("https://");
  // The address may be missing only in the own file, and then a request key is required.
  if (!isAddress && (!isOwn || access.requestKey.empty())) return {};
  return access;
}

bool writeAccess(const std::filesystem::path& file, const Access& access) {
  // The names must match those in readAccess(), which would read a misspelled one as empty without
  // an error.
  const nlohmann::json json{{"address", access.address},
                            {"request_key", access.requestKey},
                            {"delivery_key", access.deliveryKey},
                            {"server", access.server},
                            {"fingerprint", access.fingerprint},
                            {"delivery_override", access.deliveryOverride},
                            {"relay", access.relay},
                            {"relay_port", access.relayPort},
                            {"tester", access.tester}};
  return engine::writePrivateFile(file, json.dump(2) + "\n");
}

std::string newKey() {
  std::random_device chance;
  std::string key;
  // Four draws of eight hexadecimal digits give 32 characters. "%08x" keeps leading zeros, so 0x1f
  // becomes "0000001f" and the length is constant.
  for (int i = 0; i < 4; ++i) {
    char part[9];
    std::snprintf(part, sizeof part, "%08x", unsigned(chance()));
    key += part;
  }
  return key;
}

}
