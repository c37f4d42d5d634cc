// The game server: accounts, online battles, clans, backups and downloads. The program `server` runs it without
// the game. A game that is started without `--server` runs a server itself.
//
// The way of a request:
//   http_server.cpp   HTTP, limits
//   server.cpp        files, authentication
//   actions.cpp       transactions, detection of repeated requests
//   clans.cpp ...     one file for each feature; they work on ServerDatabase (database.h)
//
// Wars and the stages of the cup have no timer. The server ends them at the start of a request
// (closeDueEvents() in actions.cpp).
#pragma once
#include <filesystem>
#include <functional>
#include <memory>
#include <string>

#include "net/protocol.h"

namespace server {
class Relay;

struct Options {
  std::filesystem::path data;  // folder for all that this server stores, such as its database and uploads
  // Folder of the online maps and path caches that come with the game. Clients download them.
  std::filesystem::path shipped;
  std::filesystem::path pictures;    // the game's pictures, for clients that lack some
  std::filesystem::path dictionary;  // read-only database file with the game's units, quests and so on
  std::filesystem::path phrases;     // JSON file of English texts that players may translate; optional
  std::filesystem::path texts;       // folder of the game's texts; empty: bots don't chat
  std::string host = "127.0.0.1";    // the default lets only this machine connect
  int port = 0, relayPort = 0;       // 0: any free port
  std::string certificate;           // for HTTPS (certificate.h); empty: HTTP
  net::Access access;      // keys, and the address for clients; the server fills in an empty address
  std::int64_t admin = 0;  // player whose chat messages appear as the administrator's; 0: none
  // Several threads call `now` and `log` at the same time. Default: the machine's clock, and no log.
  std::function<std::int64_t()> now;
  std::function<void(const std::string&)> log;
};

class Server {
 public:
  // Starts to listen and returns. The database is opened at the first request that needs it. Throws
  // std::runtime_error if the port is taken.
  explicit Server(Options);
  ~Server();  // waits for running requests

  void openDatabase();                // now, not at the first request. Throws if that fails
  const net::Access& access() const;  // what clients need to connect
  const Relay& relay() const;         // passes messages between the players of a battle
  // Copies the database, in case the disk damages it (store/repair.h). Returns false if that has happened and
  // the last copy is sound. Then the server has to start again, with this copy. What it saved until a later start
  // would be lost.
  [[nodiscard]] bool keepCopy();

  struct Reminder {
    std::int64_t player = 0;
    std::string text;
  };
  // Deletes all reminders that are due. Returns the latest of each player, but none that is over a day late.
  std::vector<Reminder> takeReminders();

 private:
  struct Inner;
  std::unique_ptr<Inner> inner;
};

}
