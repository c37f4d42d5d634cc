#include "store/sqlite.h"

#include <sqlite3.h>

#include <utility>

namespace store {

DatabaseError::DatabaseError(const std::string& what, int code)
    : runtime_error(what),
      isDamage((code & 0xff) == SQLITE_CORRUPT || (code & 0xff) == SQLITE_NOTADB ||
               code == SQLITE_ERROR ||           // such as "unsupported file format" or "no such column"
               code == SQLITE_IOERR_CORRUPTFS),  // the disk can't read the file
      isFull((code & 0xff) == SQLITE_FULL || code == SQLITE_IOERR_SHMSIZE ||
             code == SQLITE_IOERR_WRITE  // a user's quota is used up
      ) {}

Database::Database(const std::filesystem::path& file, Mode mode) {
  open(file, mode);
  if (mode != readWrite) return;
  // Phones can lose power at any moment. With a write-ahead log (WAL), the latest changes may be missing
  // then, but no change is half written. The game needn't wait for the disk after each change.
  constexpr const char* LOG =
      "PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL; PRAGMA schema_version;";
  try {
    run(LOG);
  } catch (const DatabaseError& error) {
    // A full disk has no room for the log's index, and some network disks can't share it between programs. With
    // exclusive access SQLite keeps the index in memory, so that the game can start. The player learns of the full
    // disk when something has to be saved.
    if (error.isDamage) throw;
    open(file, mode);
    run(std::string("PRAGMA locking_mode = EXCLUSIVE;") + LOG);
  }
}

void Database::open(const std::filesystem::path& file, Mode mode) {
  const std::string name = file.empty() ? ":memory:" : file.string();
  const int flags = mode == readOnly ? SQLITE_OPEN_READONLY : SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE;
  sqlite3* opened = nullptr;  // SQLite sets it even after an error
  const int code = sqlite3_open_v2(name.c_str(), &opened, flags | SQLITE_OPEN_NOMUTEX, nullptr);
  connection.reset(opened);
  if (code != SQLITE_OK)
    throw DatabaseError(name + ": " + (opened ? sqlite3_errmsg(opened) : "no memory"),
                        opened ? sqlite3_extended_errcode(opened) : code);
  // SQLite opens a file of another user, but couldn't save anything.
  if (mode == readWrite && sqlite3_db_readonly(opened, "main") > 0)
    throw DatabaseError("can't write to " + name, SQLITE_READONLY);
  sqlite3_extended_result_codes(opened, true);
  // Ms to wait while another program uses the file.
  constexpr int BUSY_TIMEOUT = 2000;
  sqlite3_busy_timeout(opened, BUSY_TIMEOUT);
}

void Database::Close::operator()(sqlite3* connection) const { sqlite3_close_v2(connection); }

void Database::run(const std::string& statements) {
  char* message = nullptr;
  const int code = sqlite3_exec(connection.get(), statements.c_str(), nullptr, nullptr, &message);
  if (code == SQLITE_OK) return;
  const std::string why = message ? message : "unknown error";
  sqlite3_free(message);
  throw DatabaseError(why + " in: " + statements, code);
}

std::int64_t Database::number(const std::string& query) {
  Statement statement(*this, query);
  return statement.step() ? statement.integer(0) : 0;
}

Statement::Statement(Database& database, std::string_view sql) : connection(database.connection.get()) {
  check(sqlite3_prepare_v3(connection, sql.data(), int(sql.size()), SQLITE_PREPARE_PERSISTENT, &statement,
                           nullptr));
}
Statement::~Statement() { sqlite3_finalize(statement); }
Statement::Statement(Statement&& other) noexcept
    : connection(other.connection), statement(std::exchange(other.statement, nullptr)) {}

void Statement::check(int code) const {
  if (code != SQLITE_OK) throw DatabaseError(sqlite3_errmsg(connection), code);
}

void Statement::bind(int parameter, std::int64_t value) {
  check(sqlite3_bind_int64(statement, parameter + 1, value));
}
void Statement::bind(int parameter, double value) {
  check(sqlite3_bind_double(statement, parameter + 1, value));
}
void Statement::bind(int parameter, std::string_view value) {
  const char* text = value.data() ? value.data() : "";  // a null pointer would be stored as NULL
  check(sqlite3_bind_text(statement, parameter + 1, text, int(value.size()), SQLITE_STATIC));
}
void Statement::bindNull(int parameter) { check(sqlite3_bind_null(statement, parameter + 1)); }

bool Statement::step() {
  const int code = sqlite3_step(statement);
  if (code == SQLITE_ROW) return true;
  if (code == SQLITE_DONE) return false;
  const std::string why = sqlite3_errmsg(connection);
  sqlite3_reset(statement);
  throw DatabaseError(why, code);
}

void Statement::run() {
  while (step()) {
  }
  check(sqlite3_reset(statement));
}

void Statement::reset() { check(sqlite3_reset(statement)); }

int Statement::columns() const { return sqlite3_column_count(statement); }
bool Statement::isNull(int column) const { return sqlite3_column_type(statement, column) == SQLITE_NULL; }
bool Statement::isText(int column) const { return sqlite3_column_type(statement, column) == SQLITE_TEXT; }
std::int64_t Statement::integer(int column) const { return sqlite3_column_int64(statement, column); }
double Statement::real(int column) const { return sqlite3_column_double(statement, column); }
std::string_view Statement::text(int column) const {
  const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement, column));
  return text ? std::string_view(text, std::size_t(sqlite3_column_bytes(statement, column)))
              : std::string_view();
}

Transaction::~Transaction() {
  if (!open) return;
  try {
    database.run("ROLLBACK");
  } catch (const DatabaseError&) {  // SQLite has already rolled back
  }
}

void Transaction::commit() {
  database.run("COMMIT");
  open = false;
}

}
