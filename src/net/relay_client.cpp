#include "net/relay_client.h"

#include "engine/files.h"
#include "net/relay_frames.h"

namespace net {

using api::PeerConnection, api::Message, engine::Ms, engine::Socket;
using nlohmann::json;

namespace {

constexpr Ms CHECK_INTERVAL = 3000, LOST_AFTER = 20'000, RECONNECT_AFTER = LOST_AFTER / 2,
             MIN_RECONNECT_DELAY = 250, MAX_RECONNECT_DELAY = 3000;
constexpr std::string_view PING = "ping";

// readMessage() ignores messages without this digest. Anybody can compute it: it doesn't prove the sender.
std::string digest(std::string_view action, std::string_view sender) {
  return engine::md5Hex(std::string(action).append("7").append(sender));
}

std::optional<Message> readMessage(std::string_view text) {
  auto fields = parseJson(text);
  if (!fields || !fields->is_object()) return {};
  const auto field = [&](const char* name) {
    const auto found = fields->find(name);
    return found != fields->end() && found->is_string() ? found->get<std::string>() : std::string();
  };
  Message message{.action = field("action"), .sender = field("owner")};
  if (message.action.empty() || field("hash") != digest(message.action, message.sender)) return {};
  if (const auto value = fields->find("value"); value != fields->end()) {
    if (!value->is_string()) {
      message.value = std::move(*value);
    } else if (auto inner = parseJson(value->get_ref<const std::string&>())) {  // a string with JSON
      message.value = std::move(*inner);
    } else {
      return {};
    }
  }
  return message;
}

class RelayConnection : public PeerConnection {
 public:
  RelayConnection(engine::Sockets& sockets, engine::Clock& clock, std::string host, int port,
                  std::string channel, std::string sender)
      : sockets(sockets),
        clock(clock),
        host(std::move(host)),
        port(port),
        channel(std::move(channel)),
        sender(std::move(sender)),
        checkedAt(clock.now()) {
    connect();
  }

  State state() const override { return current; }

  bool send(std::string_view action, const json& value) override {
    if (!isSubscribed) return false;
    json message{{"action", action},
                 {"owner", sender},
                 {"timestamp", std::int64_t(clock.now())},
                 {"hash", digest(action, sender)}};
    if (!value.is_null()) message["value"] = value;
    return socket->write(messageFrame(dumpJson(message)));
  }

  std::optional<Message> take() override {
    if (current == lost) return {};
    if (auto message = next()) return message;
    if (!isSubscribed && socket->state() == Socket::open) subscribe();
    if (isSubscribed) frames.add(socket->read());
    if (auto message = next()) return message;
    keepAlive();
    return {};
  }

 private:
  void keepAlive() {
    const Ms now = clock.now();
    if (socket->state() == Socket::closed) {
      isSubscribed = false;
      if (current == up) current = down;
      // Reconnects, for example after a phone has changed its network.
      if (now >= reconnectAt) {
        reconnectAt = now + reconnectDelay;
        reconnectDelay = std::clamp(reconnectDelay * 2, MIN_RECONNECT_DELAY, MAX_RECONNECT_DELAY);
        connect();
      }
    }
    if (now >= checkedAt + CHECK_INTERVAL) {
      checkedAt = now;  // after a long sleep, one check replaces all that were missed
      check();
    }
  }

  void connect() {
    isSubscribed = false;
    frames = {};
    socket = sockets.connect(host, port);
  }

  // A proxy can accept a connection although the relay behind it is off. So after a reconnection, the state
  // becomes `up` only when a ping has come back.
  void subscribe() {
    if (!socket->write(subscribeFrame(channel))) return;
    isSubscribed = true;
    if (current == joining)
      connected();
    else
      send(PING, nullptr);
  }

  void connected() {
    current = up;
    isWaiting = false;
    waited = 0;
  }

  std::optional<Message> next() {
    while (const auto frame = frames.next()) {
      auto message = readMessage(frame->text);
      if (!message) continue;
      if (message->sender != sender) return message;
      if (message->action == PING) {
        connected();
        reconnectDelay = 0;
      }
    }
    return {};
  }

  void check() {
    if (waited > LOST_AFTER) {
      current = lost;
      isSubscribed = false;
      socket.reset();
      return;
    }
    if (waited > RECONNECT_AFTER) connect();
    if (isWaiting) {
      waited += CHECK_INTERVAL;
      if (current == up) current = down;
    } else {
      isWaiting = true;
      send(PING, nullptr);
    }
  }

  engine::Sockets& sockets;
  engine::Clock& clock;
  const std::string host;
  const int port;
  const std::string channel, sender;
  std::unique_ptr<Socket> socket;
  FrameParser frames;
  State current = joining;
  bool isSubscribed = false;  // to the channel, by this socket
  bool isWaiting = true;      // for the first connection, or for a ping to come back
  Ms waited = 0, checkedAt;
  Ms reconnectAt = 0, reconnectDelay = 0;
};

// "http://192.168.0.7:8123" -> "192.168.0.7"
std::string hostOf(std::string_view address) {
  address.remove_prefix(std::min(address.size(), address.find("://") + 3));
  const bool isBracketed = address.starts_with('[');  // IPv6
  const std::size_t end = isBracketed ? address.find(']') : address.find_first_of(":/");
  return std::string(address.substr(isBracketed, end - isBracketed));
}

}

RelayClient::RelayClient(const Access& access, engine::Sockets& sockets, engine::Clock& clock)
    : host(access.relay.empty() ? hostOf(access.address) : access.relay),
      port(access.relayPort),
      sender(newKey()),
      sockets(sockets),
      clock(clock) {}

std::unique_ptr<PeerConnection> RelayClient::join(std::string channel) {
  return std::make_unique<RelayConnection>(sockets, clock, host, port, std::move(channel), sender);
}

}
