// A server with prepared answers. Requests without an answer fail, as with a lost connection.
#pragma once
#include <nlohmann/json.hpp>

#include "api/peer_connection.h"
#include "api/server.h"

namespace kit {

struct FakeServer : api::Server {
  std::map<std::string, nlohmann::json, std::less<>> answers;  // by the request's name
  nlohmann::json usual;            // the answer to all other requests; null: they fail
  engine::Ms delay = 0;            // until an answer arrives
  std::vector<std::string> asked;  // all requests, such as "getPremium?days=30"
  int count(std::string_view action) const {
    return int(
        std::ranges::count_if(asked, [&](const auto& request) { return request.starts_with(action); }));
  }
  // Connects to another device; empty: fails.
  std::function<std::unique_ptr<api::PeerConnection>(std::string channel)> lines;
  std::unique_ptr<api::PeerConnection> join(std::string channel) override {
    return lines ? lines(std::move(channel)) : api::Server::join(std::move(channel));
  }
  void updateMyData(std::function<void(api::Outcome)> done) override {
    if (done) done(api::Outcome::value);
  }

 protected:
  void exchange(engine::Owner* owner, const Request& request, std::string form, AnswerHandler done) override {
    std::string text(request.name);
    const auto fields = api::parseForm(form);
    for (const auto& [name, value] : *fields)
      text += (text.size() == request.name.size() ? '?' : '&') + name + '=' + value;
    asked.push_back(text);
    const auto found = answers.find(request.name);
    const auto answer = found == answers.end() ? usual : found->second;
    const bool isCut = answer.is_null();
    const auto outcome = isCut                        ? api::Outcome::failed
                         : answer.contains("refused") ? api::Outcome::refused
                                                      : api::Outcome::value;
    const auto pass = [this, done = std::move(done), outcome, answer, changed = request.options.invalidates] {
      invalidate(changed);
      done({outcome, answer});
    };
    if (!owner) return pass();
    owner->after(delay, pass);
  }
};

}
