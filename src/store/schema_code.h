// Converts between row types and database columns. Include it only in files that list row types:
// dictionary_rows.cpp here, and player/tables.cpp. A struct that is stored as JSON needs decode() and
// encode() in its own namespace.
#pragma once
#include <array>
#include <cmath>
#include <limits>
#include <nlohmann/json.hpp>
#include <type_traits>

#include "core/geometry.h"
#include "store/schema.h"
#include "store/sqlite.h"

namespace store {

using nlohmann::json;

// --- types of JSON columns ---

template <class T>
bool decode(const json& from, std::vector<T>& to);
template <class T>
json encode(const std::vector<T>& from);

template <class T>
concept Number = std::is_arithmetic_v<T>;

template <Number T>
bool decode(const json& from, T& to) {
  if (!from.is_number()) return false;
  const double value = from.get<double>();
  if constexpr (std::is_integral_v<T>) {
    constexpr double LIMIT = sizeof(T) < 8 ? double(std::numeric_limits<T>::max()) : 1e15;
    if (value != std::floor(value) || std::abs(value) > LIMIT) return false;
  }
  to = T(value);
  return std::isfinite(value);
}
template <Number T>
json encode(T value) {
  if constexpr (std::is_same_v<T, bool>) return int(value);
  if constexpr (std::is_floating_point_v<T>)
    if (value == std::floor(value) && std::abs(value) < 1e15) return std::int64_t(value);
  return value;
}

inline bool decode(const json& from, std::string& to) {
  if (!from.is_string()) return false;
  to = from.get<std::string>();
  return true;
}
inline json encode(const std::string& value) { return value; }

// Reads a struct that is stored as a JSON list of its members.
template <class... Members>
bool decodeList(const json& from, Members&... members) {
  if (!from.is_array() || from.size() != sizeof...(members)) return false;
  std::size_t i = 0;
  return (decode(from[i++], members) && ...);
}

inline bool decode(const json& from, core::ScenePoint& to) { return decodeList(from, to.x, to.y); }
inline json encode(const core::ScenePoint& from) { return json::array({encode(from.x), encode(from.y)}); }

template <class T>
bool decode(const json& from, std::vector<T>& to) {
  if (!from.is_array()) return false;
  to.resize(from.size());
  for (std::size_t i = 0; i < to.size(); ++i)
    if (!decode(from[i], to[i])) return false;
  return true;
}
template <class T>
json encode(const std::vector<T>& from) {
  json list = json::array();
  for (const T& item : from) list.push_back(encode(item));
  return list;
}

// --- how each member type is stored ---

template <class T>
constexpr std::string_view SQL = std::is_integral_v<T>         ? "INTEGER NOT NULL DEFAULT 0"
                                 : std::is_floating_point_v<T> ? "REAL NOT NULL DEFAULT 0"
                                                               : "TEXT NOT NULL DEFAULT ''";

template <class T>
bool readColumn(void* member, const Statement& row, int column) {
  T& to = *static_cast<T*>(member);
  if (row.isNull(column)) return true;  // NULL: keeps the row type's default
  if constexpr (std::is_arithmetic_v<T>) {
    if (row.isText(column)) return false;
    to = std::is_integral_v<T> ? T(row.integer(column)) : T(row.real(column));
    return true;
  } else if constexpr (std::is_same_v<T, std::string>) {
    to = row.text(column);
    return true;
  } else {
    const std::string_view text = row.text(column);
    if (text.empty()) return true;
    const json value = json::parse(text, nullptr, false);
    return !value.is_discarded() && decode(value, to);
  }
}

template <class T>
void writeColumn(const void* member, Value& value) {
  const T& from = *static_cast<const T*>(member);
  if constexpr (std::is_integral_v<T>) {
    value.kind = Value::integer;
    value.integerValue = from;
  } else if constexpr (std::is_floating_point_v<T>) {
    value.kind = Value::real;
    value.realValue = from;
  } else {
    value.kind = Value::text;
    if constexpr (std::is_same_v<T, std::string>) {
      value.textValue = from;
    } else {
      value.json = encode(from).dump();
      value.textValue = value.json;
    }
  }
}

template <class T>
const ColumnType& typeOf() {
  static const ColumnType type = {
      SQL<T>, readColumn<T>, writeColumn<T>,
      [](void* member, const json& from) { return decode(from, *static_cast<T*>(member)); },
      [](const void* member) { return encode(*static_cast<const T*>(member)); }};
  return type;
}

// Makes the columns from the list of their names ("price, time, ...") and the members.
class ColumnReader {
 public:
  ColumnReader(std::string_view names, const void* row, std::vector<Column>& columns)
      : names(names), row(static_cast<const char*>(row)), columns(columns) {}

  template <class... Members>
  void operator()(Members&... members) {
    (add(members), ...);
  }

 private:
  std::string nextName() {
    const std::size_t start = names.find_first_not_of(", \n"),
                      end = std::min(names.find(',', start), names.size());
    const std::string name(names.substr(start, end - start));
    names.remove_prefix(end);
    return name;
  }
  std::size_t offset(const void* member) const { return std::size_t(static_cast<const char*>(member) - row); }

  template <class T>
  void add(T& member) {
    columns.push_back({nextName(), offset(&member), &typeOf<T>(), false});
  }
  void add(Localised& member) {
    columns.push_back({nextName(), offset(&member.text), &typeOf<std::string>(), true});
  }
  template <std::size_t N>
  void add(std::array<int, N>& member) {
    const std::string name = nextName();
    for (std::size_t i = 0; i < N; ++i)
      columns.push_back({name + "_" + std::to_string(i + 1), offset(&member[i]), &typeOf<int>(), false});
  }

  std::string_view names;
  const char* row;
  std::vector<Column>& columns;
};

template <class Row>
const Schema& schemaOf() {
  // Code that doesn't know the row's type finds the id at the beginning of the row.
  static_assert(offsetof(Row, id) == 0 && std::is_same_v<decltype(Row::id), int>);
  static const Schema schema = [] {
    Schema made{Row::TABLE, {}};
    Row row;
    row.columns(ColumnReader(Row::COLUMN_LIST, &row, made.columns));
    return made;
  }();
  return schema;
}

// `template struct Generated<A, B>` generates schemaOf() for the row types A and B, so that other files needn't
// include this one.
template <class... Rows>
struct Generated {
  static constexpr std::tuple schemas{&schemaOf<Rows>...};
};

}
