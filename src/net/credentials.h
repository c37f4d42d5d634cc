// The player's credentials on each server: the id that the server gave them, and the secret that proves it.
// They are in a file that only its owner may read, and not among the player's data, because those travel with
// backups.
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
  // Stores the credentials that come with a backup. The saved game and this file can't be written at the same
  // time, so the new credentials wait here until the saved game has their id.
  bool await(const std::string& server, const Credentials&);
  // At the start: uses the waiting credentials if the saved game has their id, and drops them otherwise.
  void decide(const std::string& server, std::int64_t savedId);

 private:
  bool write() const;
  const std::filesystem::path file;
  std::map<std::string, Credentials> known, awaited;
};

}
