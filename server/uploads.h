// Uploaded files: path caches of levels, which developers send, and pictures of players.
#pragma once
#include <filesystem>
#include <string_view>

#include "server/actions.h"

namespace server {

// Stores a path cache below `files`. Replaces an older file of the same name. `bytes`: the content of the file.
json storeUpload(const Request&, const std::filesystem::path& files, std::string_view bytes);

// Stores the player's picture for other clients to download. The field `filename` of such a request is AVATAR.
constexpr std::string_view AVATAR = "avatar.jpg";
json storeAvatar(const Request&, const std::filesystem::path& files, std::string_view bytes);

}
