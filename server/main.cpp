// The program `server`: runs the game server without the game, or carries out one of the operator's commands.
#include <malloc.h>
#include <signal.h>
#include <spawn.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <iostream>
#include <optional>

#include "engine/desktop.h"
#include "engine/files.h"
#include "server/certificate.h"
#include "server/commands.h"
#include "server/relay.h"
#include "server/server.h"
#include "server/sockets.h"

namespace {

using server::numberOf, server::UsageError, server::Words;

constexpr char HELP[] =
    R"(Runs the game server until Ctrl-C. With a command, it only carries out that command, also while the server runs.

Options:
  --port N         port for the game's requests (default: 8123; 0: any free port)
  --relay-port N   port for online battles (default: 1337; with --port 0 any free port). Players must reach both
                   ports, or else they never meet
  --data DIR       folder for accounts, backups and keys (default: server-data in the current folder). Clients can
                   download what you put into DIR/static. To back up DIR, stop the server and copy the whole folder
  --host ADDRESS   0.0.0.0 lets other machines connect (default: 127.0.0.1, only this machine)
  --https          speaks HTTPS from now on, with a key in DIR/https.pem. A new server with --host but without
                   --address does so by itself. An older server doesn't: start it with --https once, and give all
                   players the new access.json. To go back to HTTP, delete the key
  --address URL    the address that clients use, if it isn't this machine's own. For friends on the internet, let
                   your router forward both ports to this machine, and say the router's own address or name:
                     --host 0.0.0.0 --https --address https://game.example.org:8123
                   Or use a reverse proxy with https, and --address https://game.example.org. Delete DIR/https.pem
                   first, if it exists. The proxy must run on this machine, because each other address can register
                   only 100 new players an hour. nginx needs these lines in its "server" block for large armies,
                   players' pictures, and the limits for each client's address:
                     client_max_body_size 24m; underscores_in_headers on;
                     proxy_set_header X-Real-IP $remote_addr;
                     location / { proxy_pass http://127.0.0.1:8123; }
                   Online battles don't use the proxy but the relay port, so add --host 0.0.0.0
                   If players in your own home see "No connection", your router doesn't lead them back in. Give them
                   a copy of access.json with this machine's own address instead: https://192.168.0.7:8123,
                   or http://192.168.0.7:8123 if you use a proxy
  --admin NUMBER   shows the chat messages of the player with this number as the administrator's
  --push PROGRAM   starts PROGRAM with a player's number and a text when the player should be reminded of the game.
                   PROGRAM can send the text to the player's phone

Players connect with the file DIR/access.json: ./play --server DIR/access.json
They need the new file when the server's address or port changes. Their accounts stay.
)";

int portOf(const std::string& word) {
  const std::int64_t port = numberOf(word);
  if (port < 0 || port > 65'535) throw UsageError("There is no port " + word);
  return int(port);
}
std::string addressOf(const std::string& word) {
  if (!word.starts_with("http://") && !word.starts_with("https://"))
    throw UsageError(word + " is no address: it begins with https:// or http://");
  return word;
}

// --- options

struct Arguments {
  server::Options options;
  std::optional<int> relayPort;
  std::string address, push;
  bool wantsHttps = false;
  // At most one, so that an error means that nothing has changed.
  std::optional<std::pair<const server::Command*, Words>> command;
};

Arguments parse(const Words& words) {
  const auto game = engine::folderWith({"data/main.db", "server/static/orbek"});
  if (game.empty())
    throw std::runtime_error("The game's maps and units are missing: start the server in the game's folder");
  Arguments arguments{.options = {.data = "server-data",
                                  .shipped = game / "server/static/orbek",
                                  .pictures = game / "assets/images",
                                  .dictionary = game / "data/main.db",
                                  .phrases = game / "assets/texts/en.json",
                                  .texts = game / "assets/texts",
                                  .port = 8123}};
  server::Options& options = arguments.options;
  for (std::size_t i = 0; i < words.size(); ++i) {
    const std::string& word = words[i];
    const auto take = [&](std::size_t count) {
      if (words.size() - i - 1 < count) throw UsageError("There is something missing after " + word);
      const auto first = words.begin() + std::ptrdiff_t(i) + 1;
      i += count;
      return Words(first, first + std::ptrdiff_t(count));
    };
    const auto next = [&] { return take(1)[0]; };
    if (const server::Command* const command = server::findCommand(word)) {
      if (arguments.command) throw UsageError("Only one command at a time: " + word + " is the second");
      arguments.command.emplace(command, take(command->words));
    } else if (word == "--port")
      options.port = portOf(next());
    else if (word == "--relay-port")
      arguments.relayPort = portOf(next());
    else if (word == "--data")
      options.data = next();
    else if (word == "--host")
      options.host = next();
    else if (word == "--admin")
      options.admin = numberOf(next());
    else if (word == "--address")
      arguments.address = addressOf(next());
    else if (word == "--https")
      arguments.wantsHttps = true;
    else if (word == "--push")
      arguments.push = next();
    else
      throw UsageError("What does " + word + " mean here? --help tells all options");
  }
  return arguments;
}

// --- the server

sigset_t signalsOf(std::initializer_list<int> signals) {
  sigset_t set;
  sigemptyset(&set);
  for (const int signal : signals) sigaddset(&set, signal);
  return set;
}
const sigset_t NONE = signalsOf({}), HEARD = signalsOf({SIGINT, SIGTERM, SIGHUP, SIGCHLD});
constexpr timespec MINUTE{60, 0};

// Runs the operator's push program. Doesn't use a shell, because a player could put shell commands into the
// text. Returns false if the server has received a signal to stop.
bool remind(const std::string& program, const server::Server::Reminder& one) {
  std::string words[] = {program, std::to_string(one.player), one.text};
  char* const list[] = {words[0].data(), words[1].data(), words[2].data(), nullptr};
  posix_spawnattr_t manner;
  posix_spawnattr_init(&manner);
  posix_spawnattr_setsigmask(&manner, &NONE);
  posix_spawnattr_setflags(&manner, POSIX_SPAWN_SETSIGMASK);
  pid_t child = 0;
  const int error = posix_spawnp(&child, list[0], nullptr, &manner, list, environ);
  posix_spawnattr_destroy(&manner);
  if (error) {
    std::cerr << "Can't start " << program << ": " << std::strerror(error) << "\n";
    return true;
  }
  while (waitpid(child, nullptr, WNOHANG) == 0) {
    const int signal = sigtimedwait(&HEARD, nullptr, &MINUTE);
    if (signal > 0 && signal != SIGCHLD) return false;
    if (signal > 0 || errno == EINTR) continue;
    std::cerr << program << " has hung for a minute and is ended\n";
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
    break;
  }
  return true;
}

// Returns false if the server has to start again: see Server::keepCopy(). It also starts again if the machine has
// slept for days, because no player could come. See shortenPause().
bool waitForTheEnd(server::Server& server, const std::string& push) {
  constexpr int MINUTES_PER_HOUR = 60;
  for (int minutes = 1;; ++minutes) {
    const std::time_t before = std::time(nullptr);
    const int signal = sigtimedwait(&HEARD, nullptr, &MINUTE);
    if (signal > 0 && signal != SIGCHLD) return true;
    if (std::time(nullptr) - before > server::DAY) return false;
    if (minutes % MINUTES_PER_HOUR == 0 && !server.keepCopy()) return false;
    if (push.empty()) continue;
    for (const server::Server::Reminder& one : server.takeReminders())
      if (!remind(push, one)) return true;
  }
}

// Decides who can get in: returns what games need for that, and the certificate if the server speaks HTTPS. A server
// that has served before keeps its keys, and goes on to speak HTTP if it did. `file`: access.json.
std::pair<net::Access, std::string> entranceOf(const Arguments& arguments,
                                               const std::filesystem::path& file) {
  const server::Options& options = arguments.options;
  net::Access access;
  std::error_code error;
  bool needsKey = arguments.wantsHttps;
  if (const auto kept = net::readAccess(file, true))
    access = *kept;
  else if (::access(file.c_str(), R_OK) != 0 && errno == EACCES)  // root started the server once
    throw std::runtime_error("Can't read " + file.string() + ": " + std::strerror(errno));
  else if (std::filesystem::exists(file, error) || std::filesystem::exists(options.data / "server.db", error))
    // With new keys, the server would refuse the players, because their games have the old keys.
    throw std::runtime_error("Can't read " + file.string() + ": put back the one that your players have");
  else {
    access = {.requestKey = net::newKey(), .deliveryKey = net::newKey(), .server = net::newKey()};
    needsKey |= arguments.address.empty();
  }
  // A server that only this machine reaches needs no HTTPS. But a new one makes a key for the day when friends join.
  const bool isPublic = arguments.wantsHttps || !server::isThisMachine(options.host);
  const auto key = options.data / "https.pem";
  if (isPublic && arguments.address.starts_with("http:") && (needsKey || std::filesystem::exists(key, error)))
    throw UsageError("This server speaks HTTPS, so --address has to begin with https://");
  const bool isKeyLost = !access.fingerprint.empty() && !std::filesystem::exists(key, error);
  const std::string certificate = server::certificateIn(key, needsKey);
  if (isPublic && isKeyLost)
    std::cout << "There is no " << key.string() << " any more, so this server now "
              << (certificate.empty() ? "speaks HTTP" : "has a new key") << ". Put the old key back, or "
              << "give all players the new access.json" << std::endl;
  access.address = arguments.address;
  return {access, isPublic ? certificate : ""};
}

// Returns false if the server has to start again.
bool serve(const Arguments& arguments) {
  umask(077);                // the database contains the players' secrets
  server::raiseFileLimit();  // each connection needs a file descriptor
  // Freed blocks of 1 MB or more go back to the system at once.
  mallopt(M_MMAP_THRESHOLD, 1 << 20);
  sigset_t heard = HEARD;
  struct sigaction hangup{};
  sigaction(SIGHUP, nullptr, &hangup);
  if (hangup.sa_handler == SIG_IGN) sigdelset(&heard, SIGHUP);  // nohup: SIGHUP must not end the server
  // The server's threads inherit this mask, so only sigtimedwait() receives the signals in `heard`.
  pthread_sigmask(SIG_BLOCK, &heard, nullptr);

  server::Options options = arguments.options;
  const auto file = options.data / "access.json";
  std::error_code error;
  std::filesystem::create_directories(options.data, error);
  if (error) throw std::runtime_error("Can't write to " + options.data.string() + ": " + error.message());
  // A second server would replace access.json, and could repair the database while the first one writes to it.
  const engine::HomeLock lock(options.data);
  if (!lock.isWritable())
    throw std::runtime_error("Can't write to " + (options.data / "lock").string() + ": " +
                             std::strerror(errno));
  if (!lock.take())
    throw std::runtime_error("A server is already running with the files in " + options.data.string() +
                             ". Give another one a folder of its own: --data DIR");
  // Earlier versions created it readable for all users of the machine.
  std::filesystem::permissions(options.data / "server.db",
                               std::filesystem::perms::owner_read | std::filesystem::perms::owner_write,
                               error);
  const auto lacks = [&](const char* name) {
    return std::filesystem::file_size(options.data / name, error) == 0 || error;
  };
  const bool isNew = lacks("server.db") && lacks("server.db.copy");
  const auto last = net::readAccess(file, true);
  std::tie(options.access, options.certificate) = entranceOf(arguments, file);
  options.relayPort = arguments.relayPort.value_or(options.port ? net::Access().relayPort : 0);
  options.log = [](const std::string& line) { std::cerr << line + "\n"; };
  server::Server server(options);
  if (!net::writeAccess(file, server.access()))
    throw std::runtime_error("Can't write " + file.string() + ". The disk may be full");
  server.openDatabase();  // now, so that errors appear at the start
  std::cout << "Listening at " << server.access().address << ". Games get in with --server " << file.string()
            << std::endl;
  if (isNew)  // maybe a known one was started in another folder than usual, or a backup was half copied
    std::cout << "There were no accounts in " << std::filesystem::absolute(options.data).string()
              << ", so this is a new server" << std::endl;
  if (last && last->address != server.access().address)
    std::cout << "Last time, the address was " << last->address << ". Start the server with the same options "
              << "as then, or give all players the new access.json" << std::endl;
  const bool isOver = waitForTheEnd(server, arguments.push);
  const server::Relay::Counts relay = server.relay().counts();
  std::cout << "The relay served " << relay.connections << " connections: " << relay.messages << " messages, "
            << relay.received << " bytes in, " << relay.sent << " bytes out, " << relay.disconnected
            << " disconnected" << std::endl;
  return isOver;
}

}

int main(int count, char** strings) {
  const Words words(strings + 1, strings + count);
  if (std::ranges::find(words, "--help") != words.end()) {
    std::cout << HELP << "\n" << server::COMMANDS_HELP;
    return 0;
  }
  try {
    const Arguments arguments = parse(words);
    if (!arguments.command) {
      while (!serve(arguments)) {
      }
      return 0;
    }
    const auto file = arguments.options.data / "server.db";
    if (!std::filesystem::exists(file))  // ServerDatabase would create an empty database
      throw UsageError("There is no " + file.string() + ": say --data with the folder of your server");
    server::ServerDatabase db(
        file, [] { return std::int64_t(std::time(nullptr)); }, arguments.options.dictionary, nullptr);
    const auto& [command, with] = *arguments.command;
    command->run(db, with, arguments.options.data);
  } catch (const UsageError& fault) {
    std::cerr << fault.what() << "\n";
    return 2;
  } catch (const store::DatabaseError& fault) {
    std::cerr << (fault.isFull ? "The disk is full. Make room, then try again" : fault.what()) << "\n";
    return 1;
  } catch (const std::filesystem::filesystem_error& fault) {  // the folder of another user
    std::cerr << "Can't read " << fault.path1().string() << ": " << fault.code().message() << "\n";
    return 1;
  } catch (const std::exception& e) {
    std::cerr << e.what() << "\n";
    return 1;
  }
}
