#pragma once
#include <map>
#include <nlohmann/json.hpp>

#include "kit/context.h"

namespace online {

// What the server told the online window, kept for a while: whoever opens it again, or looks into another
// tab, needn't wait. Lives as long as the game.
class AnswerCache : public engine::Owner {
 public:
  AnswerCache(engine::App& app, kit::Server& server, std::function<std::int64_t()> now)
      : Owner(app), server(server), now(std::move(now)) {}
  // `use` is called once if an answer comes while the owner lives: at once for one that is kept.
  void load(engine::Owner&, std::string_view action, const std::string& parameters,
            std::function<void(const nlohmann::json&)> use);
  void forget() { kept.clear(); }  // something has changed on the server

 private:
  struct Answer {
    std::int64_t asked = 0;
    nlohmann::json body;
  };
  kit::Server& server;
  const std::function<std::int64_t()> now;
  std::map<std::string, Answer> kept;
};

}
