// Sends files to the server. HTTP headers carry the fields that other requests send as a form (protocol.h).
#pragma once
#include <string>

#include "net/connection.h"

namespace net {

class Uploads {
 public:
  explicit Uploads(Connection& connection) : connection(connection) {}

  using Sent = std::function<void(bool isAccepted)>;
  void sendAvatar(engine::Owner&, std::filesystem::path jpeg, Sent);  // the player's own picture
  // The path cache of a level, for other players to download. `levelKind`: 1 mission, 2 mission of a pack, 3
  // online.
  void sendPathCache(engine::Owner&, std::filesystem::path archive, int levelKind, Sent);

 private:
  void sendFile(engine::Owner&, std::filesystem::path, FormFields headers, std::string type, Sent);

  Connection& connection;
};

}
