#include "server/door.h"

#include <ifaddrs.h>
#include <net/if.h>
#include <poll.h>
#include <sys/socket.h>

#include <algorithm>
#include <charconv>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <list>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>
#include <utility>
#include <vector>

#include "server/sockets.h"

namespace server {

namespace {

using Clock = std::chrono::steady_clock;
constexpr std::string_view HEADER_END = "\r\n\r\n";

// A header's value; nothing: there is none. Names are told in any case.
std::optional<std::string_view> headerOf(std::string_view headers, std::string_view name) {
  for (std::size_t line = headers.find("\r\n"); line != std::string_view::npos;
       line = headers.find("\r\n", line)) {
    line += 2;
    const std::string_view rest = headers.substr(line);
    if (rest.size() <= name.size() || rest[name.size()] != ':') continue;
    if (!std::equal(name.begin(), name.end(), rest.begin(),
                    [](char a, char b) { return a == (b >= 'A' && b <= 'Z' ? b - 'A' + 'a' : b); }))
      continue;
    std::string_view value = rest.substr(name.size() + 1, rest.find("\r\n") - name.size() - 1);
    while (value.starts_with(' ')) value.remove_prefix(1);
    while (value.ends_with(' ')) value.remove_suffix(1);
    return value;
  }
  return {};
}

struct Connection {
  enum State { reading, answering, writing, parting };  // parting: he has it all and closes his end
  Socket socket;
  std::string address;
  State state = reading;
  std::string in, out;
  std::size_t whole = 0, sent = 0;  // whole: bytes of the request; 0: its header has not ended
  Clock::time_point end;
};

}

struct Door::Inner {
  Inner(const std::string& host, int wantedPort, int workers, const Limits& limits, Answer answer)
      : limits(limits), answer(std::move(answer)), door(listenAt(host, wantedPort)) {
    for (int i = 0; i < workers; ++i) threads.emplace_back([this] { work(); });
    threads.emplace_back([this] {
      watch();
      {
        std::lock_guard lock(mutex);
        isClosed = true;
      }
      wanted.notify_all();
    });
  }
  ~Inner() {
    {
      std::lock_guard lock(mutex);
      isEnding = true;
    }
    bell.ring();
    for (std::thread& thread : threads) thread.join();
  }

  // --- workers
  struct Job {
    Connection* from;  // stays where it is until it is answered
    std::string text;
  };
  void work() {
    for (;;) {
      Job job{};
      {
        std::unique_lock lock(mutex);
        wanted.wait(lock, [&] { return !jobs.empty() || isClosed; });
        if (jobs.empty()) return;
        job = std::move(jobs.front());
        jobs.pop_front();
      }
      job.text = answer(std::move(job.text), job.from->address);
      {
        std::lock_guard lock(mutex);
        done.push_back(std::move(job));
      }
      bell.ring();
    }
  }

  // --- the watch over all connections
  void watch() {
    std::vector<pollfd> polled;
    for (;;) {
      {
        std::lock_guard lock(mutex);
        for (Job& job : done) {
          job.from->out = std::move(job.text);
          begin(*job.from, Connection::writing);
          --answering;
        }
        done.clear();
        if (isEnding && !leave) leave = Clock::now() + std::chrono::seconds(1);
      }
      if (leave) {
        std::erase_if(connections, [](const Connection& c) { return c.state == Connection::reading; });
        const bool isLate = Clock::now() > *leave;
        if (!answering && (isLate || connections.empty())) return;
      }

      polled.assign({{bell.bell, POLLIN, 0}, {leave ? -1 : int(door), POLLIN, 0}});
      for (const Connection& c : connections)
        polled.push_back({c.state == Connection::answering ? -1 : int(c.socket),
                          short(c.state == Connection::writing ? POLLOUT : POLLIN), 0});
      const int patience = leave ? 50 : connections.empty() ? -1 : 500;
      if (poll(polled.data(), polled.size(), patience) < 0 && errno != EINTR) return;
      if (polled[0].revents) bell.silence();

      const auto now = Clock::now();
      std::size_t place = 2;
      for (auto c = connections.begin(); c != connections.end(); ++place) {
        const bool isOver =
            (polled[place].revents && !step(*c)) || (c->state != Connection::answering && c->end < now);
        c = isOver ? connections.erase(c) : std::next(c);
      }
      if (polled[1].revents) letIn();
    }
  }

  void begin(Connection& c, Connection::State state) {
    c.state = state;
    const std::size_t bytes = state == Connection::reading   ? c.whole
                              : state == Connection::writing ? c.out.size()
                                                             : 0;
    c.end = Clock::now() + std::chrono::seconds(state == Connection::parting ? 1 : limits.seconds) +
            std::chrono::milliseconds(bytes * 1000 / limits.slowest);
  }

  void letIn() {
    for (;;) {
      std::string address;
      Socket socket = server::letIn(door, address);
      if (socket < 0) {
        if (errno == EMFILE || errno == ENFILE) makeRoom();
        return;
      }
      if (connections.size() >= limits.connections && !makeRoom()) continue;
      Connection& c = connections.emplace_back();
      c.socket = std::move(socket);
      c.address = std::move(address);
      begin(c, Connection::reading);
    }
  }

