/*
 * Moves rows between three forms: C++ structs, SQL columns and JSON. schemaOf() lets a sample row
 * hand its members to a Reader, which notes for each column a name, a byte offset and a table of
 * functions for its type. From then on the code works on untyped row pointers plus a Schema, so
 * one readRow() or fromJson() serves all row types. Members that are neither numbers nor strings
 * are stored in SQL as JSON text, through the same decode() and encode() overloads that serve the
 * JSON form.
 */
#include "data/schema.h"

#include <array>
#include <cmath>
#include <limits>
#include <nlohmann/json.hpp>
#include <type_traits>

#include "core/texts.h"
#include "data/dict_base.h"
#include "data/dict_missions.h"
#include "data/dict_shop.h"
#include "data/dict_units.h"
#include "data/player_rows.h"
#include "data/sqlite.h"

namespace data {

using nlohmann::json;

namespace {

// --- shapes of JSON columns ---

template <class T>
bool decode(const json& from, std::vector<T>& to);
// Declared ahead of their definitions: templates below find the overloads of this unnamed
// namespace only if these were declared before them.
template <class T>
json encode(const std::vector<T>& from);

template <class T>
concept Number = std::is_arithmetic_v<T>;

// Reads through a double. An integer takes 3 and 3.0 but refuses 3.5, and anything beyond LIMIT:
// for an int 2147483647 in both directions, so the lowest int is refused too. For 8-byte types the
// limit is 1e15, below which a double still holds every whole number exactly.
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
// Whole floating point values are written as integers, 5.0 as 5, which keeps the stored text
// short. decode() takes either form for a floating point member.
template <Number T>
json encode(T value) {
  if constexpr (std::is_floating_point_v<T>)
    if (value == std::floor(value) && std::abs(value) < 1e15) return std::int64_t(value);
  return value;
}

bool decode(const json& from, std::string& to) {
  if (!from.is_string()) return false;
  to = from.get<std::string>();
  return true;
}
json encode(const std::string& value) { return value; }

// A struct that travels as a list of its members.
template <class... Members>
bool decodeList(const json& from, Members&... members) {
  // The length must match exactly: a list with an element too few or too many is refused before
  // any member is touched.
  if (!from.is_array() || from.size() != sizeof...(members)) return false;
  std::size_t i = 0;
  // The fold over && runs from left to right, so i++ keeps step with the members. It stops at the
  // first failure, and members before that one have already been overwritten.
  return (decode(from[i++], members) && ...);
}

bool decode(const json& from, dict::Point& to) { return decodeList(from, to.x, to.y); }
json encode(const dict::Point& from) { return json::array({encode(from.x), encode(from.y)}); }
bool decode(const json& from, dict::Influence& to) { return decodeList(from, to.skill, to.points); }
json encode(const dict::Influence& from) { return json::array({from.skill, from.points}); }
bool decode(const json& from, dict::Steps& to) { return decodeList(from, to.i, to.j); }
json encode(const dict::Steps& from) { return json::array({from.i, from.j}); }
bool decode(const json& from, RoadCell& to) { return decodeList(from, to.column, to.row); }
json encode(const RoadCell& from) { return json::array({from.column, from.row}); }
bool decode(const json& from, BuildingPlace& to) { return decodeList(from, to.x, to.y, to.cell); }
json encode(const BuildingPlace& from) { return json::array({encode(from.x), encode(from.y), from.cell}); }

// Accepts [unit, count] and [unit, count, passengers]. encode() leaves out empty passengers, so
// the short form is what it writes for units without any. Reading the short form leaves
// to.passengers as it was.
bool decode(const json& from, dict::EventUnits& to) {
  return from.is_array() && from.size() == 3 ? decodeList(from, to.unit, to.count, to.passengers)
                                             : decodeList(from, to.unit, to.count);
}
json encode(const dict::EventUnits& from) {
  json list = json::array({from.unit, from.count});
  if (!from.passengers.empty()) list.push_back(from.passengers);
  return list;
}

// The one list of JSON names for a MapPiece, used for reading and writing alike. The members have
// different types, so `use` must be a generic callable that takes a name and a pointer to member.
template <class Use>
void eachField(Use use) {
  use("objectId", &dict::MapPiece::objectId);
  use("type", &dict::MapPiece::type);
  use("x", &dict::MapPiece::x);
  use("y", &dict::MapPiece::y);
  use("xScale", &dict::MapPiece::xScale);
  use("yScale", &dict::MapPiece::yScale);
  use("rotation", &dict::MapPiece::rotation);
  use("visibility", &dict::MapPiece::visibility);
  use("alliance", &dict::MapPiece::alliance);
}
// Absent names leave their members as they were, and unknown names are ignored. After the first
// wrong value `good` stays false and the remaining fields are skipped.
bool decode(const json& from, dict::MapPiece& to) {
  bool good = from.is_object();
  eachField([&](const char* name, auto member) {
    if (good && from.contains(name)) good = decode(from[name], to.*member);
  });
  return good;
}
json encode(const dict::MapPiece& from) {
  json object = json::object();
  eachField([&](const char* name, auto member) { object[name] = encode(from.*member); });
  return object;
}

// Defined below the overloads for single values, so that an element of any of those types is
// found. On failure the list already has its new size and is only partly filled.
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

// --- what a column holds, by the type of its member ---

template <class T>
constexpr std::string_view SQL = std::is_integral_v<T>         ? "INTEGER NOT NULL DEFAULT 0"
                                 : std::is_floating_point_v<T> ? "REAL NOT NULL DEFAULT 0"
                                                               : "TEXT NOT NULL DEFAULT ''";

// Fills one member from one column of a result row; false means that the content doesn't fit the
// member's type. An empty text in a JSON column counts as nothing said, like null, because '' is
// the SQL default of such columns.
template <class T>
bool readColumn(void* member, const Statement& row, int column) {
  T& to = *static_cast<T*>(member);
  if (row.isNull(column)) return true;  // nothing said: what the row type says
  if constexpr (std::is_arithmetic_v<T>) {
    // SQLite lets a text sit in an INTEGER or REAL column, so the declared type alone proves
    // nothing.
    if (row.isText(column)) return false;
    to = std::is_integral_v<T> ? T(row.integer(column)) : T(row.real(column));
    return true;
  } else if constexpr (std::is_same_v<T, std::string>) {
    to = row.text(column);
    return true;
  } else {
    const std::string_view text = row.text(column);
    if (text.empty()) return true;
    // With `false` the parser throws nothing and returns a discarded value for broken JSON.
    const json value = json::parse(text, nullptr, false);
    return !value.is_discarded() && decode(value, to);
  }
}

template <class T>
void writeColumn(const void* member, Value& value) {
  const T& from = *static_cast<const T*>(member);
  if constexpr (std::is_integral_v<T>) {
    value.kind = Value::integer;
    value.whole = from;
  } else if constexpr (std::is_floating_point_v<T>) {
    value.kind = Value::real;
    value.number = from;
  } else {
    value.kind = Value::text;
    if constexpr (std::is_same_v<T, std::string>) {
      value.words = from;
    } else {
      // The dump is kept in Value::json and words is set from there, so the text stays with the
      // Value instead of in a temporary.
      value.json = encode(from).dump();
      value.words = value.json;
    }
  }
}

// One static object per member type. Columns store its address, which stays valid until the
// program ends.
template <class T>
const ColumnType& typeOf() {
  static const ColumnType type = {
      SQL<T>, readColumn<T>, writeColumn<T>,
      [](void* member, const json& from) { return decode(from, *static_cast<T*>(member)); },
      [](const void* member) { return encode(*static_cast<const T*>(member)); }};
  return type;
}

// Takes "price, time, ..." and the members themselves apart into columns.
class Reader {
 public:
  Reader(std::string_view names, const void* row, std::vector<Column>& columns)
      : names(names), row(static_cast<const char*>(row)), columns(columns) {}

