#include "online/session.h"

#include "online/report_codec.h"

namespace online {

namespace {

constexpr engine::Ms CALL = 1500, ALIVE = 1000;
// The opponent counts as silent after SILENT ms, and as gone after GONE ms. Only the messages "are_you_here"
// and "yes_im_here" end a silence.
constexpr engine::Ms SILENT = 5000, GONE = 25'000;
constexpr std::string_view POINTS = "ally_tap";
// Rate limit for incoming reports and taps. An army of 35 units sends about 40 reports a second, or more
// in a fight.
constexpr double MOST_AT_ONCE = 2000, MOST_A_SECOND = 400;
constexpr double MOST_ANSWERS = 10;  // answers a second; the relay disconnects clients that send too much

}

Session::Session(std::unique_ptr<api::PeerConnection> connection, bool isHost,
                 std::function<void(const std::string&)> log)
    : connection(std::move(connection)),
      isHost(isHost),
      log(std::move(log)),
      sinceCall(CALL),
      reportsLeft(MOST_AT_ONCE),
      answersLeft(MOST_ANSWERS) {}

void Session::step(engine::Ms elapsed) {
  if (now == alone) return;
  reportsLeft = std::min(reportsLeft + elapsed / 1000 * MOST_A_SECOND, MOST_AT_ONCE);
  answersLeft = std::min(answersLeft + elapsed / 1000 * MOST_ANSWERS, MOST_ANSWERS);
  silence += elapsed;
  if (connection->state() != api::PeerConnection::up || elapsed > SILENT) absence += elapsed;
  while (const auto message = connection->take()) hear(*message);
  // A frame longer than GONE means that this device was paused. The opponent's device no longer waits for it.
  wasCut = connection->state() == api::PeerConnection::lost || (now == together && elapsed > GONE);
  if (now == together && silence > GONE) {
    // Perhaps the opponent is still there, and only our own connection is down.
    wasCut |= connection->state() != api::PeerConnection::up;
    return goAlone();
  }
  if (wasCut) return goAlone();

  sinceCall += elapsed;
  if (now == calling && !isHost && sinceCall >= CALL) {
    sinceCall = 0;
    connection->send("who_is_here");
  } else if (now == together && sinceCall >= ALIVE) {
    sinceCall = 0;
    connection->send("are_you_here");
  }
}

void Session::goAlone() {
  now = alone;
  connection.reset();
}

bool Session::isCut() const {
  return wasCut || (connection && silence > SILENT && connection->state() != api::PeerConnection::up);
}

// The opponent's device waits GONE ms for this device. So an absence of up to SHORT ms can't have ended the
// battle.
bool Session::cameBackToNobody() const {
  constexpr engine::Ms SHORT = 10'000;
  return now == alone && absence > SHORT;
}

battle::Peer Session::peer() const {
  return now != together ? battle::Peer::none : silence < SILENT ? battle::Peer::heard : battle::Peer::silent;
}

void Session::hear(const api::Message& told) {
  const std::string_view action = told.action;
  if (now == calling) {
    if (action == (isHost ? "who_is_here" : "you_are_second_player")) begin(told.owner);
  }
  if (told.owner != other || now != together) return;
  const auto answer = [this](std::string_view word, const nlohmann::json& value = nullptr) {
    if (answersLeft >= 1) {
      --answersLeft;
      connection->send(word, value);
    }
  };
  // The guest repeats this question until an answer arrives.
  if (action == "who_is_here" && isHost && !isClosed) answer("you_are_second_player", {{"player", false}});
  if (action == "are_you_here") answer("yes_im_here");
  if (action == "are_you_here" || action == "yes_im_here") silence = absence = 0;
  if (action == POINTS && pointed) {
    if (const auto at = decodePoint(told.value); at && --reportsLeft >= 0) pointed(*at);
  }
  if (!isReport(action)) return;
  auto report = decodeReport(action, told.value);
  // Invalid reports don't use up the rate limit.
  if (!report) return drop(told.action);
  if (--reportsLeft < 0) return drop("too much at once");
  heard.push_back(std::move(*report));
}

void Session::begin(const std::string& owner) {
  now = together;
  other = owner;
  silence = absence = 0;
}

void Session::drop(const std::string& what) {
  if (++dropped == 1 && log) log("The other device says what makes no sense: " + what);
}

void Session::point(core::MapPoint at) {
  if (now == together) connection->send(POINTS, encodePoint(at));
}

void Session::tell(const battle::Report& report) {
  if (now != together) return;
  const EncodedReport told = encodeReport(report);
  connection->send(told.action, told.value);
}

}
