// Describes how a row type is stored: its columns and their types.
#pragma once
#include <cstddef>
#include <cstdint>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>
#include <vector>

#include "store/columns.h"

namespace store {

class Database;
class Statement;

// One value of a row, in the form that the database stores.
struct Value {
  enum Kind { integer, real, text } kind = integer;
  std::int64_t integerValue = 0;
  double realValue = 0;
  std::string_view textValue;
  std::string json;  // for members that are stored as JSON; then `textValue` points to this text
};

// How a member with a certain C++ type, such as int, is stored.
struct ColumnType {
  std::string_view sql;
  // Returns false if the column contains another kind of value.
  bool (*read)(void* member, const Statement&, int column);
  void (*write)(const void* member, Value&);
  bool (*fromJson)(void* member, const nlohmann::json&);
  nlohmann::json (*toJson)(const void* member);
};

struct Column {
  std::string name;
  std::size_t offset;  // of the member in the row
  const ColumnType* type;
  bool isLocalised;  // one column for each language, <name>_<language>
};

// The columns of a row type, computed once.
struct Schema {
  std::string_view table;
  std::vector<Column> columns;  // without `id`

  const void* member(const void* row, const Column& column) const {
    return static_cast<const char*>(row) + column.offset;
  }
  void* member(void* row, const Column& column) const { return static_cast<char*>(row) + column.offset; }
};

template <class Row>
const Schema& schemaOf();

// A query for readRow() selects `id` first, then columnNames(). readRow() returns false if a value has the
// wrong type.
std::string columnNames(const Schema&, std::string_view language = {});
bool readRow(const Schema&, const Statement&, void* row);

// Converts rows to JSON objects of column names and values, including `id`. fromJson() returns an
// error text if a value has the wrong type or, with `isStrict`, if there is no such column. Missing fields keep
// the row's values.
nlohmann::json toJson(const Schema&, const void* row);
std::string fromJson(const Schema&, void* row, const nlohmann::json&, bool isStrict = true);
template <class Row>
auto toJson(const Row& row) {
  return toJson(schemaOf<Row>(), &row);
}
template <class Row>
std::string fromJson(const nlohmann::json& json, Row& row, bool isStrict = true) {
  return fromJson(schemaOf<Row>(), &row, json, isStrict);
}

// For the content build: creates the table, and writes rows with all languages.
void createDictionaryTable(Database&, const Schema&, std::string_view table);
void insertDictionaryRow(Database&, const Schema&, std::string_view table, const void* row);

}
