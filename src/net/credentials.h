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
  bool operator==(const Credentials&) const = default;
};

class CredentialStore {
 public:
  explicit CredentialStore(std::filesystem::path file);
  bool isNew() const { return known.empty(); }
  const Credentials* find(const std::string& server) const;
  bool keep(const std::string& server, const Credentials&);
  // Stores the credentials of a loaded backup, but find() still returns the former ones. Call keep() after the
  // new id is in the saved game. If the game crashes before that, decide() chooses at the next start.
  bool storeForLater(const std::string& server, const Credentials&);
  // At the start: uses the credentials from storeForLater() if the saved game has their id, and deletes them
  // otherwise.
  void decide(const std::string& server, std::int64_t savedId);

 private:
  bool write() const;
  const std::filesystem::path file;
  std::map<std::string, Credentials> known, awaited;
};

}
