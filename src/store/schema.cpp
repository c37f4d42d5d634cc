/*
 * Moves rows between their C++ structs, the database and JSON without knowing their types: a
 * Schema gives the offset of each member, and its ColumnType the conversion. The id isn't among
 * the columns but an int at the very start of the row, so it is handled separately. A localised
 * member has one dictionary column for each language, and a query reads just one of them.
 */
#include "store/schema.h"

#include <array>
#include <cmath>
#include <limits>
#include <nlohmann/json.hpp>

#include "core/texts.h"
#include "store/sqlite.h"

namespace store {

using nlohmann::json;

namespace {

// Takes 5 and 5.0, but neither 5.5 nor 3000000000. The range is checked before the cast, because
// casting a double that doesn't fit into an int is undefined.
bool readId(const json& from, int& id) {
  if (!from.is_number()) return false;
  const double value = from.get<double>();
  if (value != std::floor(value) || std::abs(value) > std::numeric_limits<int>::max()) return false;
  id = int(value);
  return true;
}

// The column's offset is that of `text`, so the cast holds only while `text` is the first member
// of Localised.
const Localised& localised(const void* text) {  // `text`: the address of Localised::text
  return *static_cast<const Localised*>(text);
}

// Fixes the order of the columns for both the table and its rows, because the INSERT names no
// columns. `use` gets the language's index, or -1 for a column without languages.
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

std::string columnNames(const Schema& schema, std::string_view language) {
  std::string names;
  for (const Column& column : schema.columns) {
    if (!names.empty()) names += ", ";
    // In brackets, because `group` is an SQL keyword. SQLite would read a quoted name that the table doesn't have
    // as a text.
    names += '[' + column.name;
    if (column.isLocalised) names.append("_").append(language);
    names += ']';
  }
  return names;
}

bool readRow(const Schema& schema, const Statement& from, void* row) {
  *static_cast<int*>(row) = int(from.integer(0));
  // Column 0 is the id, so the first member is read from column 1. After a failure, the members
  // before it have already been changed.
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

std::string fromJson(const Schema& schema, void* row, const json& from, bool isStrict) {
  if (!from.is_object()) return "no object";
  for (const auto& [name, value] : from.items()) {
    if (name == "id") {
      if (!readId(value, *static_cast<int*>(row))) return "id is no number";
      continue;
    }
    bool known = false;
    for (const Column& column : schema.columns)
      if (column.name == name) {
        known = true;
        if (!column.type->fromJson(schema.member(row, column), value)) return name + " has a wrong value";
      } else if (column.isLocalised && name.size() == column.name.size() + 3 &&
                 name.starts_with(column.name)) {
        const auto language =
            std::find(core::LANGUAGES.begin(), core::LANGUAGES.end(), name.substr(name.size() - 2));
        // The key then stays unknown, so with `isStrict` an unlisted language, or a value that is
        // no text, ends in an error.
        if (language == core::LANGUAGES.end() || !value.is_string()) continue;
        known = true;
        auto& text = *static_cast<Localised*>(schema.member(row, column));
        // Keeps the languages that were read before and gives the missing ones an empty text.
        text.all.resize(core::LANGUAGES.size());
        text.all[std::size_t(language - core::LANGUAGES.begin())] = value.get<std::string>();
      }
    if (!known && isStrict) return "no column " + name;
  }
  return {};
}

void createDictionaryTable(Database& database, const Schema& schema, std::string_view table) {
  std::string sql = "CREATE TABLE " + std::string(table) + " (id INTEGER PRIMARY KEY";
  eachDictionaryColumn(schema, [&](const Column& column, const std::string& name, int) {
    sql += ", \"" + name + "\" " + std::string(column.type->sql);
  });
  database.run(sql + ")");
}

void insertDictionaryRow(Database& database, const Schema& schema, std::string_view table, const void* row) {
  std::string sql = "INSERT INTO " + std::string(table) + " VALUES (?";
  eachDictionaryColumn(schema, [&](const Column&, const std::string&, int) { sql += ",?"; });
  Statement statement(database, sql + ")");
  statement.bind(0, std::int64_t(*static_cast<const int*>(row)));

  // Enough places for all parameters after the id: 4 columns and 3 languages need at most 12. The
  // list mustn't grow while it is filled, because `textValue` can point into the `json` of the
  // same element, and moving a short string moves its letters.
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
      value.textValue = text.all.empty() ? text.text : text.all[std::size_t(language)];
    }
    if (value.kind == Value::integer) statement.bind(parameter, value.integerValue);
    if (value.kind == Value::real) statement.bind(parameter, value.realValue);
    if (value.kind == Value::text) statement.bind(parameter, value.textValue);
    ++parameter;
  });
  statement.run();
}

}
