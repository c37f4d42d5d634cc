#include "online/handshake.h"

namespace online {

Handshake::Next Handshake::step(engine::Ms elapsed) {
  while (const auto message = line->take())
    if (const Next next = hear(*message); next != Next::nothing) return next;
  sinceCall += elapsed;
  if (sinceCall < CALL || line->state() != api::Line::up) return Next::nothing;
  sinceCall = 0;
  if (!hasMet)
    line->send("who_is_here");
  else if (isHost && isReady)
    line->send("ready_to_start");
  return Next::nothing;
}

Handshake::Next Handshake::hear(const api::Message& told) {
  const bool isGreeting = told.action == "who_is_here";
  if (isGreeting) line->send("get_units_for_the_battle");
  if (isGreeting || told.action == "get_units_for_the_battle")
    return std::exchange(hasMet, true) ? Next::nothing : Next::fetch;
  if (!isReady) return Next::nothing;
  if (told.action == "ready_to_start" && !isHost) line->send("me_too");
  if (told.action == "me_too" && isHost) {
    line->send("gogogo");
    return Next::enter;
  }
  return told.action == "gogogo" && !isHost ? Next::enter : Next::nothing;
}

}
