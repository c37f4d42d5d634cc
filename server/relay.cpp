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

#include "net/frames.h"
#include "server/sockets.h"

namespace server {

namespace {

using Clock = std::chrono::steady_clock;

struct Guest {
  Socket socket;
  std::string address, channel;  // no channel yet: nobody hears him
  net::Frames in;
  std::string out;
  std::size_t sent = 0;     // of `out`
  double allowance = 0;     // bytes that he may send now
  Clock::time_point heard;  // when something came from him last
  bool isWaiting = false;   // his side takes no more for the moment
  bool hasNews = false, isOver = false;
};

}

struct Relay::Inner {
  Inner(const std::string& host, int port, const Limits& given, std::function<void(const std::string&)> log)
      : limits(given), log(std::move(log)), door(listenAt(host, port)), poll(epoll_create1(EPOLL_CLOEXEC)) {
    limits.connections = std::min(limits.connections, mostFiles() / 2);  // the rest is for the server
    watch(door, EPOLLIN, EPOLL_CTL_ADD);
    watch(bell.bell, EPOLLIN, EPOLL_CTL_ADD);
    thread = std::thread([this] { serve(); });
  }
  ~Inner() {
    isEnding = true;
    bell.ring();
    thread.join();
  }

  void watch(int socket, std::uint32_t events, int how) const {
    epoll_event event{.events = events, .data = {.fd = socket}};
    epoll_ctl(poll, how, socket, &event);
  }

  void serve() {
    epoll_event events[256];
    auto swept = Clock::now();
    while (!isEnding) {
      const int count = epoll_wait(poll, events, std::size(events), 1000);
      now = Clock::now();
      for (int i = 0; i < count; ++i) {
        const int socket = events[i].data.fd;
        if (socket == door) {
          welcome();
        } else if (const auto guest = guests.find(socket); guest != guests.end()) {
          if (events[i].events & EPOLLOUT) stir(guest->second);
          if (events[i].events & ~std::uint32_t(EPOLLOUT)) hear(guest->second);
        }
      }
      // What came in together goes out together.
      for (std::size_t i = 0; i < stirred.size(); ++i) tell(*stirred[i]);
      stirred.clear();
      if (now - swept > std::chrono::seconds(1)) {
        swept = now;
        for (auto& [socket, guest] : guests)
          if (now - guest.heard > std::chrono::seconds(limits.silence)) part(guest);
      }
      for (const int socket : gone) forget(socket);
      gone.clear();
    }
  }

  void welcome() {
    for (std::string address;;) {
      Socket socket = letIn(door, address);
      if (socket < 0) return;
      if (guests.size() >= limits.connections || addresses[address] >= limits.fromOneAddress) {
        putOut("no room");
        continue;  // it closes
      }
      ++addresses[address];
      ++connections;
      const int number = socket;
      Guest& guest = guests[number];
      guest.socket = std::move(socket);
      guest.address = address;
      guest.allowance = double(limits.atOnce);
      guest.heard = now;
      watch(number, EPOLLIN, EPOLL_CTL_ADD);
    }
  }

  void hear(Guest& guest) {
    if (guest.isOver) return;
    char bytes[1 << 16];
    const ssize_t count = recv(guest.socket, bytes, sizeof bytes, 0);
    if (count < 0 && (errno == EAGAIN || errno == EINTR)) return;
    if (count <= 0) return part(guest);
    received += std::uint64_t(count);
    const std::chrono::duration<double> since = now - guest.heard;
    guest.allowance =
        std::min(guest.allowance + since.count() * double(limits.perSecond), double(limits.atOnce)) -
        double(count);
    guest.heard = now;
    if (guest.allowance < 0) return part(guest, "too much at once");
    guest.in.add({bytes, std::size_t(count)});
    while (const auto frame = guest.in.next())
      if (!(frame->subscribes ? join(guest, frame->text) : pass(guest, frame->whole))) return;
    if (guest.in.isSpoilt()) part(guest, "a message without an end");
  }