  // The oldest that has nothing whole to say goes first.
  bool makeRoom() {
    const auto oldest = std::ranges::find(connections, Connection::reading, &Connection::state);
    if (oldest == connections.end()) return false;
    connections.erase(oldest);
    return true;
  }

  // False: it is over.
  bool step(Connection& c) {
    switch (c.state) {
      case Connection::reading:
        return receive(c);
      case Connection::writing: {
        const ssize_t count = send(c.socket, c.out.data() + c.sent, c.out.size() - c.sent, MSG_NOSIGNAL);
        if (count < 0) return errno == EAGAIN || errno == EINTR;
        c.sent += std::size_t(count);
        if (c.sent < c.out.size()) return true;
        shutdown(c.socket, SHUT_WR);
        begin(c, Connection::parting);
        return true;
      }
      case Connection::parting: {  // what he still sends is taken, or the answer might be lost with it
        char bytes[1 << 14];
        const ssize_t count = recv(c.socket, bytes, sizeof bytes, 0);
        return count > 0 || (count < 0 && (errno == EAGAIN || errno == EINTR));
      }
      case Connection::answering:
        break;
    }
    return true;
  }

  bool receive(Connection& c) {
    char bytes[1 << 16];
    const ssize_t count = recv(c.socket, bytes, sizeof bytes, 0);
    if (count < 0) return errno == EAGAIN || errno == EINTR;
    if (count == 0) return false;
    c.in.append(bytes, std::size_t(count));
    if (!c.whole) {
      const std::size_t end = c.in.find(HEADER_END);
      if (end == std::string::npos) return c.in.size() <= limits.header || refuse(c, "431 Header Too Long");
      if (end > limits.header) return refuse(c, "431 Header Too Long");
      const std::string_view headers(c.in.data(), end + 2);
      if (headerOf(headers, "transfer-encoding")) return refuse(c, "411 Length Required");
      std::size_t length = 0;
      if (const auto text = headerOf(headers, "content-length")) {
        const auto [rest, error] = std::from_chars(text->data(), text->data() + text->size(), length);
        if (error != std::errc() || rest != text->data() + text->size()) return refuse(c, "400 Bad Request");
      }
      if (length > limits.body) return refuse(c, "413 Too Long");
      c.whole = end + HEADER_END.size() + length;
      begin(c, Connection::reading);
      if (c.in.size() < c.whole && headerOf(headers, "expect") == "100-continue") {
        constexpr std::string_view GO_ON = "HTTP/1.1 100 Continue\r\n\r\n";
        send(c.socket, GO_ON.data(), GO_ON.size(), MSG_NOSIGNAL);
      }
    }
    if (c.in.size() < c.whole) {
      shed();
      return true;
    }
    c.in.resize(c.whole);
    c.state = Connection::answering;
    ++answering;
    {
      std::lock_guard lock(mutex);
      jobs.push_back({&c, std::exchange(c.in, {})});
    }
    wanted.notify_one();
    return true;
  }

  // Too much has come that isn't whole yet: whoever holds most of it goes, with the next round.
  void shed() {
    std::size_t sum = 0;
    Connection* largest = nullptr;
    for (Connection& c : connections) {
      sum += c.in.size();
      if (c.state == Connection::reading && (!largest || c.in.size() > largest->in.size())) largest = &c;
    }
    if (!largest || sum <= limits.unread) return;
    std::string().swap(largest->in);
    largest->whole = limits.body + limits.header;  // nothing that still comes can complete it
    largest->end = {};
  }

  bool refuse(Connection& c, std::string_view why) {
    std::string().swap(c.in);
    c.out.append("HTTP/1.1 ").append(why).append("\r\nContent-Length: 0\r\nConnection: close\r\n\r\n");
    begin(c, Connection::writing);
    return true;
  }

  const Limits limits;
  const Answer answer;
  const Socket door;
  const Bell bell;                    // wakes the watch
  std::list<Connection> connections;  // the oldest first
  std::size_t answering = 0;          // how many of them wait for a worker
  std::optional<Clock::time_point> leave;

  std::mutex mutex;  // over these
  std::condition_variable wanted;
  std::deque<Job> jobs;
  std::vector<Job> done;
  bool isEnding = false, isClosed = false;  // closed: no job will come any more

  std::vector<std::thread> threads;
};

Door::Door(const std::string& host, int port, int workers, const Limits& limits, Answer answer)
    : inner(std::make_unique<Inner>(host, port, workers, limits, std::move(answer))) {}
Door::~Door() = default;
int Door::port() const { return portOf(inner->door); }

std::string ownAddress() {
  ifaddrs* all = nullptr;
  if (getifaddrs(&all) != 0) return "";
  const std::unique_ptr<ifaddrs, void (*)(ifaddrs*)> addresses(all, freeifaddrs);
  for (const ifaddrs* one = all; one; one = one->ifa_next)
    if (one->ifa_addr && one->ifa_addr->sa_family == AF_INET && (one->ifa_flags & IFF_UP) &&
        !(one->ifa_flags & IFF_LOOPBACK))
      return textOf(one->ifa_addr);
  return "";
}

}
