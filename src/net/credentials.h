// The player's credentials on each server: their id, and the secret with which the game signs their requests.
// The credentials are in a file of their own. The saved game must not contain the secret, because backups are
// copies of the saved game.
#pragma once
#include <cstdint>
#include <filesystem>
#include <map>
#include <string>

namespace net {

struct Credentials {
  std::int64_t id = 0;
  std::string secret;
};

class CredentialStore {
 public:
  explicit CredentialStore(std::filesystem::path file);
  bool isNew() const { return known.empty(); }
  const Credentials* find(const std::string& server) const;
  [[nodiscard]] bool keep(const std::string& server, const Credentials&);

 private:
  const std::filesystem::path file;
  std::map<std::string, Credentials> known;
};

}
