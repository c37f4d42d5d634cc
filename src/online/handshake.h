// The handshake of two devices that the server has paired. They find each other on a channel of their own,
// and start the battle together when both have its record.
#pragma once
#include <memory>
#include <string>

#include "api/peer_connection.h"
#include "engine/types.h"

namespace online {

// Only the two players get the key, so nobody else can listen or send on their channel.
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
  // Sends a note that the other device ignores. In a log of the channel, it shows where a search has stopped.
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
