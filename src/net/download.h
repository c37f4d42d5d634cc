// Common parts of the downloads of levels and pictures.
#pragma once
#include <filesystem>
#include <functional>
#include <string_view>

#include "engine/app.h"

namespace net {

using FileDone = std::function<void(bool isThere)>;

constexpr engine::Ms FILE_TIMEOUT = 60'000;
constexpr std::uintmax_t LARGEST_DOWNLOAD = 32 << 20;  // bytes

// Moves a downloaded file to its place, unless it is empty, too large, or refused by `isValid`. Without
// `isValid`, the content isn't checked.
bool moveIfValid(const std::filesystem::path& from, const std::filesystem::path& to,
                 const std::function<bool(std::string_view)>& isValid);

}
