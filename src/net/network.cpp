/*
 * Sends requests in two ways. cachedRequest() first looks for a recent answer in an SQLite table,
 * and keep() stores what the server sends. expeditedRequest() puts the request into a shared
 * Persistent, which send() hands on from attempt to attempt. The cache is optional: if the
 * database can't be opened or a query fails, requests still go out.
 */
#include "net/network.h"

#include "store/sqlite.h"

namespace net {

using engine::HttpAnswer, engine::HttpRequest, engine::Ms, engine::Owner, engine::Task;

namespace {

constexpr int MOST_SENDS = 7;
constexpr Ms FIRST_WAIT = 6000;
constexpr double LONGER = 1.2;

// A status of 0 means that no answer came. Redirects below 400 pass, but an empty body fails
// unless the caller allows it.
bool isSound(const HttpAnswer& answer, bool mayBeEmpty = false) {
  return answer.status > 0 && answer.status < 400 && (mayBeEmpty || !answer.body.empty());
}

}

Network::Network(engine::App& app) : Owner(app) {}
Network::~Network() = default;

void Network::openCache() {
  // Set before the attempt, so a failure isn't repeated, and logged, at each later request.
  if (std::exchange(wasOpened, true)) return;
  const auto file = app().ports().folders.documents / "network_cache.db";
  const auto open = [&] {
    database = std::make_unique<store::Database>(file, store::Database::readWrite);
    database->run(
        "DROP TABLE IF EXISTS cache;"
        "CREATE TABLE cache (id INTEGER PRIMARY KEY AUTOINCREMENT, request TEXT, result TEXT, last_request "
        "INT);"
        "CREATE INDEX index_name ON cache (request)");
  };
  try {
    try {
      open();
    } catch (const store::DatabaseError& error) {
      if (!error.isDamage) throw;
      // Closes the database before its file is removed, since some systems refuse to delete an
      // open file.
      database.reset();
      std::filesystem::remove(file);  // it is only a cache
      open();
    }
  } catch (const std::exception& error) {
    database.reset();
    app().log(std::string("Answers of the server aren't kept: ") + error.what(), engine::Level::warning);
  }
}

Task Network::cachedRequest(Owner& owner, HttpRequest request, Done done, int ttl) {
  openCache();
  const std::string key = request.url + request.body;
  const std::int64_t now = app().ports().clock.epoch();
  HttpAnswer known;
  if (database) try {
      store::Statement find(
          *database, "SELECT result FROM cache WHERE request = ? AND last_request > ? AND last_request < ?");
      find.bind(0, key);
      // With a `ttl` of 60 at second 1000, rows from 941 to 1059 count.
      find.bind(1, now - ttl);
      find.bind(2, now + ttl);  // ignores answers from far in the future: the clock was set back
      while (find.step()) known = {200, std::string(find.text(0)), ""};
    } catch (const store::DatabaseError&) {  // no cached answer: the request goes to the server
    }
  if (known.status) {
    // Here `done` runs before this method returns, and the caller gets an empty task.
    done(known);
    return {};
  }
  return app().http.send(owner, std::move(request),
                         [this, key, done = std::move(done)](const HttpAnswer& came) {
                           keep(key, came);
                           done(came);
                         });
}

void Network::keep(std::string_view key, const HttpAnswer& answer) {
  if (database) try {
      // The old row goes even if the new answer is unsound, so a request has at most one row.
      store::Statement forget(*database, "DELETE FROM cache WHERE request = ?");
      forget.bind(0, key);
      forget.run();
      if (!isSound(answer)) return;
      store::Statement add(*database, "INSERT INTO cache (request, result, last_request) VALUES (?, ?, ?)");
      add.bind(0, key);
      add.bind(1, answer.body);
      add.bind(2, app().ports().clock.epoch());
      add.run();
    } catch (const store::DatabaseError&) {  // the answer isn't cached
    }
}

void Network::cacheDelete(std::string_view text) {
  if (database) try {
      // instr() compares literally, so "%" and "_" in `text` aren't wildcards as they would be
      // with LIKE.
      store::Statement forget(*database, "DELETE FROM cache WHERE instr(request, ?) > 0");
      forget.bind(0, text);
      forget.run();
    } catch (const store::DatabaseError&) {
    }
}

// --- repeated requests

struct Network::Persistent {
  HttpRequest http;
  Done done;
  Prepare prepare;
  bool mayBeEmpty = false;
  int sends = 0;
  Ms wait = FIRST_WAIT;
  Task sent, again;
};

void Network::expeditedRequest(Owner& owner, HttpRequest request, Done done, Prepare prepare,
                               bool mayBeEmpty) {
  send(owner, std::make_shared<Persistent>(
                  Persistent{std::move(request), std::move(done), std::move(prepare), mayBeEmpty}));
}

void Network::send(Owner& owner, std::shared_ptr<Persistent> request) {
  if (++request->sends > 1) app().log("try " + std::to_string(request->sends) + ": " + request->http.url);
  request->sent.cancel();
  // Changes the stored request itself, so what one attempt alters is still there in the next.
  // `prepare` should therefore replace values, not append them.
  if (request->prepare) request->prepare(request->http);
  request->sent = app().http.send(owner, request->http, [request](const HttpAnswer& answer) {
    if (!isSound(answer, request->mayBeEmpty) && request->sends < MOST_SENDS)
      return;  // the next attempt follows
    request->again.cancel();
    request->done(answer);
  });
  if (request->sends == MOST_SENDS) return;
  // The wait counts from the start of the attempt, so a quick failure doesn't bring the next one
  // forward. The waits are 6000, 7200, 8640 ms and so on, and the seventh attempt starts about 60
  // s after the first.
  request->again = owner.after(request->wait, [this, &owner, request] { send(owner, request); });
  request->wait *= LONGER;
}

}
