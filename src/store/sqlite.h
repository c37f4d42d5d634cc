// A thin C++ layer over SQLite: databases, statements and transactions.
#pragma once
#include <cstdint>
#include <filesystem>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>

struct sqlite3;
struct sqlite3_stmt;

namespace store {

struct DatabaseError : std::runtime_error {
  explicit DatabaseError(const std::string& what, int code = 0);  // SQLite's error code
  bool isDamage;                                                  // the file itself is damaged
  const bool isFull;                                              // the disk has no room
};

// A connection to a database file. Functions that fail throw a DatabaseError.
class Database {
 public:
  enum Mode { readOnly, readWrite };
  Database(const std::filesystem::path& file, Mode);  // an empty path: in memory

  void run(const std::string& statements);  // one or more statements without parameters
  std::int64_t number(const std::string& query);

 private:
  friend class Statement;
  void open(const std::filesystem::path& file, Mode);
  struct Close {
    void operator()(sqlite3*) const;
  };
  std::unique_ptr<sqlite3, Close> connection;
};

// A prepared statement that can be run repeatedly. Values are only passed as parameters, never as SQL.
class Statement {
 public:
  Statement(Database&, std::string_view sql);
  ~Statement();
  Statement(Statement&&) noexcept;
  Statement(const Statement&) = delete;

  // Parameters and columns count from 0. A bound text must stay valid until the statement has run.
  void bind(int parameter, std::int64_t);
  void bind(int parameter, double);
  void bind(int parameter, std::string_view);
  void bindNull(int parameter);

  bool step();  // true: a row can be read
  void run();   // runs to the end, then resets
  void reset();

  int columns() const;
  bool isNull(int column) const;
  bool isText(int column) const;
  std::int64_t integer(int column) const;
  double real(int column) const;
  std::string_view text(int column) const;  // valid until the next step() or reset()

 private:
  void check(int code) const;
  sqlite3* connection;
  sqlite3_stmt* statement = nullptr;
};

// Everything between its construction and commit() is written completely or not at all.
class Transaction {
 public:
  explicit Transaction(Database& database) : database(database) { database.run("BEGIN IMMEDIATE"); }
  ~Transaction();
  void commit();

 private:
  Database& database;
  bool open = true;
};

}
