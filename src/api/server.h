// The game server, as the other parts of the game use it. net::Client implements it; this base class behaves
// like a server that can't be reached.
#pragma once
#include <filesystem>

#include "api/gateway.h"

namespace api {

struct PeerConnection;  // peer_connection.h

class Server : public Gateway {
 public:
  // Requests what the server knows about the player, and stores it.
  virtual void updateMyData(std::function<void(Outcome)> done = {});
  // Downloads a level into the caches folder. `done` tells whether it is there.
  virtual void getMissionLevel(engine::Owner& owner, std::string level, std::function<void(bool)> done);
  // Downloads the map of an online battle in the same way.
  virtual void getOnlineLevel(engine::Owner& owner, std::string level, std::function<void(bool)> done);
  // Downloads the path cache of a mission: paths that were searched beforehand. A battle uses it if it is there
  // when the battle is loaded.
  virtual void getMissionPathCache(int mission, bool isPacked);
  // Joins a channel for messages between players' devices. Destroying the returned connection leaves the
  // channel.
  virtual std::unique_ptr<PeerConnection> join(std::string channel);
  // Uploads a path cache for other players: an archive, and the kind of its level (1 mission, 2 mission of a
  // pack, 3 online).
  virtual void sendPathCache(engine::Owner& owner, std::filesystem::path archive, int levelKind,
                             std::function<void(bool)> done);
  virtual const std::string& address() const;  // of the HTTP server
  // Requests a push notification for the player after `seconds`.
  virtual void remind(std::int64_t seconds, std::string text);

 protected:
  void exchange(engine::Owner*, const Request&, std::string form, AnswerHandler) override;
};

}
