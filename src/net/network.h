// Two ways to be easy on a bad line: a request whose answer is remembered for a while,
// and one that is sent again until an answer comes. For questions, and for reports that the server takes once
// however often they arrive.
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

  // An answer to the same address and body that is younger than `ttl` seconds will do: `done` then gets it
  // before this returns, and the task that comes back is already over.
  engine::Task cachedRequest(engine::Owner&, engine::HttpRequest, Done, int ttl = 60);
  void cacheDelete(std::string_view text);  // forgets all whose address or body contains the text

  // Sent again after 6 s, 7.2 s, 8.64 s ..., seven times at most. The first sound answer counts;
  // when none came, `done` gets the last failure. `prepare` may change the request before each sending.
  using Prepare = std::function<void(engine::HttpRequest&)>;
  void expeditedRequest(engine::Owner&, engine::HttpRequest, Done, Prepare prepare = {},
                        bool mayBeEmpty = false);

 private:
  struct Persistent;
  void send(engine::Owner&, std::shared_ptr<Persistent>);
  void keep(std::string_view key, const engine::HttpAnswer&);
  void openCache();  // at the first question; it begins empty: answers are kept for one run
  bool wasOpened = false;
  std::unique_ptr<store::Database> database;  // none: the disk didn't want it, and nothing is remembered
};

}
