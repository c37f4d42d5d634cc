/*
 * Starts HTTP requests through the app's transport and passes the results to callbacks. send()
 * files each request under the transport's number, and step(), which has to be called regularly,
 * drops inactive requests and hands out progress and answers.
 */
#include "engine/http.h"

#include <map>

#include "engine/app_internals.h"

namespace engine {

namespace {
struct Request : TaskState {
  explicit Request(HttpTransport& transport) : transport(transport) {}
  void release() override {
    // The number is -1 once the answer is there, so only unfinished requests are cancelled.
    if (id >= 0) transport.cancel(id);
    id = -1;
    done = nullptr, progress = nullptr;
  }
  HttpTransport& transport;
  int id = -1;
  std::function<void(const HttpAnswer&)> done;
  std::function<void(double)> progress;
};
}

struct Http::Inner {
  App& app;
  std::map<int, std::shared_ptr<Request>> requests{};
  std::string address{}, fingerprint{};
};

Http::Http(App& app) : inner(std::make_unique<Inner>(Inner{app})) {}
Http::~Http() {
  for (auto& [id, request] : inner->requests) request->end();
}

void Http::trust(std::string address, std::string fingerprint) {
  inner->address = std::move(address) + '/', inner->fingerprint = std::move(fingerprint);
}

int Http::pending() const { return int(inner->requests.size()); }

Task Http::send(Owner& owner, HttpRequest what, std::function<void(const HttpAnswer&)> done,
                std::function<void(double)> progress) {
  auto request = std::make_shared<Request>(inner->app.ports().http);
  if (what.url.starts_with(inner->address)) what.fingerprint = inner->fingerprint;
  request->id = request->transport.start(what);
  request->done = std::move(done);
  request->progress = std::move(progress);
  request->attach(owner);
  inner->requests[request->id] = request;
  return Task(request);
}

void Http::step() {
  std::erase_if(inner->requests, [](const auto& entry) { return !entry.second->active(); });
  int id = 0;
  double part = 0;
  HttpAnswer answer;
  while (inner->app.ports().http.next(id, part, answer)) {
    const auto found = inner->requests.find(id);
    if (found == inner->requests.end()) continue;
    // A copy of the pointer, because the entry is erased below while the request is still in use.
    const auto request = found->second;
    TaskState::Running running(*request);
    auto& loop = inner->app.internals();
    if (part < 1) {
      if (request->progress && request->active()) loop.guard([&] { request->progress(part); });
      continue;
    }
    inner->requests.erase(found);
    // The transport is done with this number, so release() must not cancel it.
    request->id = -1;
    if (!request->active()) continue;
    request->end();
    if (request->done) loop.guard([&] { request->done(answer); });
  }
}

}
