// The game's side of the relay: lines to other devices over TCP.
#pragma once
#include "api/peer_connection.h"
#include "engine/ports.h"
#include "net/protocol.h"

namespace net {

class RelayClient {
 public:
  RelayClient(const Access&, engine::Sockets&, engine::Clock&);
  // Returns at once. A line that breaks is joined anew at once, as often as it breaks. One that stays silent:
  //   every 3 s      a ping to ourselves
  //   after 10 s     without its echo: joined anew
  //   after 20 s     lost
  std::unique_ptr<api::PeerConnection> join(std::string channel);

 private:
  const std::string host;
  const int port;
  const std::string owner;  // by which a game knows its own messages; drawn anew for each run
  engine::Sockets& sockets;
  engine::Clock& clock;
};

}
