// The game server as far as the rooms of the game speak with it. The network client derives from this; as it
// stands it is a server that is never reached.
#pragma once
#include <filesystem>

#include "api/gateway.h"

namespace api {

struct PeerConnection;  // peer_connection.h

class Server : public Gateway {
 public:
  // What the server knows of the player, into his data.
  virtual void updateMyData(std::function<void(Outcome)> done = {});
  // A level that the game didn't bring along, into the caches folder. `done` tells whether it is there.
  virtual void getSingleLevel(engine::Owner& owner, std::string level, std::function<void(bool)> done);
  // The same for the map of an online battle.
  virtual void getOnlineLevel(engine::Owner& owner, std::string level, std::function<void(bool)> done);
  // Ways over a mission's map that were searched beforehand. The battle uses them when they have come.
  virtual void uploadLevelCache(int mission, bool isPacked);
  // A line to all other devices on this channel. Dropping it leaves the channel.
  virtual std::unique_ptr<PeerConnection> join(std::string channel);
  // Such ways for other players: an archive, and the kind of its level (1 mission, 2 of a pack, 3 online).
  virtual void sendLevelCache(engine::Owner& owner, std::filesystem::path archive, int levelKind,
                              std::function<void(bool)> done);
  virtual const std::string& address() const;  // where it listens
  // A push notification, so many seconds from now.
  virtual void remind(std::int64_t seconds, std::string text);

 protected:
  void exchange(engine::Owner*, const Request&, std::string form, AnswerHandler) override;
};

}
