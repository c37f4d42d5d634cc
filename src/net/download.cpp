/*
 * Checks a finished download by size and content, then puts it in its final place.
 */
#include "net/download.h"

#include "engine/files.h"

namespace net {

bool moveIfValid(const std::filesystem::path& from, const std::filesystem::path& to,
                 const std::function<bool(std::string_view)>& isValid) {
  std::error_code error;
  // The size is tested before the reading, so that a huge file isn't loaded into memory.
  const auto size = std::filesystem::file_size(from, error);
  if (error || size == 0 || size > LARGEST_DOWNLOAD) return false;
  const auto bytes = engine::readFile(from);
  if (!bytes || (isValid && !isValid(*bytes))) return false;
  std::filesystem::rename(from, to, error);
  return !error || engine::writeFile(to, *bytes);  // rename() fails if the folders are on two disks
}

}
