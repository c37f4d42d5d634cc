// How much of a core the relay needs for a thousand battles at once, with 35 units a side.
#include <benchmark/benchmark.h>
#include <fcntl.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>

#include <ctime>
#include <stdexcept>

#include "net/relay_frames.h"
#include "server/relay.h"
#include "server/sockets.h"

namespace {

// Each device sends UNITS + MORE messages of LENGTH bytes a second.
constexpr int BATTLES = 1000, UNITS = 35, MORE = 2;
constexpr std::size_t LENGTH = 200;

double secondsOf(clockid_t clock) {
  timespec time{};
  clock_gettime(clock, &time);
  return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

server::Socket reach(int port) {
  server::Socket socket(::socket(AF_INET, SOCK_STREAM, 0));
  sockaddr_in at{
      .sin_family = AF_INET, .sin_port = htons(std::uint16_t(port)), .sin_addr = {htonl(INADDR_LOOPBACK)}};
  if (connect(socket, reinterpret_cast<sockaddr*>(&at), sizeof at) != 0) throw std::runtime_error("no relay");
  // Without this, TCP may hold back a small message until earlier ones are acknowledged, and that
  // delay would slow the benchmark.
  const int yes = 1;
  setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
  return socket;
}

void say(int socket, std::string_view text) { send(socket, text.data(), text.size(), MSG_NOSIGNAL); }

// Blocks until exactly `bytes` bytes have come, and drops them. recv() may return a part of a
// message or several at once, so only the sum counts.
void hear(int socket, std::size_t bytes) {
  static char bin[1 << 16];
  while (bytes) {
    const ssize_t count = recv(socket, bin, std::min(bytes, sizeof bin), 0);
    if (count <= 0) throw std::runtime_error("the relay has hung up");
    bytes -= std::size_t(count);
  }
}

void relayBattles(benchmark::State& state) {
  server::raiseFileLimit();
  server::Relay relay("127.0.0.1", 0, {.fromOneAddress = 2 * BATTLES});
  std::vector<server::Socket> devices;
  const std::string message = net::messageFrame(std::string(LENGTH, '0'));
  for (int i = 0; i < 2 * BATTLES; ++i) {
    // The relay sends a message to both devices of a battle, the sender included. So device 1
    // hears its own message, and then device 0 hears that one, too. Afterwards both have surely
    // subscribed, and no bytes are left over to upset the counts below.
    devices.push_back(reach(relay.port()));
    say(devices.back(), net::subscribeFrame("game" + std::to_string(i / 2)) + message);
    hear(devices.back(), message.size());
    if (i % 2) hear(devices[std::size_t(i) - 1], message.size());
  }

  double busy = 0, seconds = 0;
  for (auto _ : state) {  // one second of all battles
    // The time of the process without this thread's, so the sending and receiving here don't
    // count.
    const double before = secondsOf(CLOCK_PROCESS_CPUTIME_ID) - secondsOf(CLOCK_THREAD_CPUTIME_ID);
    // Must be even and divide 2 * BATTLES, so that both devices of a battle are in one group. Each
    // hears 2 * 37 = 74 messages.
    constexpr std::size_t TOGETHER = 20;  // devices that send at the same moment
    for (std::size_t first = 0; first < devices.size(); first += TOGETHER) {
      for (int i = 0; i < UNITS + MORE; ++i)
        for (std::size_t d = 0; d < TOGETHER; ++d) say(devices[first + d], message);
      for (std::size_t d = 0; d < TOGETHER; ++d)
        hear(devices[first + d], 2 * (UNITS + MORE) * message.size());
    }
    busy += secondsOf(CLOCK_PROCESS_CPUTIME_ID) - secondsOf(CLOCK_THREAD_CPUTIME_ID) - before;
    ++seconds;
  }
  // An iteration carries one second's traffic, however long it takes: 0.3 s of CPU time for each
  // gives 0.3.
  state.counters["core_share"] = busy / seconds;
}
BENCHMARK(relayBattles)->Unit(benchmark::kMillisecond);

}
