#include "online/session.h"

#include "online/report_codec.h"

namespace online {

namespace {

constexpr engine::Ms CALL = 1500, ALIVE = 1000;
// The opponent counts as silent after SILENT ms, and as gone after GONE ms. Only the messages "are_you_here"
// and "yes_im_here" end a silence.
constexpr engine::Ms SILENT = 5000, GONE = 25'000;
constexpr std::string_view POINTS = "ally_tap";

}

Session::Session(std::unique_ptr<api::PeerConnection> connection, bool isHost,
                 std::function<void(const std::string&)> log)
    : connection(std::move(connection)), isHost(isHost), log(std::move(log)), sinceCall(CALL) {}

void Session::step(engine::Ms elapsed) {
  if (now == alone) return;
  reports.step(elapsed);
  answers.step(elapsed);
  silence += elapsed;
  if (connection->state() != api::PeerConnection::up || elapsed > SILENT) absence += elapsed;
  // Don't read the messages that have come during a long pause: the opponent no longer waits.
  if (now == together && silence > GONE) return goAlone();
  while (const auto message = connection->take()) hear(*message);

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

bool Session::isCut() const { return silence > SILENT && absence > silence / 2; }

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
    if (answers.take()) connection->send(word, value);
  };
  // The guest repeats this question until an answer arrives.
  if (action == "who_is_here" && isHost && !isClosed) answer("you_are_second_player", {{"player", false}});
  if (action == "are_you_here") answer("yes_im_here");
  if (action == "are_you_here" || action == "yes_im_here") silence = absence = 0;
  if (action == POINTS && pointed) {
    if (const auto at = decodePoint(told.value); at && reports.take()) pointed(*at);
  }
  if (!isReport(action)) return;
  auto report = decodeReport(action, told.value);
  // Invalid reports don't use up the rate limit.
  if (!report) return drop(told.action);
  if (!reports.take()) return drop("too much at once");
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
