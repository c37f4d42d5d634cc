// The server alone, for several games on one machine or in one house.
#include <malloc.h>
#include <spawn.h>
#include <sys/wait.h>

#include <csignal>
#include <cstdio>
#include <cstring>
#include <iostream>
#include <optional>

#include "engine/files.h"
#include "server/actions.h"
#include "server/banners.h"
#include "server/polls.h"
#include "server/relay.h"
#include "server/server.h"
#include "server/sockets.h"

namespace {

constexpr char HELP[] = R"(  --port N         0: any free one (usual: 8123)
  --relay-port N   where the games of two players meet (usual: 1337, or any free one with --port 0)
  --data DIR       accounts, backups and keys; files to download lie in DIR/static (usual: server-data)
  --host ADDRESS   0.0.0.0 lets other machines in (usual: 127.0.0.1)
  --address URL    how others reach this server, where that isn't the machine's own address:
                   https://game.example.org. Over the open internet let a gateway with https pass requests on
  --admin PLAYER   his messages in the chat are drawn as the administrator's
  --push PROGRAM   is started with a player's number and a text when he is to be reminded of the game: your
                   way to his phone

Games get in with the file DIR/access.json: ./play --server DIR/access.json

  --gift PLAYER BUILDING PARTS TEXT    leaves a gift for a player and ends
  --deliver PLAYER FILE                the same with the goods that a JSON file lists:
                                       {"badges": 5, "units": [12, 40], "units_multiplier": 3}
  --poll FILE                          asks all players: {"question": "...", "answers": ["...", "..."],
                                       "selectable": 1, "days": 14}
  --poll-results                       prints what they have answered
  --translations LANG                  prints the best translations of the players: texts of "fi", "sv" ...
  --banner FILE                        tells players of another game: {"app": "its name", "title": "...",
                                       "text": "...", "link": "https://...", "bonus": 50, "icon": "a.png",
                                       "picture": "b.png", "active": 1}; the pictures lie beside the file.
                                       A tap on the upper right corner of "picture" closes it: put a cross there
  --banner-results                     prints how often they were seen and followed
  --code PRIZE NUMBER DAYS             makes a code for one player, prints it and ends; prizes:
                                       1 premium days, 2 coins, 3 medals, 4 steel, 5 soldiers, 8 horns
)";

// Without a shell: the texts come from players' devices.
void remind(const std::string& program, const server::Server::Reminder& one) {
  std::string words[] = {program, std::to_string(one.player), one.text};
  char* const list[] = {words[0].data(), words[1].data(), words[2].data(), nullptr};
  pid_t child = 0;
  if (const int error = posix_spawnp(&child, list[0], nullptr, nullptr, list, environ))
    std::cerr << "Can't start " << program << ": " << std::strerror(error) << "\n";
  else
    waitpid(child, nullptr, 0);
}

int fail(const std::string& why) {
  std::cerr << why << "\n" << HELP;
  return 2;
}

}

