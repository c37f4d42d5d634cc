// Files that developers send for every game to fetch: the ways over a level that were searched beforehand.
#pragma once
#include <filesystem>
#include <string_view>

#include "server/actions.h"

namespace server {

// Into a folder below `files`, in place of an older one. `bytes`: as the request carried them.
json storeUpload(const Request&, const std::filesystem::path& files, std::string_view bytes);

// A player's own picture, for others to fetch.
constexpr std::string_view AVATAR = "avatar.jpg";
json storeAvatar(const Request&, const std::filesystem::path& files, std::string_view bytes);

}
