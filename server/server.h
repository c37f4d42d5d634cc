// The game's server: accounts, goods, backups and files for players, on one machine or for a few friends. The
// game runs one inside itself when it was given no other; `server` runs one alone.
//
// A request passes: door.cpp (HTTP, limits) -> server.cpp (which files, who asks) -> actions.cpp (each once, as
// a whole) -> the file of its subject (accounts.cpp, goods.cpp, clans.cpp ...), which works on books.h.
// Nothing runs in the background: what fell due meanwhile is closed by the next request (season.h).
#pragma once
#include <filesystem>
#include <functional>
#include <memory>
#include <string>

#include "net/protocol.h"

namespace server {
class Relay;

struct Options {
  std::filesystem::path data;  // folder of its own; static/ in it holds the files to download
  // What the game brings along for download: online maps, ways of mission scripts.
  std::filesystem::path shipped;
  std::filesystem::path pictures;    // the game's own, for games that lack one
  std::filesystem::path dictionary;  // the game's units and tasks: what opponents and quests are made of
  std::filesystem::path phrases;     // texts of the game that players may translate; empty: none
  std::filesystem::path texts;       // folder of the game's, in all languages; empty: commanders are silent
  std::string host = "127.0.0.1";    // others reach it only when told so
  int port = 0, relayPort = 0;       // 0: any free one
  net::Access access;                // the keys; an address only if others know the server by another one
  std::int64_t admin = 0;            // the player who writes in the chat as its administrator
  // Both are called on the server's own threads. Unset: the machine's clock, and silence.
  std::function<std::int64_t()> now;
  std::function<void(const std::string&)> log;
};

class Server {
 public:
  // Answers from now on and returns at once; files are opened when the first request comes. Throws
  // std::runtime_error when the port is taken.
  explicit Server(Options);
  ~Server();  // lets running requests end

  void open();                        // the files, before anybody comes. Throws when they can't be used
  const net::Access& access() const;  // what a game needs to get in
  const Relay& relay() const;         // where games meet

  struct Reminder {
    std::int64_t player = 0;
    std::string text;
  };
  std::vector<Reminder> takeReminders();  // those that are due, each once

 private:
  struct Inner;
  std::unique_ptr<Inner> inner;
};

}
