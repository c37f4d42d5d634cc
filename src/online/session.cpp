#include "online/session.h"

#include "online/handshake.h"
#include "online/report_codec.h"

namespace online {

namespace {

// The guest says WHO_IS_HERE until the host answers with SECOND_PLAYER. Then both ask every second whether the
// other is still there.
constexpr std::string_view SECOND_PLAYER = "you_are_second_player";
constexpr std::string_view ARE_YOU_HERE = "are_you_here", YES = "yes_im_here";
constexpr std::string_view TAP = "ally_tap";
constexpr engine::Ms CALL_INTERVAL = 1500, QUESTION_INTERVAL = 1000;
// The other device counts as silent after SILENT ms, and as gone after GONE ms. Only ARE_YOU_HERE and YES end a
// silence.
constexpr engine::Ms SILENT = 5000, GONE = 25'000;

}

Session::Session(std::unique_ptr<api::PeerConnection> connection, bool isHost,
                 std::function<void(const std::string&)> log)
    : connection(std::move(connection)), isHost(isHost), log(std::move(log)), sinceCall(CALL_INTERVAL) {}

void Session::step(engine::Ms elapsed) {
  if (current == alone) return;
  reportLimit.step(elapsed);
  answerLimit.step(elapsed);
  silence += elapsed;
  if (connection->state() != api::PeerConnection::up || elapsed > SILENT) absence += elapsed;
  // Don't read the messages that have come during a long pause: the other device no longer waits.
  if (current == together && silence > GONE) return goAlone();
  while (const auto message = connection->take()) hear(*message);

  sinceCall += elapsed;
  if (current == calling && !isHost && sinceCall >= CALL_INTERVAL) {
    sinceCall = 0;
    connection->send(Handshake::WHO_IS_HERE);
  } else if (current == together && sinceCall >= QUESTION_INTERVAL) {
    sinceCall = 0;
    connection->send(ARE_YOU_HERE);
  }
}

void Session::goAlone() {
  current = alone;
  connection.reset();
}

bool Session::isCut() const { return silence > SILENT && absence > silence / 2; }

battle::Connection Session::connectionState() const {
  return current != together ? battle::Connection::none
         : silence < SILENT  ? battle::Connection::connected
                             : battle::Connection::silent;
}

void Session::hear(const api::Message& message) {
  const std::string_view action = message.action;
  if (current == calling) {
    if (action == (isHost ? Handshake::WHO_IS_HERE : SECOND_PLAYER)) begin(message.sender);
  }
  if (message.sender != other || current != together) return;
  const auto answer = [this](std::string_view reply, const nlohmann::json& value = nullptr) {
    if (answerLimit.take()) connection->send(reply, value);
  };
  // The guest repeats this question until an answer arrives.
  if (action == Handshake::WHO_IS_HERE && isHost && !isClosed) answer(SECOND_PLAYER, {{"player", false}});
  if (action == ARE_YOU_HERE) answer(YES);
  if (action == ARE_YOU_HERE || action == YES) silence = 0;
  // A question may be an old one that the relay delivers after an outage. Only an answer proves that the
  // other device has heard this one again.
  if (action == YES) absence = 0;
  if (action == TAP && pointed) {
    if (const auto at = decodePoint(message.value); at && reportLimit.take()) pointed(*at);
  }
  if (!isReport(action)) return;
  auto report = decodeReport(action, message.value);
  // Invalid reports don't use up the rate limit.
  if (!report) return drop(message.action);
  if (!reportLimit.take()) return drop("too many at once");
  heard.push_back(std::move(*report));
}

void Session::begin(const std::string& sender) {
  current = together;
  other = sender;
  silence = absence = 0;
}

void Session::drop(const std::string& what) {
  if (++dropped == 1 && log) log("Ignored a report of the other device: " + what);
}

void Session::point(core::MapPoint at) {
  if (current == together) connection->send(TAP, encodePoint(at));
}

void Session::tell(const battle::Report& report) {
  if (current != together) return;
  const EncodedReport encoded = encodeReport(report);
  connection->send(encoded.action, encoded.value);
}

}
