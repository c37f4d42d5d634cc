#include "api/text.h"

#include <charconv>
#include <cmath>
#include <deque>
#include <nlohmann/json.hpp>

namespace api {

using nlohmann::json;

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

class Reader : public Fields {
 public:
  explicit Reader(const json& from) : Fields(false), path{{&from, {}}} {}
  // `fault`: the first error that makes the whole value invalid. `left`: the error of the first record that was
  // left out of a list.
  std::string fault, left;

 private:
  struct Place {
    const json* value;
    std::string name;
    bool wasSound = true;  // `fault` was empty when the reader entered this value
  };

  void spoil(std::string_view why) override {
    if (!fault.empty()) return;
    for (const Place& place : path)
      if (!place.name.empty()) (fault += fault.empty() ? "" : ".") += place.name;
    (fault += fault.empty() ? "" : " ") += why;
  }

  bool enter(std::string_view name, bool isNeeded) override {
    const json& record = *path.back().value;
    const auto found = record.is_object() ? record.find(name) : record.end();
    const bool isThere = record.is_object() && found != record.end() && !found->is_null();
    if (isThere || isNeeded) path.push_back({isThere ? &*found : nullptr, std::string(name), fault.empty()});
    if (!isThere && isNeeded) {
      spoil("is missing");
      path.pop_back();
    }
    return isThere;
  }
  void enter(std::size_t entry) override {
    path.push_back({&(*path.back().value)[entry], std::to_string(entry), fault.empty()});
  }
  void leave() override { path.pop_back(); }
  bool leaveEntry(bool isRecord) override {
    const bool isSpoilt = !fault.empty() && path.back().wasSound;
    path.pop_back();
    if (!isRecord || !isSpoilt) return true;
    if (left.empty()) left = fault;
    fault.clear();
    return false;
  }
  void pack(std::string_view) override {}

  // A list or record may be a string that contains JSON. In a form, every value is a string.
  const json& unpacked() {
    const json*& value = path.back().value;
    if (value->is_string())
      if (auto inner = parseJson(value->get_ref<const std::string&>(), 8 << 20))
        value = &texts.emplace_back(std::move(*inner));
    return *value;
  }
  void record() override {
    if (!unpacked().is_object()) spoil("is no record");
  }
  std::size_t list(std::size_t, std::size_t most, bool isCut) override {
    const json& list = unpacked();
    if (!list.is_array())
      spoil("is no list");
    else if (list.size() <= most || isCut)
      return std::min(list.size(), most);
    else
      spoil("is too long");
    return 0;
  }
  void number(std::int64_t& to, std::int64_t lowest, std::int64_t highest) override {
    const json& value = *path.back().value;
    const auto number =
        value.is_boolean() ? std::optional<std::int64_t>(value.get<bool>()) : wholeNumber(value);
    if (!number)
      spoil("is no whole number");
    else if (*number < lowest || *number > highest)
      spoil("is beyond all limits");
    else
      to = *number;
  }
  void real(double& to, double lowest, double highest) override {
    const json& value = *path.back().value;
    if (!value.is_number())
      spoil("is no number");
    else if (const double number = value.get<double>(); number >= lowest && number <= highest)
      to = number;
    else
      spoil("is beyond all limits");
  }
  void text(std::string& to, std::size_t longest) override {
    const json& value = *path.back().value;
    if (!value.is_string())
      spoil("is no text");
    else if (value.get_ref<const std::string&>().size() > longest)
      spoil("is too long");
    else
      to = value.get_ref<const std::string&>();
  }
  void choice(int& to, std::span<const std::string_view> words) override {
    const json& value = *path.back().value;
    const auto found =
        value.is_string() ? std::ranges::find(words, value.get_ref<const std::string&>()) : words.end();
    if (found == words.end())
      spoil("is none of the words");
    else
      to = int(found - words.begin());
  }

