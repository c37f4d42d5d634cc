/*
 * Checks how two devices meet on a channel, exchange reports and notice that the opponent or the
 * connection is gone. The tests step both ends by hand, in frames of a simulated clock, so half a
 * minute of silence costs no real waiting. Reports enter by tell() on one end and leave by take()
 * on the other, and between these calls the tests cut the network or add false messages.
 */
#include "online/session.h"

#include <gtest/gtest.h>

#include "online/handshake.h"
#include "tests/online/simulated_network.h"

namespace {

using online::Handshake, online::Session;
using namespace battle::report;
// Milliseconds in a frame. The clock of the network and the sessions must advance by the same
// step, or delays and time limits wouldn't fit together.
constexpr double FRAME = 1000.0 / 60;

TEST(Handshake, StartsWhenBothDevicesHaveTheRecord) {
  struct {
    double delay;
    int lost, late;  // `late`: ms by which the guest arrives later
  } const cases[] = {{0, 0, 0}, {300, 10, 0}, {50, 0, 20'000}};
  for (const auto& c : cases) {
    SimulatedNetwork air;
    air.delay = c.delay, air.lost = c.lost;
    std::optional<Handshake> sides[2];
    // In both arrays, 0 means that it hasn't happened yet.
    double fetched[2] = {}, entered[2] = {};
    // The limit of a minute ends the loop if the devices never agree.
    for (; air.time < 60'000 && !(entered[0] && entered[1]); air.time += FRAME)
      for (int i = 0; i < 2; ++i) {
        if (!sides[i] && air.time >= c.late * i) sides[i].emplace(air.join("lobbyChannel7"), i == 0);
        if (!sides[i] || entered[i]) continue;
        const auto next = sides[i]->step(FRAME);
        if (next == Handshake::Next::fetch) fetched[i] = air.time;
        // From now on this side isn't stepped, so the other one has to finish without its answers.
        // The next line must check `entered` before it uses the handshake, which no longer exists
        // after the reset.
        if (next == Handshake::Next::enter) entered[i] = air.time, sides[i].reset();
        // Imitates a download that takes 700 ms on the host and 1400 ms on the guest, so the host
        // has to wait for the slower device.
        if (fetched[i] && air.time > fetched[i] + 700 * (i + 1) && !entered[i]) sides[i]->hasRecord();
      }
    EXPECT_GT(entered[0], fetched[0]);
    EXPECT_GT(entered[1], fetched[1] + 1400);
    EXPECT_LT(entered[1], c.late + 10'000) << "delay " << c.delay;
  }
}

// The network is declared first and thus destroyed last, because the ends held by the sessions
// remove themselves from it. The host joins first: it is "device 1" and ends[0], the guest is
// "device 2" and ends[1].
struct Sessions : testing::Test {
  SimulatedNetwork air;
  std::vector<std::string> log;
  Session host{air.join("game7"), true, [this](const std::string& line) { log.push_back(line); }};
  Session guest{air.join("game7"), false};
  void run(double ms) {
    for (const double end = air.time + ms; air.time < end; air.time += FRAME) {
      host.step(FRAME);
      guest.step(FRAME);
    }
  }
};

TEST_F(Sessions, AcceptOnlyEachOthersMessages) {
  const auto stranger = air.join("game7");
  host.tell(Died{3});  // isn't sent, because the two devices haven't met yet
  run(100);
  EXPECT_EQ(host.state(), Session::together);
  EXPECT_EQ(guest.state(), Session::together);
  host.tell(Died{4});
  guest.tell(HitPoints{5, 10});
  stranger->send("i_surrendered");
  stranger->send("who_is_here");
  run(100);
  // Exactly one report on each side shows two things: Died{3} wasn't kept for later, and the
  // surrender of the third device was ignored.
  const auto toGuest = guest.take(), toHost = host.take();
  ASSERT_EQ(toGuest.size(), 1u);
  EXPECT_EQ(std::get<Died>(toGuest[0]).number, 4);
  ASSERT_EQ(toHost.size(), 1u);
  EXPECT_EQ(std::get<HitPoints>(toHost[0]).hp, 10);
  EXPECT_TRUE(host.take().empty());

  core::MapPoint seen;
  host.pointed = [&](core::MapPoint at) { seen = at; };
  guest.point({64, 96});
  run(100);
  EXPECT_EQ(seen.y, 96);
}

TEST_F(Sessions, DetectSilenceAndLostConnections) {
  run(3000);
  EXPECT_EQ(host.connectionState(), battle::Connection::connected);
  // Cutting one device stops both directions, since its end can neither send nor take. After 4 s
  // this is still a pause, after 6 s it is silence.
  air.cut = {"device 2"};
  run(4000);
  EXPECT_EQ(host.connectionState(), battle::Connection::connected)
      << "a short pause must not count as silence";
  run(2000);
  EXPECT_EQ(host.connectionState(), battle::Connection::silent);
  air.cut.clear();
  run(1500);
  EXPECT_EQ(host.connectionState(), battle::Connection::connected);
  EXPECT_EQ(guest.connectionState(), battle::Connection::connected);
  // Unlike a cut, a lost end never comes back. The guest's own line stays up, so after 30 s both
  // have no connection, but only the host counts as cut.
  air.ends[0]->isLost = true;
  run(20'000);
  host.tell(Died{4});
  EXPECT_EQ(guest.connectionState(), battle::Connection::silent);
  run(10'000);
  EXPECT_EQ(host.connectionState(), battle::Connection::none);
  EXPECT_TRUE(host.isCut());
  EXPECT_EQ(guest.connectionState(), battle::Connection::none);
  EXPECT_FALSE(guest.isCut());
}

TEST_F(Sessions, KnowWhichConnectionWasLost) {
  run(3000);
  air.cut = {"device 2"};
  run(30'000);
  EXPECT_FALSE(host.isCut());
  EXPECT_TRUE(guest.isCut());
}

TEST_F(Sessions, RememberAnOutageUntilTheOpponentAnswers) {
  run(3000);
  air.cut = {"device 1", "device 2"};
  run(24'000);
  air.cut = {"device 2"};  // the opponent has given up, but the relay still has an old question
  // The time 0 makes the old question available at once. It must not pass for an answer that
  // proves the connection works again.
  air.ends[0]->coming = {{0, R"({"action": "are_you_here", "value": null, "owner": "device 2"})"}};
  run(26'000);
  EXPECT_TRUE(host.isCut());
}

TEST_F(Sessions, DropInvalidMessagesAndFloods) {
  run(100);
  // This is the guest's own end, so its messages carry the opponent's name and pass the check of
  // the sender.
  api::PeerConnection& line = *air.ends[1];
  line.send("move", {{"uID", -4}});
  line.send("nobody knows this");
  line.send("ally_tap", {{"x", "far"}});
  run(100);
  EXPECT_EQ(log.size(), 1u);
  const std::size_t before = air.bytes["device 1"];
  // Half of these are valid questions. Answering all 5000 would cost at least 95 bytes each, or
  // 475,000 bytes, far above the limit below.
  for (int i = 0; i < 10'000; ++i) line.send(i % 2 ? "are_you_here" : "move", {{"uID", -4}});
  guest.tell(Died{4});
  run(1000);
  EXPECT_EQ(host.take().size(), 1u) << "a valid message must arrive in spite of many invalid ones";
  EXPECT_LT(air.bytes["device 1"] - before, 5000u) << "the host must not answer each message of a flood";
  for (int i = 0; i < 100'000; ++i) line.send("explode_unit", {{"uID", 3}});
  run(1000);
  EXPECT_LT(host.take().size(), 3000u);
  EXPECT_EQ(log.size(), 1u);
}

TEST(Session, StopsWaitingWhenTheOpponentDoesntCome) {
  SimulatedNetwork air;
  Session host(air.join("game7"), true);
  const auto late = air.join("game7");
  for (int i = 0; i < 60; ++i) host.step(FRAME);
  EXPECT_EQ(host.state(), Session::calling);
  host.goAlone();
  // A question from a late opponent must not bring a session back that has already gone on alone.
  late->send("who_is_here");
  host.step(FRAME);
  EXPECT_EQ(host.state(), Session::alone);
  EXPECT_EQ(air.ends.size(), 1u) << "the host must leave the channel";
}

}
