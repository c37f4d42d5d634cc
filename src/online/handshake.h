// The handshake of two devices that the server has paired for a battle. They exchange messages on a channel of
// their own. When both have the battle's record (the armies and the map), they start the battle together.
#pragma once
#include <memory>
#include <string>

#include "api/peer_connection.h"
#include "engine/types.h"

namespace online {

// The name of a channel for one battle. The server sends `key` only to the two players, so nobody else can join
// the channel. If `key` is empty, the channel isn't protected.
inline std::string channelName(const char* kind, std::int64_t battle, const std::string& key) {
  return kind + std::to_string(battle) + (key.empty() ? "" : "-" + key);
}

class Handshake {
 public:
  enum class Next : std::uint8_t {
    nothing,
    fetch,  // the opponent is there: get the battle's record. Returned once
    enter,  // both have the record, and the connection can be closed
  };
  // `isHost`: this device gives the signal to start.
  Handshake(std::unique_ptr<api::PeerConnection> connection, bool isHost)
      : connection(std::move(connection)), isHost(isHost) {}
  Next step(engine::Ms elapsed);  // call it each frame
  void hasRecord() { isReady = true; }
  // Sends a text for debugging. The other device ignores it.
  void note(const char* what) { connection->send(std::string("debug: ") + what); }

 private:
  Next hear(const api::Message&);
  std::unique_ptr<api::PeerConnection> connection;
  const bool isHost;
  bool hasMet = false, isReady = false;
  static constexpr engine::Ms CALL = 1500;
  engine::Ms sinceCall = CALL;
};

}