int main(int count, char** words) {
  std::optional<int> relayPort;
  std::string address, push;
  server::Options options{.data = "server-data",
                          .shipped = "server/static/orbek",
                          .pictures = "assets/images",
                          .dictionary = "data/main.db",
                          .phrases = "assets/texts/en.json",
                          .texts = "assets/texts",
                          .port = 8123};
  const auto now = [] { return std::int64_t(std::time(nullptr)); };
  for (int i = 1; i < count; ++i) {
    const std::string word = words[i];
    const int left = count - i - 1;
    if (word == "--help") return std::cout << HELP, 0;
    if (word == "--port" && left >= 1) {
      options.port = std::atoi(words[++i]);
    } else if (word == "--relay-port" && left >= 1) {
      relayPort = std::atoi(words[++i]);
    } else if (word == "--data" && left >= 1) {
      options.data = words[++i];
    } else if (word == "--host" && left >= 1) {
      options.host = words[++i];
    } else if (word == "--admin" && left >= 1) {
      options.admin = std::atoll(words[++i]);
    } else if (word == "--address" && left >= 1) {
      address = words[++i];
    } else if (word == "--push" && left >= 1) {
      push = words[++i];
    } else if (word == "--gift" && left >= 4) {
      server::World world(options.data / "server.db", now);
      server::addGift(world, std::atoll(words[i + 1]), std::atoi(words[i + 2]), std::atoi(words[i + 3]),
                      words[i + 4]);
      return 0;
    } else if (word == "--deliver" && left >= 2) {
      const auto text = engine::readFile(words[i + 2]);
      const auto parcel = text ? net::parseJson(*text) : std::nullopt;
      server::World world(options.data / "server.db", now);
      if (!parcel || !server::addDelivery(world, std::atoll(words[i + 1]), *parcel))
        return fail(std::string(words[i + 2]) + " holds no delivery");
      return 0;
    } else if (word == "--poll" && left >= 1) {
      const auto text = engine::readFile(words[i + 1]);
      server::World world(options.data / "server.db", now);
      if (!text || !server::addPoll(world, *text)) return fail(std::string(words[i + 1]) + " holds no poll");
      return 0;
    } else if (word == "--poll-results") {
      server::World world(options.data / "server.db", now);
      return std::cout << server::pollResults(world), 0;
    } else if (word == "--translations" && left >= 1) {
      server::World world(options.data / "server.db", now);
      return std::cout << server::translationsInto(world, words[i + 1]), 0;
    } else if (word == "--banner" && left >= 1) {
      server::World world(options.data / "server.db", now);
      const std::string fault = server::addBanner(world, words[i + 1], options.data);
      return fault.empty() ? 0 : fail(fault);
    } else if (word == "--banner-results") {
      server::World world(options.data / "server.db", now);
      return std::cout << server::bannerResults(world), 0;
    } else if (word == "--code" && left >= 3) {
      constexpr int NO_CONDITION = 2;
      server::World world(options.data / "server.db", now);
      std::cout << server::addPromo(world, "",
                                    {.target = NO_CONDITION,
                                     .prize = std::atoi(words[i + 1]),
                                     .number = std::atoi(words[i + 2]),
                                     .time = std::atoi(words[i + 3]) * 86'400})
                << "\n";
      return 0;
    } else {
      return fail("What does " + word + " mean here?");
    }
  }

  server::allowMoreFiles();            // each connection is one
  mallopt(M_MMAP_THRESHOLD, 1 << 20);  // the memory of long requests goes back to the system at once
  sigset_t ends;                       // blocked in every thread, so that only sigwait hears them
  sigemptyset(&ends);
  for (const int signal : {SIGINT, SIGTERM, SIGHUP}) sigaddset(&ends, signal);
  pthread_sigmask(SIG_BLOCK, &ends, nullptr);

  const auto file = options.data / "access.json";
  if (const auto kept = net::readAccess(file))
    options.access = *kept;
  else
    options.access = {.requestKey = net::newKey(), .deliveryKey = net::newKey(), .server = net::newKey()};
  options.access.address = address;
  options.relayPort = relayPort.value_or(options.port ? net::Access().relayPort : 0);
  options.log = [](const std::string& line) { std::cerr << line + "\n"; };
  try {
    server::Server server(options);
    if (!net::writeAccess(file, server.access())) return fail("Can't write " + file.string());
    std::cout << "Listening at " << server.access().address << ". Games get in with --server "
              << file.string() << std::endl;
    constexpr timespec MINUTE{60, 0};
    if (push.empty()) {
      int signal = 0;
      sigwait(&ends, &signal);
    } else {
      while (sigtimedwait(&ends, nullptr, &MINUTE) < 0)
        for (const server::Server::Reminder& one : server.takeReminders()) remind(push, one);
    }
    const server::Relay::Counts relay = server.relay().counts();
    std::cout << "The relay served " << relay.connections << " devices: " << relay.messages << " messages, "
              << relay.received << " bytes in, " << relay.sent << " bytes out, " << relay.putOut << " put out"
              << std::endl;
  } catch (const std::exception& e) {
    std::cerr << e.what() << "\n";
    return 1;
  }
}
