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

// A member's value on its way to the database.
struct Value {
  enum Kind { integer, real, text } kind = integer;
  std::int64_t whole = 0;
  double number = 0;
  std::string_view words;
  std::string json;  // holds the words of values that are made up on the way
};

// How members of one C++ type are stored.
struct ColumnType {
  std::string_view sql;
  bool (*read)(void* member, const Statement&, int column);  // false: not such a value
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

// The column list of a row type, taken apart once.
struct Schema {
  std::string_view table;
  std::vector<Column> columns;  // without id

  const void* member(const void* row, const Column& column) const {
    return static_cast<const char*>(row) + column.offset;
  }
  void* member(void* row, const Column& column) const { return static_cast<char*>(row) + column.offset; }
};

template <class Row>
const Schema& schemaOf();

// A statement that selects `id` and then columnNames() can be read row by row.
// False: a value isn't what the column holds.
std::string columnNames(const Schema&, std::string_view language = {});
bool readRow(const Schema&, const Statement&, void* row);

// Rows as JSON objects of column name and value, `id` included.
// Reading gives the reason when a value is of the wrong type or, if strict,
// when no column has the field's name; fields that are missing keep what the row had.
nlohmann::json toJson(const Schema&, const void* row);
std::string fromJson(const Schema&, void* row, const nlohmann::json&, bool isStrict = true);
template <class Row>
nlohmann::json toJson(const Row& row);
template <class Row>
std::string fromJson(const nlohmann::json& json, Row& row, bool isStrict = true) {
  return fromJson(schemaOf<Row>(), &row, json, isStrict);
}

// For the program that builds the dictionary: makes the table and writes rows with all their languages.
void createDictionaryTable(Database&, const Schema&, std::string_view table);
void insertDictionaryRow(Database&, const Schema&, std::string_view table, const void* row);

}
