/*
 * Starts a real relay on the local machine and connects several clients to it, to check who hears
 * which bytes and who gets disconnected. A device subscribes to a channel when it is built, and
 * whatever it then sends should come back to itself and to the others on that channel. Sockets are
 * polled, so each expectation waits for bytes or for a closed state instead of relying on exact
 * timing.
 */
#include "server/relay.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "engine/devices.h"
#include "net/relay_frames.h"

namespace {

using net::messageFrame, net::subscribeFrame;

// A client of the relay, on real sockets.
struct Device {
  // The connection must be settled before the first write. An empty channel name leaves the device
  // connected but subscribed to nothing.
  Device(engine::Sockets& sockets, const server::Relay& relay, const std::string& channel = "game7")
      : socket(sockets.connect("127.0.0.1", relay.port())) {
    waitFor([&] { return socket->state() != engine::Socket::connecting; });
    if (!channel.empty()) say(subscribeFrame(channel));
  }
  // Tries up to 5000 times with a pause of 1 ms, so a condition that never comes true costs at
  // least five seconds.
  template <class Test>
  static bool waitFor(Test test) {
    for (int i = 0; i < 5000; ++i) {
      if (test()) return true;
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return false;
  }
  void say(std::string_view bytes) { socket->write(bytes); }
  // Stops reading at the expected length and compares everything heard, so a timeout, a wrong
  // order and surplus bytes all give false. The buffer is emptied in each case, and the next call
  // starts afresh.
  bool hears(const std::string& bytes) {  // false if other bytes came before these
    waitFor([&] { return (heard += socket->read()).size() >= bytes.size(); });
    const bool isIt = heard == bytes;
    heard.clear();
    return isIt;
  }
  void join(const std::string& greeting) {  // waits until the device is on its channel
    say(greeting);
    // Only the end is compared, because messages from others on the channel may arrive before the
    // device's own greeting.
    waitFor([&] { return (heard += socket->read()).ends_with(greeting); });
    heard.clear();
  }
  bool isOut() {
    return waitFor([&] {
      socket->read();
      return socket->state() == engine::Socket::closed;
    });
  }
  std::unique_ptr<engine::Socket> socket;
  std::string heard;
};

struct Relay : testing::Test {
  std::unique_ptr<engine::Sockets> sockets = engine::makeSockets();
  // Port 0 lets the system choose a free port, which is why devices ask the relay for its number.
  server::Relay open(const server::Relay::Limits& limits = {}) { return {"127.0.0.1", 0, limits}; }
};

TEST_F(Relay, SendsMessagesWithinAChannel) {
  const server::Relay relay = open();
  // "game70" begins with "game7", so a relay that compared only the beginning of the names would
  // mix up the two channels.
  Device host(*sockets, relay), guest(*sockets, relay), stranger(*sockets, relay, "game70"),
      nobody(*sockets, relay, "");
  const std::string one = messageFrame(R"({"action":"ping"})"), two = messageFrame("2"),
                    tricky = messageFrame(R"({"text":"a __JSON__END__ b"})");
  const std::string greeting = messageFrame("host");
  // The guest joins first, so that it is already on the channel when the host's greeting is sent.
  guest.join(messageFrame("guest"));
  host.join(greeting);
  ASSERT_TRUE(guest.hears(greeting));
  host.say(one);
  ASSERT_TRUE(host.hears(one));
  ASSERT_TRUE(guest.hears(one));

  nobody.say(one);  // on no channel
  // Cuts the frame after nine bytes, with noise and half a mark in front of it. The relay has to
  // keep the first part until the rest comes, and pass on the three frames without the noise.
  host.say("noise __JSON__" + one.substr(0, 9));
  std::this_thread::sleep_for(std::chrono::milliseconds(20));
  host.say(one.substr(9) + "__ noise" + tricky + two);
  EXPECT_TRUE(guest.hears(one + tricky + two));
  EXPECT_TRUE(host.hears(one + tricky + two));

  stranger.say(two);
  EXPECT_TRUE(stranger.hears(two));
  stranger.say(subscribeFrame("game7") + one);  // the second channel replaces the first
  EXPECT_TRUE(stranger.hears(one));
  EXPECT_TRUE(guest.hears(one));
  EXPECT_EQ(relay.counts().disconnected, 0u);
}

TEST_F(Relay, DisconnectsOnlyClientsThatExceedALimit) {
  const std::string much(10 << 20, 'x'), message = messageFrame("1"),
                                         large = messageFrame(std::string(200'000, 'x'));
  struct {
    const char* what;
    server::Relay::Limits limits;
    std::function<void(Device& bad, Device& good)> act;
  } const cases[] = {
      {"a message without an end",
       {.atOnce = 100 << 20},
       [&](Device& bad, Device&) {
         bad.say("__JSON__START__");
         for (std::size_t i = 0; i < much.size(); i += 1 << 20) bad.say({much.data() + i, 1 << 20});
       }},
      {"a flood",
       {},
       [&](Device& bad, Device&) {
         // The flood goes to a channel of its own. Otherwise the good device would find these
         // messages in front of the one it expects at the end.
         bad.say(subscribeFrame("elsewhere"));
         for (int i = 0; i < 10; ++i) bad.say(large);
       }},
      {"never reads",
       {.atOnce = 100 << 20},
       [&](Device&, Device& good) {
         // The bad device is on the same channel but doesn't read, so about 20 MB pile up for it.
         // That is below the raised `atOnce`, so another limit has to act.
         for (int i = 0; i < 100; ++i) {
           good.say(large);
           ASSERT_TRUE(good.hears(large));
         }
       }},
      {"a channel's name beyond all sense",
       {},
       [&](Device& bad, Device&) { bad.say(subscribeFrame(std::string(200, 'x'))); }},
      {"silence",
       {.silence = 2},
       [&](Device&, Device& good) {
         // The rounds take at least 3.5 seconds. The good device speaks about every tenth of a
         // second, while the bad one has said nothing since it subscribed.
         for (int i = 0; i < 35; ++i) {
           good.say(message);
           ASSERT_TRUE(good.hears(message));
           std::this_thread::sleep_for(std::chrono::milliseconds(100));
         }
       }},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    const server::Relay relay = open(c.limits);
    Device good(*sockets, relay), bad(*sockets, relay);
    good.say(message);
    ASSERT_TRUE(good.hears(message));
    c.act(bad, good);
    EXPECT_TRUE(bad.isOut());
    good.say(message);
    EXPECT_TRUE(good.hears(message));
    EXPECT_EQ(good.socket->state(), engine::Socket::open);
  }

  const server::Relay relay = open({.fromOneAddress = 2});
  Device one(*sockets, relay), two(*sockets, relay), three(*sockets, relay);
  EXPECT_TRUE(three.isOut());
  one.say(message);
  EXPECT_TRUE(one.hears(message));
}

}
