/*
 * Repeats an HTTP request on a timer until a valid answer comes or the attempts are used up. The
 * callbacks share one Expedited, which keeps the request, the count and the next wait alive
 * between attempts.
 */
#include "net/expedited_request.h"

#include <memory>
#include <string>

namespace net {

using engine::HttpAnswer, engine::HttpRequest, engine::Ms, engine::Owner;

namespace {

constexpr int MOST_SENDS = 7;
constexpr Ms FIRST_WAIT = 6000;
constexpr double WAIT_GROWTH = 1.2;

struct Expedited {
  HttpRequest http;
  std::function<void(const HttpAnswer&)> done;
  std::function<void(HttpRequest&)> prepare;
  int sends = 0;
  Ms wait = FIRST_WAIT;
  engine::Task sent, again;
};

void attempt(Owner& owner, std::shared_ptr<Expedited> request) {
  if (++request->sends > 1)
    owner.app().log("try " + std::to_string(request->sends) + ": " + request->http.url);
  request->sent.cancel();
  if (request->prepare) request->prepare(request->http);
  request->sent = owner.app().http.send(owner, request->http, [request](const HttpAnswer& answer) {
    const bool isValid = answer.status > 0 && answer.status < 400;
    // A quick failure doesn't bring the next attempt forward; the timer set below does that in its
    // time.
    if (!isValid && request->sends < MOST_SENDS) return;  // the next attempt follows
    request->again.cancel();
    request->done(answer);
  });
  if (request->sends == MOST_SENDS) return;
  request->again = owner.after(request->wait, [&owner, request] { attempt(owner, request); });
  // The waits are 6,000, 7,200, 8,640 ms and so on. The seventh attempt sets no timer, so its
  // result goes to `done`.
  request->wait *= WAIT_GROWTH;
}

}

void expeditedRequest(Owner& owner, HttpRequest request, std::function<void(const HttpAnswer&)> done,
                      std::function<void(HttpRequest&)> prepare) {
  attempt(owner, std::make_shared<Expedited>(Expedited{
                     .http = std::move(request), .done = std::move(done), .prepare = std::move(prepare)}));
}

}
