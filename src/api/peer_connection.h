// What devices tell each other while they play together. Whatever one says on a channel all others on it
// hear, in the order in which he said it. Nothing is acknowledged, and what is said while the line is down is
// lost.
#pragma once
#include <nlohmann/json.hpp>
#include <optional>
#include <string>
#include <string_view>

namespace api {

struct Message {
  std::string action;
  nlohmann::json value;  // null: the action says it all
  std::string owner;     // who says it: a name that each run of a game draws anew
};

struct PeerConnection {
  enum State {
    joining,  // for the first time
    up,
    down,  // for the moment: it is being mended
    lost   // given up, for good
  };
  virtual ~PeerConnection() = default;
  virtual State state() const = 0;
  virtual bool send(std::string_view action, const nlohmann::json& value = nullptr) = 0;  // false: it is lost
  // Ask each frame until nothing comes: this is also what keeps the line alive.
  virtual std::optional<Message> take() = 0;
};

}
