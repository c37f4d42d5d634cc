// Who the player is on each server that he has played on: the number that it gave him, and the secret with
// which he proves it. Kept in a file that only its owner may read, never among the player's data: those
// travel with backups.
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
  // Whoever fetches a saved game becomes the player that it belongs to. The game's file and this one can't be
  // written at once: the new identity waits here, and counts as soon as the game's file bears its number.
  bool await(const std::string& server, const Credentials&);
  void decide(const std::string& server, std::int64_t savedId);  // at the start

 private:
  bool write() const;
  const std::filesystem::path file;
  std::map<std::string, Credentials> known, awaited;
};

}
