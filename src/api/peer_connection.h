// A connection to the other devices of a channel, for messages before and during an online battle. Each message
// goes to all other devices of the channel, in the order of sending. There is no acknowledgement: messages are
// lost while the connection is down.
#pragma once
#include <nlohmann/json.hpp>
#include <optional>
#include <string>
#include <string_view>

namespace api {

struct Message {
  std::string action;
  nlohmann::json value;  // null: the action needs none
  std::string sender;    // a random name, new in each run of the game
};

struct PeerConnection {
  enum State {
    joining,  // for the first time
    up,
    down,  // can become `up` again
    lost   // never becomes `up` again
  };
  virtual ~PeerConnection() = default;
  virtual State state() const = 0;
  // False: the message is lost.
  virtual bool send(std::string_view action, const nlohmann::json& value = nullptr) = 0;
  // Returns the next message, or nothing. In each frame, call take() again and again until it returns nothing.
  // These calls also keep the connection alive.
  virtual std::optional<Message> take() = 0;
};

}