  bool join(Guest& guest, std::string_view name) {
    leave(guest);
    auto& members = channels[std::string(name)];
    guest.channel = name;
    members.push_back(&guest);
    if (name.empty()) part(guest, "no such channel");
    // A phone that has changed its network leaves its old line behind, which says nothing any more.
    if (members.size() > limits.onOneChannel)
      part(**std::ranges::min_element(members, {}, &Guest::heard), "the channel is full");
    return !guest.isOver;
  }

  void leave(Guest& guest) {
    const auto channel = channels.find(guest.channel);
    if (channel == channels.end()) return;
    std::erase(channel->second, &guest);
    if (channel->second.empty()) channels.erase(channel);
    guest.channel.clear();
  }

  bool pass(Guest& from, std::string_view frame) {
    const auto channel = channels.find(from.channel);
    if (channel == channels.end()) return true;
    ++messages;
    for (Guest* to : channel->second) {
      if (to->isOver) continue;
      to->out += frame;
      if (to->out.size() - to->sent > limits.unread)
        part(*to, "doesn't read");
      else if (!to->isWaiting)
        stir(*to);
    }
    return !from.isOver;
  }

  void stir(Guest& guest) {
    if (!std::exchange(guest.hasNews, true)) stirred.push_back(&guest);
  }

  void tell(Guest& guest) {
    guest.hasNews = false;
    while (!guest.isOver && guest.sent < guest.out.size()) {
      const ssize_t count =
          send(guest.socket, guest.out.data() + guest.sent, guest.out.size() - guest.sent, MSG_NOSIGNAL);
      if (count < 0 && errno == EINTR) continue;
      if (count < 0 && errno != EAGAIN) return part(guest);
      if (count < 0) break;
      sent += std::uint64_t(count);
      guest.sent += std::size_t(count);
    }
    const bool isWaiting = guest.sent < guest.out.size();
    guest.out.erase(0, guest.sent);
    guest.sent = 0;
    if (isWaiting != std::exchange(guest.isWaiting, isWaiting))
      watch(guest.socket, isWaiting ? EPOLLIN | EPOLLOUT : EPOLLIN, EPOLL_CTL_MOD);
  }

  // He stays in the lists until this turn is over: others may be looking at him.
  void part(Guest& guest, const char* why = nullptr) {
    if (std::exchange(guest.isOver, true)) return;
    gone.push_back(guest.socket);
    if (why) putOut(why);
  }
  void putOut(const char* why) {
    if (++refused; log && (refused & (refused - 1)) == 0)  // 1, 2, 4, 8: nobody fills the log
      log("relay: " + std::to_string(refused) + " put out, the last one: " + why);
  }
  void forget(int socket) {
    const auto guest = guests.find(socket);
    leave(guest->second);
    if (const auto count = addresses.find(guest->second.address); --count->second == 0)
      addresses.erase(count);
    guests.erase(guest);
  }

  Limits limits;
  const std::function<void(const std::string&)> log;
  const Socket door, poll;
  const Bell bell;
  Clock::time_point now = Clock::now();
  std::unordered_map<int, Guest> guests;  // by socket
  std::unordered_map<std::string, std::vector<Guest*>> channels;
  std::unordered_map<std::string, std::size_t> addresses;  // how many come from each
  std::vector<Guest*> stirred;                             // something waits for them
  std::vector<int> gone;
  std::atomic<std::uint64_t> connections = 0, messages = 0, received = 0, sent = 0, refused = 0;
  std::atomic<bool> isEnding = false;
  std::thread thread;
};

Relay::Relay(const std::string& host, int port, const Limits& limits,
             std::function<void(const std::string&)> log)
    : inner(std::make_unique<Inner>(host, port, limits, std::move(log))) {}
Relay::~Relay() = default;
int Relay::port() const { return portOf(inner->door); }
Relay::Counts Relay::counts() const {
  return {inner->connections, inner->messages, inner->received, inner->sent, inner->refused};
}

}
