// A connection to the other devices of a channel, for messages during a battle. Messages reach all others on
// the channel, in the order in which they were sent. There is no acknowledgement: messages are lost while the
// connection is down.
#pragma once
#include <nlohmann/json.hpp>
#include <optional>
#include <string>
#include <string_view>

namespace api {

struct Message {
  std::string action;
  nlohmann::json value;  // null: the action needs none
  std::string owner;     // the sender: a random name, new in each run of the game
};

struct PeerConnection {
  enum State {
    joining,  // for the first time
    up,
    down,  // for the moment; it is being restored
    lost   // given up; it won't be restored
  };
  virtual ~PeerConnection() = default;
  virtual State state() const = 0;
  // False: the message is lost.
  virtual bool send(std::string_view action, const nlohmann::json& value = nullptr) = 0;
  // The next message. Call it in each frame until it returns nothing: it also keeps the connection alive.
  virtual std::optional<Message> take() = 0;
};

}
