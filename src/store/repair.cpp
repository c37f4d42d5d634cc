#include "store/repair.h"

namespace store {

std::filesystem::path copyPath(const std::filesystem::path& file) { return file.string() + ".copy"; }

// 0: the file is missing or empty.
static std::uintmax_t sizeOf(const std::filesystem::path& file) {
  std::error_code isMissing;
  const std::uintmax_t size = std::filesystem::file_size(file, isMissing);
  return isMissing ? 0 : size;
}

bool isDamaged(const std::filesystem::path& file) {
  if (!sizeOf(file)) return sizeOf(copyPath(file));
  try {
    Database database(file, Database::readWrite);
    Statement check(database, "PRAGMA quick_check(1)");  // 1: stops at the first fault
    return !check.step() || check.text(0) != "ok";
  } catch (const DatabaseError& error) {
    if (!error.isDamage) throw;
    return true;
  }
}

bool replaceByCopy(const std::filesystem::path& file) {
  const std::filesystem::path copy = copyPath(file);
  if (!sizeOf(copy) || isDamaged(copy)) return false;
  moveAway(file);
  std::filesystem::rename(copy, file);
  return true;
}

// The write-ahead log goes, too, because SQLite would apply it to the next file.
void moveAway(const std::filesystem::path& file) {
  std::error_code isMissing;
  for (const char* ending : {"", "-wal", "-shm"})
    std::filesystem::rename(file.string() + ending, file.string() + ".damaged" + ending, isMissing);
}

void keepCopy(Database& database, const std::filesystem::path& file) {
  // A larger database would keep a server's players waiting. Who runs such a server makes backups.
  constexpr std::uintmax_t LARGEST = 256 << 20;  // bytes
  const std::uintmax_t size = sizeOf(file);
  if (!size) return;  // the database is in memory
  std::error_code error;
  // The former copy goes, too. In some months, it would bring back a server without its newer players.
  if (size > LARGEST) return void(std::filesystem::remove(copyPath(file), error));
  const std::string next = copyPath(file).string() + ".new";
  std::filesystem::remove(next, error);
  // The player doesn't wait until the copy is on the disk. After a power cut, it may be damaged, but not the file.
  database.run("PRAGMA synchronous = OFF");
  try {
    Statement copy(database, "VACUUM INTO ?");
    copy.bind(0, next);
    copy.run();
    std::filesystem::rename(next, copyPath(file));
  } catch (const std::exception&) {  // the disk is full, so the former copy stays
    std::filesystem::remove(next, error);
  }
  database.run("PRAGMA synchronous = NORMAL");
}

}
