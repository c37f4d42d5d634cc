// HTTP requests for bad connections: one kind caches answers, the other is repeated while no answer comes.
// The server must count a repeated request once.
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
  void cacheDelete(std::string_view text);  // removes all requests whose address or body contains the text

  // Sends the request up to seven times, with pauses of 6 s, 7.2 s, 8.64 s ... The first valid answer counts;
  // if there is none, `done` gets the last failure. `prepare` may change the request before each sending.
  using Prepare = std::function<void(engine::HttpRequest&)>;
  void expeditedRequest(engine::Owner&, engine::HttpRequest, Done, Prepare prepare = {},
                        bool mayBeEmpty = false);

 private:
  struct Persistent;
  void send(engine::Owner&, std::shared_ptr<Persistent>);
  void keep(std::string_view key, const engine::HttpAnswer&);
  void openCache();  // called by the first cachedRequest(); deletes the answers of the last run
  bool wasOpened = false;
  std::unique_ptr<store::Database> database;  // null if it can't be written; then nothing is cached
};

}