  void verbatim(std::string& to) override { to = dumpJson(*path.back().value); }
  std::vector<int> keys(std::size_t most) override {
    std::vector<int> keys;
    const auto& record = *path.back().value;
    if (!record.is_object()) return keys;
    if (record.size() > most) spoil("is too long");
    for (const auto& [name, value] : record.items()) {
      const auto key = wholeNumber(name);
      if (!key || *key < 0 || *key > 1'000'000'000)
        spoil("holds something else than numbers");
      else if (keys.size() < most)
        keys.push_back(int(*key));
    }
    return keys;
  }

  std::vector<Place> path;
  std::deque<nlohmann::json> texts;
};

class Writer : public Fields {
 public:
  explicit Writer(json& to) : Fields(true), path{&to} {}

 private:
  bool enter(std::string_view name, bool) override {
    path.push_back(&(*path.back())[std::string(name)]);
    return true;
  }
  void enter(std::size_t entry) override { path.push_back(&(*path.back())[entry]); }
  void leave() override { path.pop_back(); }
  bool leaveEntry(bool) override {
    path.pop_back();
    return true;
  }
  void pack(std::string_view name) override {
    const auto found = path.back()->find(name);
    if (found != path.back()->end()) *found = dumpJson(*found);
  }
  void record() override { *path.back() = json::object(); }
  std::size_t list(std::size_t count, std::size_t, bool) override {
    *path.back() = json::array_t(count);
    return count;
  }
  void number(std::int64_t& from, std::int64_t, std::int64_t) override { *path.back() = from; }
  void real(double& from, double, double) override {
    *path.back() = from == std::floor(from) ? json(std::int64_t(from)) : json(from);
  }
  void text(std::string& from, std::size_t) override { *path.back() = from; }
  void choice(int& from, std::span<const std::string_view> words) override {
    *path.back() = words[std::size_t(from)];
  }

  void verbatim(std::string& from) override {
    if (!from.empty()) *path.back() = nlohmann::json::parse(from);
  }
  std::vector<int> keys(std::size_t) override { return {}; }
  void spoil(std::string_view) override {}

  std::vector<nlohmann::json*> path;
};

}

// --- forms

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

std::optional<FormFields> parseForm(std::string_view text) {
  FormFields fields;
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

// --- JSON

std::optional<json> parseJson(std::string_view text, std::size_t longest) {
  if (text.size() > longest || depthOf(text) > DEEPEST) return {};
  json value = json::parse(text, nullptr, false);
  if (value.is_discarded()) return {};
  return value;
}

std::string dumpJson(const json& value) { return value.dump(-1, ' ', false, json::error_handler_t::replace); }

std::optional<std::int64_t> wholeNumber(const json& value) {
  std::int64_t number = 0;
  if (value.is_number_unsigned() && value.get<std::uint64_t>() > std::uint64_t(HIGHEST)) return {};
  if (value.is_number_integer()) {
    number = value.get<std::int64_t>();
  } else if (value.is_number_float()) {
    const double real = value.get<double>();
    if (!(std::abs(real) <= double(HIGHEST)) || real != std::floor(real)) return {};
    number = std::int64_t(real);
  } else if (value.is_string()) {
    const auto& text = value.get_ref<const std::string&>();
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size()) return {};
  } else {
    return {};
  }
  if (number < -HIGHEST || number > HIGHEST) return {};
  return number;
}

// --- typed values

std::string readJson(const json& from, Visitor visit, void* value, std::string* left) {
  Reader reader(from);
  visit(reader, value);
  if (left) *left = std::move(reader.left);
  return std::move(reader.fault);
}

std::string readForm(const FormFields& from, Visitor visit, void* value) {
  json record = json::object();
  for (const auto& [name, text] : from) record[name] = text;
  return readJson(record, visit, value);
}

std::string readText(std::string_view text, Visitor visit, void* value) {
  const auto from = parseJson(text);
  return from ? readJson(*from, visit, value) : "is no JSON";
}

json writeJson(Visitor visit, void* value) {
  json written;
  Writer writer(written);
  visit(writer, value);
  return written;
}

std::string writeText(Visitor visit, void* value) { return dumpJson(writeJson(visit, value)); }

std::string writeForm(Visitor visit, void* value) {
  Form form;
  const json written = writeJson(visit, value);
  for (const auto& [name, field] : written.items())
    form.add(name, field.is_string() ? field.get_ref<const std::string&>() : dumpJson(field));
  return form.text();
}

}
