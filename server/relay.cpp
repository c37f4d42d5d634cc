#include "server/relay.h"

#include <sys/epoll.h>
#include <sys/socket.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <thread>
#include <unordered_map>
#include <vector>

#include "net/relay_frames.h"
#include "server/sockets.h"

namespace server {

namespace {

using Clock = std::chrono::steady_clock;

struct Client {
  Socket socket;
  std::string address, channel;  // `channel` is empty until the client joins one
  net::FrameParser in;
  std::string out;
  std::size_t sent = 0;  // bytes of `out` that the socket has taken
  double tokens = 0;     // bytes left in the token bucket at `lastReceived`
  Clock::time_point lastReceived;
  bool isWaiting = false;  // the send buffer of the socket is full
  bool isPending = false, isClosed = false;
};

}

struct Relay::Inner {
  Inner(const std::string& host, int port, const Limits& limits, std::function<void(const std::string&)> log)
      : limits(limits),
        log(std::move(log)),
        listener(listenOn(host, port)),
        poll(epoll_create1(EPOLL_CLOEXEC)) {
    this->limits.connections =
        std::min(limits.connections, maxOpenFiles() / 2);  // the HTTP server needs the rest
    watch(listener, EPOLLIN, EPOLL_CTL_ADD);
    watch(wakeUp.readEnd, EPOLLIN, EPOLL_CTL_ADD);
    thread = std::thread([this] { serve(); });
  }
  ~Inner() {
    isEnding = true;
    wakeUp.notify();
    thread.join();
  }

  void watch(int socket, std::uint32_t events, int how) const {
    epoll_event event{.events = events, .data = {.fd = socket}};
    epoll_ctl(poll, how, socket, &event);
  }

  void serve() {
    epoll_event events[256];
    auto lastCheck = Clock::now();
    while (!isEnding) {
      const int count = epoll_wait(poll, events, std::size(events), 1000);
      now = Clock::now();
      for (int i = 0; i < count; ++i) {
        const int socket = events[i].data.fd;
        if (socket == listener) {
          acceptClients();
        } else if (const auto client = clients.find(socket); client != clients.end()) {
          if (events[i].events & EPOLLOUT) markPending(client->second);
          if (events[i].events & ~std::uint32_t(EPOLLOUT)) receive(client->second);
        }
      }
      // Sends each client its new messages together, not one by one.
      for (std::size_t i = 0; i < pending.size(); ++i) flush(*pending[i]);
      pending.clear();
      if (now - lastCheck > std::chrono::seconds(1)) {
        lastCheck = now;
        for (auto& [socket, client] : clients)
          if (now - client.lastReceived > std::chrono::seconds(limits.silence)) disconnect(client);
      }
      for (const int socket : closed) remove(socket);
      closed.clear();
    }
  }

  void acceptClients() {
    for (std::string address;;) {
      Socket socket = acceptConnection(listener, address);
      if (socket < 0) return;
      if (clients.size() >= limits.connections || addresses[address] >= limits.fromOneAddress) {
        logRefusal("no room");
        continue;  // the socket closes itself
      }
      ++addresses[address];
      ++connections;
      const int number = socket;
      Client& client = clients[number];
      client.socket = std::move(socket);
      client.address = address;
      client.tokens = double(limits.atOnce);
      client.lastReceived = now;
      watch(number, EPOLLIN, EPOLL_CTL_ADD);
    }
  }

  void receive(Client& client) {
    if (client.isClosed) return;
    char bytes[1 << 16];
    const ssize_t count = recv(client.socket, bytes, sizeof bytes, 0);
    if (count < 0 && (errno == EAGAIN || errno == EINTR)) return;
    if (count <= 0) return disconnect(client);
    received += std::uint64_t(count);
    const std::chrono::duration<double> since = now - client.lastReceived;
    client.tokens =
        std::min(client.tokens + since.count() * double(limits.perSecond), double(limits.atOnce)) -
        double(count);
    client.lastReceived = now;
    if (client.tokens < 0) return disconnect(client, "too much at once");
    client.in.add({bytes, std::size_t(count)});
    while (const auto frame = client.in.next())
      if (!(frame->subscribes ? join(client, frame->text) : broadcast(client, frame->whole))) return;
    if (client.in.isSpoilt()) disconnect(client, "a message without an end");
  }

