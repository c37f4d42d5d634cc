// The two text formats between game and server: forms for requests, and JSON for answers.
#pragma once
#include <concepts>
#include <cstdint>
#include <map>
#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <string>
#include <string_view>

#include "api/fields.h"

namespace api {

std::string urlEncode(std::string_view text);  // "a b&c" -> "a+b%26c"; a line feed becomes CR LF

// Builds a form: Form().add("clan_id", 5).add("message", text). It converts to a string.
class Form {
 public:
  explicit Form(std::string start = {}) : all(std::move(start)) {}
  Form& add(std::string_view name, std::string_view value);
  Form& add(std::string_view name, std::integral auto value) { return add(name, std::to_string(value)); }
  operator const std::string&() const { return all; }
  const std::string& text() const { return all; }

 private:
  std::string all;
};
using FormFields = std::map<std::string, std::string, std::less<>>;
// If a name comes twice, its last value counts. Returns nothing if there are too many fields.
std::optional<FormFields> parseForm(std::string_view text);

// Returns nothing if the text is no JSON, longer than `longest` bytes, or nested too deeply.
std::optional<nlohmann::json> parseJson(std::string_view text, std::size_t longest = 1 << 20);
// Writes JSON on one line. Bytes that aren't valid UTF-8 become U+FFFD; json::dump() alone would throw.
std::string dumpJson(const nlohmann::json&);
// Reads a whole number, which may also be written as "5" or 5.0.
std::optional<std::int64_t> wholeNumber(const nlohmann::json&);

// These read and write typed values by their lists of fields (fields.h). The read functions return an error
// message, which is empty after a success.
using Visitor = void (*)(Fields&, void* value);
// `left` gets the error of the first invalid record that was left out of a list.
std::string readJson(const nlohmann::json&, Visitor, void* value, std::string* left = nullptr);
std::string readForm(const FormFields&, Visitor, void* value);
std::string readText(std::string_view json, Visitor, void* value);
nlohmann::json writeJson(Visitor, void* value);
std::string writeText(Visitor, void* value);
std::string writeForm(Visitor, void* value);

template <class T>
constexpr Visitor visitor = [](Fields& f, void* value) { f.value(*static_cast<T*>(value)); };
template <class T>
std::string read(const nlohmann::json& from, T& to) {
  return readJson(from, visitor<T>, &to);
}
template <class T>
std::string read(const FormFields& from, T& to) {
  return readForm(from, visitor<T>, &to);
}
template <class T>
std::string read(std::string_view json, T& to) {
  return readText(json, visitor<T>, &to);
}
// Safe, although it casts const away: writing doesn't change the value.
template <class T>
auto jsonOf(const T& value) {
  return writeJson(visitor<T>, const_cast<T*>(&value));
}
// Why the receiver would refuse this value or leave out a part of it; empty: it fits.
template <class T>
std::string problemIn(const T& value) {
  T received;
  std::string left;
  const std::string fault = readJson(jsonOf(value), visitor<T>, &received, &left);
  return fault.empty() ? left : fault;
}
template <class T>
std::string textOf(const T& value) {  // JSON
  return writeText(visitor<T>, const_cast<T*>(&value));
}
template <class T>
std::string formOf(const T& request) {
  return writeForm(visitor<T>, const_cast<T*>(&request));
}

}
