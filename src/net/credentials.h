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
  CredentialStore(std::filesystem::path file, std::string server);
  bool isNew() const { return known.empty(); }
  // `player`: the id in the saved game. Null: the player has no credentials on this server.
  const Credentials* find(std::int64_t player) const;
  // `replaced`: the player whose game another player's game has replaced. Their credentials on other servers stay
  // with their game, until that is loaded again.
  [[nodiscard]] bool keep(const Credentials&, std::int64_t replaced = 0);
  // For a backup that is being loaded: find() returns these credentials as soon as the saved game has their id.
  [[nodiscard]] bool prepare(const Credentials&);

 private:
  using ByServer = std::map<std::string, Credentials>;
  bool write(ByServer);

  const std::filesystem::path file;
  const std::string server, prepared;  // keys of `known`
  ByServer known;
};

}
