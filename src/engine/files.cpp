/*
 * Reads files whole, replaces or extends them, looks for folders and assets, and turns bytes and
 * MD5 digests into hexadecimal text. Both ways of replacing a file go through one static write(),
 * which differs only in the access rights it is given. Failures come back as false, an empty
 * optional or an empty path.
 */
#include "engine/files.h"

#include <fcntl.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>
#include <system_error>

#include "engine/ports.h"

namespace engine {

std::string flatName(std::string name) {
  std::replace(name.begin(), name.end(), '/', '_');
  return name;
}

// The shipped file wins over the one in caches, which lies there under its flat name: "a/b.png" as
// "a_b.png". When neither exists, the result is the shipped path, so a returned path may lead to
// nothing.
std::filesystem::path Folders::find(const std::string& asset) const {
  std::error_code error;
  const auto shipped = resources / asset, brought = caches / flatName(asset);
  return std::filesystem::exists(shipped, error) || !std::filesystem::exists(brought, error) ? shipped
                                                                                             : brought;
}

std::optional<std::string> readFile(const std::filesystem::path& path) {
  std::error_code error;
  // A directory can be opened like a file on Linux, but its end position is no usable size for the
  // string below.
  if (std::filesystem::is_directory(path, error)) return {};
  std::ifstream in(path, std::ios::binary | std::ios::ate);
  if (!in) return {};
  std::string bytes(std::size_t(in.tellg()), 0);
  in.seekg(0);
  if (!in.read(bytes.data(), std::streamsize(bytes.size()))) return {};
  return bytes;
}

// write() may take only a part of the bytes, so the loop goes on with the rest. Empty input
// succeeds without a call.
static bool writeAll(int file, std::string_view bytes) {
  while (!bytes.empty()) {
    const ssize_t n = write(file, bytes.data(), bytes.size());
    if (n <= 0) return false;
    bytes.remove_prefix(std::size_t(n));
  }
  return true;
}

static bool write(const std::filesystem::path& path, std::string_view bytes, mode_t rights) {
  std::error_code error;
  if (path.has_parent_path()) std::filesystem::create_directories(path.parent_path(), error);
  // The new file lies in the same folder as the old one, because rename() can't move a file to
  // another file system.
  auto beside = path;
  beside += ".new";
  std::filesystem::remove(beside, error);  // a file left by a crash may have other access rights
  const int file = open(beside.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, rights);
  if (file < 0) return false;
  // Without fsync() the rename might reach the disk before the content.
  bool good = writeAll(file, bytes) && fsync(file) == 0;
  // close() stands first so that it runs even after a failed write; its own failure counts too, as
  // it may report a late write error.
  good = close(file) == 0 && good;
  if (good) std::filesystem::rename(beside, path, error);
  if (good && !error) return true;
  std::filesystem::remove(beside, error);
  return false;
}

bool writeFile(const std::filesystem::path& path, std::string_view bytes) { return write(path, bytes, 0644); }
bool writePrivateFile(const std::filesystem::path& path, std::string_view bytes) {
  return write(path, bytes, 0600);
}

// Writes straight into the file, unlike writeFile(), so a failure may leave a part of the bytes at
// its end.
bool appendFile(const std::filesystem::path& path, std::string_view bytes) {
  std::error_code error;
  if (path.has_parent_path()) std::filesystem::create_directories(path.parent_path(), error);
  const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0644);
  if (file < 0) return false;
  const bool good = writeAll(file, bytes);
  return close(file) == 0 && good;
}

// "/" isn't among the good characters, so a name can't lead into another folder, and the rule for
// the first character also refuses "..".
bool isFileName(std::string_view name) {
  constexpr std::string_view GOOD = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_-.";
  return !name.empty() && name.size() <= 64 && !name.starts_with('.') &&
         name.find_first_not_of(GOOD) == name.npos;
}

std::filesystem::path folderWith(std::initializer_list<const char*> names) {
  std::error_code error;
  const auto program = std::filesystem::read_symlink("/proc/self/exe", error);
  // If the link can't be read, the program's path is empty and its search ends at once. Each
  // search stops before the root folder, which has no relative path and isn't tested.
  for (auto folder : {program.parent_path(), std::filesystem::current_path(error)})
    for (; folder.has_relative_path(); folder = folder.parent_path())
      if (std::ranges::all_of(
              names, [&](const char* name) { return std::filesystem::exists(folder / name, error); }))
        return folder;
  return {};
}

std::string hex(std::string_view bytes) {
  std::string text;
  for (const char byte : bytes) {
    // char may be signed; "& 15" removes the copies of the sign bit that the shift brings in. The
    // byte 0xe9 is -23, shifted -2, and -2 & 15 is 14, so "e".
    text += "0123456789abcdef"[byte >> 4 & 15];
    text += "0123456789abcdef"[byte & 15];
  }
  return text;
}

static std::string hex(const unsigned char* bytes, unsigned count) {
  return hex({reinterpret_cast<const char*>(bytes), count});
}

std::string md5Hex(std::string_view text) {
  unsigned char digest[EVP_MAX_MD_SIZE];
  unsigned length = 0;
  EVP_Digest(text.data(), text.size(), digest, &length, EVP_md5(), nullptr);
  return hex(digest, length);
}

std::string hmacMd5Hex(std::string_view key, std::string_view text) {
  unsigned char digest[EVP_MAX_MD_SIZE];
  unsigned length = 0;
  HMAC(EVP_md5(), key.data(), int(key.size()), reinterpret_cast<const unsigned char*>(text.data()),
       text.size(), digest, &length);
  return hex(digest, length);
}

}
