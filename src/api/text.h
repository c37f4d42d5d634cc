// The two kinds of text that travel: forms, which ask, and JSON, which answers.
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

std::string urlEncode(std::string_view text);  // "a b&c" -> "a+b%26c"; a line feed travels as CR LF

// Parameters of a request: Form().add("clan_id", 5).add("message", text). Where a text is wanted, it is one.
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
// Of a name that comes twice the last value counts. Nothing: too many fields.
std::optional<FormFields> parseForm(std::string_view text);

// JSON from outside. Nothing: not JSON, longer than `longest` bytes, or nested deeper than any honest text.
std::optional<nlohmann::json> parseJson(std::string_view text, std::size_t longest = 1 << 20);
// A whole number, also where it comes as a text or with a fraction of zeros.
std::optional<std::int64_t> wholeNumber(const nlohmann::json&);

// Typed values, by their lists of fields. Reading answers what is wrong, or nothing.
using Visitor = void (*)(Fields&, void* value);
// `left`: the first record that was left out of a list, and why.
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
// A writer takes values as they are, and changes none.
template <class T>
auto jsonOf(const T& value) {
  return writeJson(visitor<T>, const_cast<T*>(&value));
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
