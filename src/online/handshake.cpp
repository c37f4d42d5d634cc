#include "online/handshake.h"

namespace online {

Handshake::Next Handshake::step(engine::Ms elapsed) {
  while (const auto message = connection->take())
    if (const Next next = hear(*message); next != Next::nothing) return next;
  sinceCall += elapsed;
  if (sinceCall < CALL || connection->state() != api::PeerConnection::up) return Next::nothing;
  sinceCall = 0;
  if (!hasMet)
    connection->send("who_is_here");
  else if (isHost && isReady)
    connection->send("ready_to_start");
  return Next::nothing;
}

Handshake::Next Handshake::hear(const api::Message& told) {
  const bool isGreeting = told.action == "who_is_here";
  if (isGreeting) connection->send("get_units_for_the_battle");
  if (isGreeting || told.action == "get_units_for_the_battle")
    return std::exchange(hasMet, true) ? Next::nothing : Next::fetch;
  if (!isReady) return Next::nothing;
  if (told.action == "ready_to_start" && !isHost) connection->send("me_too");
  if (told.action == "me_too" && isHost) {
    connection->send("gogogo");
    return Next::enter;
  }
  return told.action == "gogogo" && !isHost ? Next::enter : Next::nothing;
}

}
