/*
 * Unpacks one level's text from a zip archive, which is opened and released on each call.
 */
#include "tools/shipped_levels.h"

#include <zip.h>

#include <stdexcept>

std::string shippedLevel(const std::string& name) {
  // The path is relative, so the working directory must contain src.
  zip_t* archive = zip_open("src/levels/levels.zip", ZIP_RDONLY, nullptr);
  if (!archive) throw std::runtime_error("src/levels/levels.zip cannot be opened");
  std::string text;
  if (zip_file_t* file = zip_fopen(archive, (name + ".level").c_str(), 0)) {
    char part[65536];
    for (zip_int64_t size; (size = zip_fread(file, part, sizeof part)) > 0;)
      text.append(part, std::size_t(size));
    zip_fclose(file);
  }
  zip_discard(archive);
  // A missing entry and an empty one both leave text empty and throw.
  if (text.empty()) throw std::runtime_error("the archive holds no " + name);
  return text;
}
