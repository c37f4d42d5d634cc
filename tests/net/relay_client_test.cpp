/*
 * Runs the relay client against a simulated socket and a hand-driven clock, so that timeouts of
 * many seconds are tested without waiting. Whatever the client writes is recorded and, while
 * echoes are on, queued for its next read. Time advances only in the fixture's run function, which
 * polls the connection at every step. The tests change the network's switches between such runs
 * and then check the state, the messages received and the moment of each change.
 */
#include "net/relay_client.h"

#include <gtest/gtest.h>

#include "engine/files.h"
#include "engine/testgame.h"
#include "net/relay_frames.h"

namespace {

using api::PeerConnection, engine::Ms;
using nlohmann::json;

// A simulated relay that can be disconnected. It records what the client sends.
struct Net : engine::Sockets {
  // Each connection copies `isThere` when it is made, so clearing it affects only later ones.
  // `echoes` is looked up at every write and so also silences a connection that is already open.
  bool isThere = true, echoes = true;
  // Numbers start at 1, because the count rises before the connection is constructed. With 7
  // connections, setting `broken` to 7 closes them all, while number 8 will be open.
  int connections = 0, broken = 0;  // the connections 1 to `broken` are closed
  std::string said, coming;

  struct Wire : engine::Socket {
    explicit Wire(Net& net) : net(net), isOpen(net.isThere), number(net.connections) {}
    State state() override { return isOpen && number > net.broken ? open : closed; }
    // Hands over everything queued and empties the queue, so no byte is read twice.
    std::string read() override { return std::exchange(net.coming, {}); }
    bool write(std::string_view bytes) override {
      if (state() != open) return false;
      net.said += bytes;
      if (net.echoes) net.coming += bytes;
      return true;
    }
    Net& net;
    const bool isOpen;
    const int number;
  };
  std::unique_ptr<engine::Socket> connect(std::string host, int port) override {
    EXPECT_EQ(host + ":" + std::to_string(port), "192.168.0.7:1337");
    ++connections;
    return std::make_unique<Wire>(*this);
  }
};

struct RelayConnection : testing::Test {
  Net net;
  engine::ManualClock clock;
  net::RelayClient relay{{.address = "http://192.168.0.7:8123"}, net, clock};
  std::unique_ptr<PeerConnection> connection = relay.join("game7");

  // Polls before each step of 100 ms, so run(200) polls twice. Messages taken here are dropped; a
  // test that wants them must call take itself.
  void run(Ms time) {
    for (const Ms end = clock.time + time; clock.time < end; clock.time += 100) connection->take();
  }
  static std::string message(const std::string& action, const json& value = nullptr,
                             const std::string& owner = std::string(32, 'a')) {
    return net::messageFrame(json{{"action", action},
                                  {"value", value},
                                  {"owner", owner},
                                  {"timestamp", 1.5},
                                  {"hash", engine::md5Hex(action + "7" + owner)}}
                                 .dump());
  }
};

TEST_F(RelayConnection, ReceivesMessagesOfOthersOnly) {
  EXPECT_EQ(connection->state(), PeerConnection::joining);
  run(200);
  EXPECT_EQ(connection->state(), PeerConnection::up);
  EXPECT_EQ(net.said, net::subscribeFrame("game7"));

  EXPECT_TRUE(connection->send("draw"));
  // The new action has the same length, so the frame stays well formed, but the hash still belongs
  // to "draw". This message, the array and the broken JSON must all be missing from the result, as
  // must the client's own echoed "draw".
  std::string forged = message("draw");
  forged.replace(forged.find("draw"), 4, "DRAW");
  net.coming += forged + net::messageFrame("[1]") + net::messageFrame("{") +
                message("move", R"({"uID":3,"text":"__JSON__END__"})") + message("change_hp", {{"uID", 4}}) +
                message("destroy_b", 5) + message("are_you_here");
  std::vector<std::string> heard;
  while (const auto told = connection->take()) heard.push_back(told->action + told->value.dump());
  // A value sent as a string of JSON arrives parsed, and dump sorts its keys, so "text" comes
  // before "uID". A missing value prints as null.
  EXPECT_EQ(heard, (std::vector<std::string>{R"(move{"text":"__JSON__END__","uID":3})",
                                             R"(change_hp{"uID":4})", "destroy_b5", "are_you_herenull"}));
}

TEST_F(RelayConnection, ReconnectsAndGivesUpAfterATimeout) {
  run(10'000);
  EXPECT_EQ(connection->state(), PeerConnection::up)
      << "the connection must also be up between a ping and its echo";

  // Disconnected right after a ping: the fifth check connects again, the eighth gives up.
  run(9000 - std::fmod(clock.time, 3000));
  // The present connection stays open and merely falls silent, so the client can notice the loss
  // only by the missing echoes.
  net.isThere = net.echoes = false;
  const Ms cut = clock.time;
  const int before = net.connections;
  while (net.connections == before) run(100);
  // Five checks 3000 ms apart make 15,000, and eight make the 24,000 below. The tolerance covers
  // the steps of 100 ms.
  EXPECT_NEAR(clock.time - cut, 15'000, 200);
  EXPECT_EQ(connection->state(), PeerConnection::down);
  EXPECT_FALSE(connection->send("draw"));
  while (connection->state() != PeerConnection::lost && clock.time < cut + 60'000) run(100);
  EXPECT_NEAR(clock.time - cut, 24'000, 200);

  // The connection breaks, and each new connection is closed at once. After 8 seconds at the latest, the state
  // isn't `up` any more. The client gives up after about 24 seconds, as before.
  net.isThere = true;
  connection = relay.join("game7");
  net.echoes = true;
  run(5000);
  net.echoes = false;
  const Ms closed = clock.time;
  while (connection->state() != PeerConnection::lost && clock.time < closed + 60'000) {
    // Repeated before every step, so a connection made during one step is closed by the next.
    net.broken = net.connections;
    run(100);
    ASSERT_FALSE(clock.time > closed + 8000 && connection->state() == PeerConnection::up)
        << clock.time - closed;
  }
  // This cut isn't aligned with the checks, so the tolerance is one interval of 3000 plus a step.
  EXPECT_NEAR(clock.time - closed, 24'000, 3100);

  // A broken connection is restored at once, as often as it breaks.
  net.isThere = net.echoes = true;
  connection = relay.join("game7");
  // The 30 rounds last 165,000 ms in total, far beyond the 24 seconds after which the client gives
  // up, so earlier breaks must not count towards that limit once the connection is up again.
  for (int cuts = 0; cuts < 30; ++cuts) {
    run(5000);
    // Set only once per round, so the next connection has a higher number and stays open. The
    // client has 500 ms to make it and be up again.
    net.broken = net.connections;
    run(500);
    ASSERT_EQ(connection->state(), PeerConnection::up);
  }
}

}
