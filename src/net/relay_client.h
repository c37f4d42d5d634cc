// The client of the relay, which connects two devices over TCP. It reconnects after a lost connection.
#pragma once
#include "api/peer_connection.h"
#include "engine/ports.h"
#include "net/protocol.h"

namespace net {

class RelayClient {
 public:
  RelayClient(const Access&, engine::Sockets&, engine::Clock&);
  // Joins a channel, and returns at once. The connection sends itself a ping through the relay every 3 s. If a
  // ping doesn't come back, it connects again after about 15 s, and gives up after about 24 s.
  std::unique_ptr<api::PeerConnection> join(std::string channel);

 private:
  const std::string host;
  const int port;
  const std::string owner;  // marks our own messages; chosen at random for each run
  engine::Sockets& sockets;
  engine::Clock& clock;
};

}
