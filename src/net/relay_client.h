// The client of the relay (server/relay.h). The relay passes messages between devices during online
// battles. After a lost connection, the client reconnects.
#pragma once
#include "api/peer_connection.h"
#include "engine/ports.h"
#include "net/protocol.h"

namespace net {

class RelayClient {
 public:
  RelayClient(const Access&, engine::Sockets&, engine::Clock&);
  // Joins a channel, and returns at once. Every 3 s, the client sends a ping, which the relay sends back. If
  // a ping doesn't come back, the client reconnects about 15 s after sending it. If that doesn't help, the
  // connection is `lost` about 24 s after the ping.
  std::unique_ptr<api::PeerConnection> join(std::string channel);

 private:
  const std::string host;
  const int port;
  const std::string sender;  // marks our own messages; chosen at random for each run
  engine::Sockets& sockets;
  engine::Clock& clock;
};

}
