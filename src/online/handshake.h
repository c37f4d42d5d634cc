// The handshake of two devices that the server has paired for a battle. On a channel of their own, they say:
//   who_is_here                both, again and again until they hear each other
//   get_units_for_the_battle   the answer; both now get the battle's record (the armies and the map)
//   ready_to_start             the host has the record; again and again until the guest answers
//   me_too                     the guest has it, too
//   gogogo                     the host enters the battle, and the guest when it hears this
#pragma once
#include <memory>
#include <string>
#include <string_view>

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
  static constexpr std::string_view WHO_IS_HERE = "who_is_here", GET_UNITS = "get_units_for_the_battle",
                                    READY = "ready_to_start", ME_TOO = "me_too", GO = "gogogo";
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
  static constexpr engine::Ms CALL_INTERVAL = 1500;
  engine::Ms sinceCall = CALL_INTERVAL;
};

}
