// The client of the relay, which connects two devices over TCP. It reconnects after a lost connection.
#pragma once
#include "api/peer_connection.h"
#include "engine/ports.h"
#include "net/protocol.h"

namespace net {

class RelayClient {
 public:
  RelayClient(const Access&, engine::Sockets&, engine::Clock&);
  // Joins a channel, and returns at once. A broken connection is restored each time. If the relay is silent:
  //   every 3 s      a ping to ourselves
  //   after 10 s     without its echo: connects again
  //   after 20 s     gives up
  std::unique_ptr<api::PeerConnection> join(std::string channel);

 private:
  const std::string host;
  const int port;
  const std::string owner;  // marks our own messages; chosen at random for each run
  engine::Sockets& sockets;
  engine::Clock& clock;
};

}
