// The game's side of the relay: lines to other devices over TCP.
#pragma once
#include "api/line.h"
#include "engine/ports.h"
#include "net/protocol.h"

namespace net {

class Relay {
 public:
  Relay(const Access&, engine::Sockets&, engine::Clock&);
  // Returns at once. A line that stays silent is joined anew, and given up in the end:
  //   every 3 s      a ping to ourselves
  //   after 10 s     without its echo: joined anew, every 3 s
  //   after 20 s     in a row, or 60 s in all: lost
  std::unique_ptr<api::Line> join(std::string channel);

 private:
  const std::string host;
  const int port;
  const std::string owner;  // by which a game knows its own messages; drawn anew for each run
  engine::Sockets& sockets;
  engine::Clock& clock;
};

}
