// The game server: accounts, online battles, clans, backups and downloads. The program `server` runs it without
// the game. Players who use no such server have one inside their game.
//
// The way of a request:
//   http_server.cpp   HTTP, limits
//   server.cpp        files, authentication
//   actions.cpp       one transaction for each request, repeated requests
//   clans.cpp ...     one file for each feature; they work on ServerDatabase (database.h)
//
// There are no background jobs. When a war has ended, for example, the next request first gives out the prizes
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
  std::filesystem::path data;  // folder of this server's own data; static/ in it holds downloads
  // Downloads that come with the game: online maps, and path caches of levels.
  std::filesystem::path shipped;
  std::filesystem::path pictures;    // the game's pictures, for clients that lack some
  std::filesystem::path dictionary;  // the game's read-only tables, such as units and quests
  std::filesystem::path phrases;     // English texts that players may translate; empty: none
  std::filesystem::path texts;       // folder of the game's texts; empty: bots don't chat
  std::string host = "127.0.0.1";    // the default lets only this machine connect
  int port = 0, relayPort = 0;       // 0: any free port
  net::Access access;                // keys, and the address for clients (empty: this machine's)
  std::int64_t admin = 0;            // this player writes in the chat as administrator
  // The server calls `now` and `log` on its own threads. Default: the machine's clock, and no log.
  std::function<std::int64_t()> now;
  std::function<void(const std::string&)> log;
};

class Server {
 public:
  // Starts to listen and returns. The database is opened at the first request that needs it. Throws
  // std::runtime_error if the port is taken.
  explicit Server(Options);
  ~Server();  // waits for running requests

  void open();                        // opens the database now. Throws if that fails
  const net::Access& access() const;  // what clients need to connect
  const Relay& relay() const;         // passes messages between the players of a battle

  struct Reminder {
    std::int64_t player = 0;
    std::string text;
  };
  // Removes the reminders that are due. Returns the latest one of each player, if it is at most a day old.
  std::vector<Reminder> takeReminders();

 private:
  struct Inner;
  std::unique_ptr<Inner> inner;
};

}
