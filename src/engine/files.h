// Reads and writes files, and computes digests.
#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

std::optional<std::string> readFile(const std::filesystem::path&);  // nothing: missing or unreadable
// An atomic write: it creates missing folders, writes a new file and renames it. After a crash there is the
// old file or the new one, never a part.
bool writeFile(const std::filesystem::path&, std::string_view bytes);
// Like writeFile(), but only the owner of the file may read it.
bool writePrivateFile(const std::filesystem::path&, std::string_view bytes);
bool appendFile(const std::filesystem::path&, std::string_view bytes);

// Whether a name from outside is safe as a file name: up to 64 letters, digits, "_", "-" and ".", and no "." at
// the start.
bool isFileName(std::string_view);

// The nearest folder that contains all these names. The search goes upwards from the program's folder, then
// from the current one. Empty: there is none.
std::filesystem::path folderWith(std::initializer_list<const char*> names);

std::string hex(std::string_view bytes);  // two lower-case digits for each byte
std::string md5Hex(std::string_view);
std::string hmacMd5Hex(std::string_view key, std::string_view text);

}
