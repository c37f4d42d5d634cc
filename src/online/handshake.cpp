#include "online/handshake.h"

namespace online {

Handshake::Next Handshake::step(engine::Ms elapsed) {
  while (const auto message = connection->take())
    if (const Next next = hear(*message); next != Next::nothing) return next;
  sinceCall += elapsed;
  if (sinceCall < CALL_INTERVAL || connection->state() != api::PeerConnection::up) return Next::nothing;
  sinceCall = 0;
  if (!hasMet)
    connection->send(WHO_IS_HERE);
  else if (isHost && isReady)
    connection->send(READY);
  return Next::nothing;
}

Handshake::Next Handshake::hear(const api::Message& message) {
  const bool isGreeting = message.action == WHO_IS_HERE;
  if (isGreeting) connection->send(GET_UNITS);
  if (isGreeting || message.action == GET_UNITS)
    return std::exchange(hasMet, true) ? Next::nothing : Next::fetch;
  if (!isReady) return Next::nothing;
  if (message.action == READY && !isHost) connection->send(ME_TOO);
  if (message.action == ME_TOO && isHost) {
    connection->send(GO);
    return Next::enter;
  }
  return message.action == GO && !isHost ? Next::enter : Next::nothing;
}

}
