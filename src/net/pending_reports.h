// Reports that must reach the server, such as a victory. They are kept in the settings and resent until the
// server answers, also after the next start of the game. At most 20 are kept.
#pragma once
#include <nlohmann/json.hpp>
#include <set>
#include <string>
#include <vector>

#include "player/player.h"

namespace net {

class PendingReports {
 public:
  PendingReports(player::Player&, const std::string& server);

  struct Report {
    std::string name, form;  // of the request
    auto operator<=>(const Report&) const = default;
  };
  void begin(const Report&);              // stores the report; call it before sending
  void end(const Report&, bool isHeard);  // isHeard: the server has it, so it isn't sent again
  std::vector<Report> unsent() const;     // for this server, and not being sent now

 private:
  nlohmann::json storedWithout(const Report&) const;

  player::Player& player;
  const std::string server;
  std::set<Report> sending;
};

}
