// Two devices that the server has paired look for each other on a channel of their own, and set out into the
// battle together once both know its record.
#pragma once
#include <memory>
#include <string>

#include "api/peer_connection.h"
#include "engine/types.h"

namespace online {

// The server gives the key to these two alone, so nobody else can listen to them or speak in their place.
inline std::string channelName(const char* kind, std::int64_t battle, const std::string& key) {
  return kind + std::to_string(battle) + (key.empty() ? "" : "-" + key);
}

class Handshake {
 public:
  enum class Next : std::uint8_t {
    nothing,
    fetch,  // the other one is there: time for the record. Told once
    enter,  // both have it. The line may be dropped
  };
  // `isHost`: the one who calls when it goes on.
  Handshake(std::unique_ptr<api::PeerConnection> connection, bool isHost)
      : connection(std::move(connection)), isHost(isHost) {}
  Next step(engine::Ms elapsed);  // each frame
  void hasRecord() { isReady = true; }
  // Means nothing to the other one. Whoever watches the channel sees by it where a search hangs.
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
