// HTTP requests for bad connections. cachedRequest() stores the answers. expeditedRequest() repeats the request
// until a valid answer comes. The server can receive a repeated request several times, and must carry it out
// only once.
#pragma once
#include <functional>
#include <memory>
#include <string_view>

#include "engine/app.h"

namespace store {
class Database;
}

namespace net {

class Network : public engine::Owner {
 public:
  using Done = std::function<void(const engine::HttpAnswer&)>;
  explicit Network(engine::App&);
  ~Network();

  // If there is a cached answer to the same address and body, and it is younger than `ttl` seconds, calls
  // `done` with it at once. Otherwise sends the request.
  engine::Task cachedRequest(engine::Owner&, engine::HttpRequest, Done, int ttl = 60);
  void cacheDelete(std::string_view text);  // deletes the answers to requests with `text` in address or body

  // Sends the request up to seven times, until a valid answer comes. The second attempt begins after 6 s; each
  // further wait is 1.2 times as long. Each attempt cancels the attempt before it. `done` gets the valid
  // answer, or the result of the seventh attempt. `prepare` may change the request before each attempt.
  using Prepare = std::function<void(engine::HttpRequest&)>;
  void expeditedRequest(engine::Owner&, engine::HttpRequest, Done, Prepare prepare = {},
                        bool mayBeEmpty = false);

 private:
  struct Persistent;
  void send(engine::Owner&, std::shared_ptr<Persistent>);
  void keep(std::string_view key, const engine::HttpAnswer&);
  void openCache();  // the first call deletes the answers that are left from the game's last run
  bool wasOpened = false;
  std::unique_ptr<store::Database> database;  // null before openCache(), or if the file can't be written
};

}