  // Takes the members in the order of the names in COLUMN_LIST. The comma fold guarantees left to
  // right, which matters because each add() consumes the next name.
  template <class... Members>
  void operator()(Members&... members) {
    (add(members), ...);
  }

 private:
  // Cuts the next name off the front. From "price, time" it returns "price" and leaves ", time";
  // the next call skips the comma and the space and returns "time". For the last name find() gives
  // npos, which min() turns into the end of the list. With no name left, substr() throws.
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
  // The column points at `text` and is typed as a plain string, so reading and toJson() treat it
  // like any other text. Only code that checks isLocalised reaches the other languages.
  void add(Localised& member) {
    columns.push_back({nextName(), offset(&member.text), &typeOf<std::string>(), true});
  }
  // One name stands for N columns, numbered from 1: "cost" with N = 3 gives cost_1, cost_2 and
  // cost_3.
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

// Use it only for columns with isLocalised, whose offset add() took from that first member.
const Localised& localised(const void* text) {  // `text` is the first member of Localised
  return *static_cast<const Localised*>(text);
}

// Calls `use` once for a plain column, with -1, and once per language for a localised one, with
// the index in core::LANGUAGES. Creating and filling a table both go through here, so the order of
// the columns and of the values agrees.
template <class Use>
void eachDictionaryColumn(const Schema& schema, Use use) {
  for (const Column& column : schema.columns)
    if (!column.isLocalised) {
      use(column, column.name, -1);
    } else {
      for (std::size_t i = 0; i < core::LANGUAGES.size(); ++i)
        use(column, column.name + "_" + std::string(core::LANGUAGES[i]), int(i));
    }
}

}

// Built on first use from a default row. Only offsets within that row are kept, so it may vanish
// afterwards and the schema fits every other Row.
template <class Row>
const Schema& schemaOf() {
  static const Schema schema = [] {
    Schema schema{Row::TABLE, {}};
    Row row;
    row.columns(Reader(Row::COLUMN_LIST, &row, schema.columns));
    return schema;
  }();
  return schema;
}

// Lists the columns without id, in schema order and with localised ones in the given language. A
// query for readRow() needs id in front of them.
std::string columnNames(const Schema& schema, std::string_view language) {
  std::string names;
  for (const Column& column : schema.columns) {
    if (!names.empty()) names += ", ";
    names += '"' + column.name;  // quoted, since `group` is a word of SQL
    if (column.isLocalised) names.append("_").append(language);
    names += '"';
  }
  return names;
}

// Expects id in column 0 and the schema's columns from 1 on. It also relies on the id being an int
// at the very start of each row type. After false the row is partly filled.
bool readRow(const Schema& schema, const Statement& from, void* row) {
  *static_cast<int*>(row) = int(from.integer(0));
  int i = 0;
  for (const Column& column : schema.columns)
    if (!column.type->read(schema.member(row, column), from, ++i)) return false;
  return true;
}

json toJson(const Schema& schema, const void* row) {
  json object = json::object();
  object["id"] = *static_cast<const int*>(row);
  for (const Column& column : schema.columns)
    object[column.name] = column.type->toJson(schema.member(row, column));
  return object;
}

// Returns an empty text on success, otherwise the reason. Values are written as they are met, so a
// failure leaves the earlier ones in the row. isStrict matters only for unknown names; a wrong
// value of a known column is an error either way.
std::string fromJson(const Schema& schema, void* row, const json& from, bool isStrict) {
  if (!from.is_object()) return "no object";
  for (const auto& [name, value] : from.items()) {
    if (name == "id") {
      if (!decode(value, *static_cast<int*>(row))) return "id is no number";
      continue;
    }
    bool known = false;
    for (const Column& column : schema.columns)
      if (column.name == name) {
        known = true;
        if (!column.type->fromJson(schema.member(row, column), value)) return name + " has a wrong value";
      } else if (column.isLocalised && name.size() == column.name.size() + 3 &&
                 name.starts_with(column.name)) {
        // The length test leaves room for an underscore and two letters: for a column "name" that
        // is 4 + 3 = 7 characters.
        const auto language =
            std::find(core::LANGUAGES.begin(), core::LANGUAGES.end(), name.substr(name.size() - 2));
        if (language == core::LANGUAGES.end() || !value.is_string()) continue;
        known = true;
        auto& text = *static_cast<Localised*>(schema.member(row, column));
        // One slot per language, in the order of core::LANGUAGES. Once the list is filled,
        // insertDictionaryRow() takes every language from it and no longer looks at `text`, so
        // languages that weren't given are stored empty.
        text.all.resize(core::LANGUAGES.size());
        text.all[std::size_t(language - core::LANGUAGES.begin())] = value.get<std::string>();
      }
    if (!known && isStrict) return "no column " + name;
  }
  return {};
}

template <class Row>
json toJson(const Row& row) {
  return toJson(schemaOf<Row>(), &row);
}

void createDictionaryTable(Database& database, const Schema& schema, std::string_view table) {
  std::string sql = "CREATE TABLE " + std::string(table) + " (id INTEGER PRIMARY KEY";
  eachDictionaryColumn(schema, [&](const Column& column, const std::string& name, int) {
    sql += ", \"" + name + "\" " + std::string(column.type->sql);
  });
  database.run(sql + ")");
}

// Values are matched by position, so the table must come from createDictionaryTable() with the
// same schema.
void insertDictionaryRow(Database& database, const Schema& schema, std::string_view table, const void* row) {
  std::string sql = "INSERT INTO " + std::string(table) + " VALUES (?";
  eachDictionaryColumn(schema, [&](const Column&, const std::string&, int) { sql += ",?"; });
  Statement statement(database, sql + ")");
  statement.bind(0, std::int64_t(*static_cast<const int*>(row)));

  // Sized in advance for the case that every column is localised: 5 columns and 3 languages give
  // 15. The elements therefore never move between being bound and the run() below.
  std::vector<Value> values(schema.columns.size() * core::LANGUAGES.size());
  int parameter = 1;
  eachDictionaryColumn(schema, [&](const Column& column, const std::string&, int language) {
    const void* member = schema.member(row, column);
    Value& value = values[std::size_t(parameter) - 1];
    if (language < 0) {
      column.type->write(member, value);
    } else {
      const Localised& text = localised(member);
      value.kind = Value::text;
      // A row with only one text gets that text in all languages.
      value.words = text.all.empty() ? text.text : text.all[std::size_t(language)];
    }
    if (value.kind == Value::integer) statement.bind(parameter, value.whole);
    if (value.kind == Value::real) statement.bind(parameter, value.number);
    if (value.kind == Value::text) statement.bind(parameter, value.words);
    ++parameter;
  });
  statement.run();
}

// Taking these addresses makes the compiler generate schemaOf() and toJson() for each row type in
// the list. The templates are defined here, so a row type that other files pass to them needs its
// place below.
template <class... Rows>
struct Known {
  static constexpr std::tuple schemas{&schemaOf<Rows>...};
  static constexpr std::tuple writers{static_cast<json (*)(const Rows&)>(&toJson<Rows>)...};
};
template struct Known<
    dict::Unit, dict::IngameBuilding, dict::General, dict::MilitaryRank, dict::Specialization, dict::Gadget,
    dict::GadgetOffer, dict::Reward, dict::Building, dict::BuildingLevelPic, dict::Headquarters,
    dict::Railway, dict::PumpPrice, dict::Storage, dict::Research, dict::Mission, dict::Event, dict::Pack,
    dict::MissionLimit, dict::MissionBackup, dict::HForce, dict::Help, dict::MissionHelp, dict::OnlineHelp,
    dict::LocalQuest, dict::BigQuest, dict::BigQuestTask, dict::BigQuestTarget, dict::BigQuestEvent,
    dict::Product, dict::SpecialOffer, dict::SpecialEventText, dict::PromoTarget, dict::PromoPrizeType,
    Building, Unit, Research, Road, General, GeneralEnable, Gadget, Reward, Goal, Barrel, LocalQuest,
    BigQuest, PremiumQuest, Event, Prebuilded, SpecialOffer, Promo, CachedImage, LevelCache, Rating,
    Notification, QueuedPopup>;

}
