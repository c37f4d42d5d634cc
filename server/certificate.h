// The key and certificate of a server that speaks HTTPS without a reverse proxy.
#pragma once
#include <filesystem>
#include <string>

namespace server {

// A private key and a certificate for it, both as PEM text. They are stored in `file`. If it doesn't exist, makes new
// ones or, unless `isNeeded`, returns nothing. Throws std::runtime_error if the file can't be read or written.
std::string certificateIn(const std::filesystem::path& file, bool isNeeded);
// Identifies the key, in the form that curl expects. Throws std::runtime_error if `certificate` holds no key.
std::string fingerprint(const std::string& certificate);

}