  bool join(Client& client, std::string_view name) {
    leave(client);
    auto& members = channels[std::string(name)];
    client.channel = name;
    members.push_back(&client);
    if (name.empty()) disconnect(client, "no such channel");
    // The client that has been silent for the longest time is often the old connection of a phone that has
    // changed its network.
    if (members.size() > limits.onOneChannel)
      disconnect(**std::ranges::min_element(members, {}, &Client::lastReceived), "the channel is full");
    return !client.isClosed;
  }

  void leave(Client& client) {
    const auto channel = channels.find(client.channel);
    if (channel == channels.end()) return;
    std::erase(channel->second, &client);
    if (channel->second.empty()) channels.erase(channel);
    client.channel.clear();
  }

  bool broadcast(Client& from, std::string_view frame) {
    const auto channel = channels.find(from.channel);
    if (channel == channels.end()) return true;
    ++messages;
    for (Client* to : channel->second) {
      if (to->isClosed) continue;
      to->out += frame;
      if (to->out.size() - to->sent > limits.unread)
        disconnect(*to, "doesn't read");
      else if (!to->isWaiting)
        markPending(*to);
    }
    return !from.isClosed;
  }

  void markPending(Client& client) {
    if (!std::exchange(client.isPending, true)) pending.push_back(&client);
  }

  void flush(Client& client) {
    client.isPending = false;
    while (!client.isClosed && client.sent < client.out.size()) {
      const ssize_t count =
          send(client.socket, client.out.data() + client.sent, client.out.size() - client.sent, MSG_NOSIGNAL);
      if (count < 0 && errno == EINTR) continue;
      if (count < 0 && errno != EAGAIN) return disconnect(client);
      if (count < 0) break;
      sent += std::uint64_t(count);
      client.sent += std::size_t(count);
    }
    const bool isWaiting = client.sent < client.out.size();
    client.out.erase(0, client.sent);
    client.sent = 0;
    if (isWaiting != std::exchange(client.isWaiting, isWaiting))
      watch(client.socket, isWaiting ? EPOLLIN | EPOLLOUT : EPOLLIN, EPOLL_CTL_MOD);
  }

  // Only marks the client as closed, because the caller may still use it. serve() removes closed clients later.
  void disconnect(Client& client, const char* why = nullptr) {
    if (std::exchange(client.isClosed, true)) return;
    closed.push_back(client.socket);
    if (why) logRefusal(why);
  }
  void logRefusal(const char* why) {
    // Logs only the 1st, 2nd, 4th, 8th ... refusal, so that nobody can flood the log.
    if (++refused; log && (refused & (refused - 1)) == 0)
      log("relay: " + std::to_string(refused) + " disconnected, the last one: " + why);
  }
  void remove(int socket) {
    const auto client = clients.find(socket);
    leave(client->second);
    if (const auto count = addresses.find(client->second.address); --count->second == 0)
      addresses.erase(count);
    clients.erase(client);
  }

  Limits limits;
  const std::function<void(const std::string&)> log;
  const Socket listener, poll;
  const WakeUpPipe wakeUp;
  Clock::time_point now = Clock::now();
  std::unordered_map<int, Client> clients;  // by socket
  std::unordered_map<std::string, std::vector<Client*>> channels;
  std::unordered_map<std::string, std::size_t> addresses;  // connections per IP address
  std::vector<Client*> pending;                            // serve() must still call flush() for them
  std::vector<int> closed;
  std::atomic<std::uint64_t> connections = 0, messages = 0, received = 0, sent = 0, refused = 0;
  std::atomic<bool> isEnding = false;
  std::thread thread;
};

Relay::Relay(const std::string& host, int port, const Limits& limits,
             std::function<void(const std::string&)> log)
    : inner(std::make_unique<Inner>(host, port, limits, std::move(log))) {}
Relay::~Relay() = default;
int Relay::port() const { return portOf(inner->listener); }
Relay::Counts Relay::counts() const {
  return {inner->connections, inner->messages, inner->received, inner->sent, inner->refused};
}

}
