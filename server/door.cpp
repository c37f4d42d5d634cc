#include "server/door.h"

#include <fcntl.h>
#include <ifaddrs.h>
#include <microhttpd.h>
#include <net/if.h>
#include <sys/socket.h>
#include <sys/stat.h>

#include <algorithm>
#include <charconv>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <list>
#include <mutex>
#include <stdexcept>
#include <thread>
#include <vector>

#include "server/sockets.h"

namespace server {

namespace {

using Clock = std::chrono::steady_clock;

// Of those that are longer one at a time is worked on: its text is copied several times.
constexpr std::size_t LONG = 1 << 20;

struct Guest {
  enum State { reading, answering, writing, leaving };
  MHD_Connection* connection;
  int socket;
  State state = reading;
  bool isWhole = false;     // he has asked, and is owed an answer
  Clock::time_point begun;  // his request
  Clock::time_point end;    // he is late then
  std::size_t length = 0;   // of the body, as he says
  std::size_t held = 0;     // bytes in memory
  Door::Visit visit;
  Door::Answer answer;
  std::list<Guest>::iterator place;
};

MHD_Result keepHeader(void* headers, MHD_ValueKind, const char* name, const char* value) {
  std::string small(name);
  for (char& c : small)
    if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
  static_cast<std::map<std::string, std::string>*>(headers)->emplace(std::move(small), value ? value : "");
  return MHD_YES;
}

}

// All but work() runs on the library's one thread.
struct Door::Inner {
  Inner(const std::string& host, int wantedPort, int workers, const Limits& given,
        std::function<Answer(Visit&)> toAnswer)
      : limits(given), answer(std::move(toAnswer)), door(listenAt(host, wantedPort)), port(portOf(door)) {
    // A guest needs up to two files: his socket, and what he fetches. The relay has its own.
    limits.connections = std::min(limits.connections, mostFiles() / 4);
    daemon = MHD_start_daemon(
        MHD_USE_AUTO_INTERNAL_THREAD | MHD_ALLOW_SUSPEND_RESUME, 0, nullptr, nullptr, &receive, this,
        MHD_OPTION_LISTEN_SOCKET, int(door), MHD_OPTION_CONNECTION_LIMIT, unsigned(2 * limits.connections),
        MHD_OPTION_CONNECTION_TIMEOUT, unsigned(limits.seconds), MHD_OPTION_CONNECTION_MEMORY_LIMIT,
        2 * limits.header, MHD_OPTION_NOTIFY_CONNECTION, &comeOrGo, this, MHD_OPTION_END);
    if (!daemon) throw std::runtime_error("can't listen at " + host);
    for (int i = 0; i < workers; ++i) threads.emplace_back([this] { work(); });
  }
  ~Inner() {
    MHD_quiesce_daemon(daemon);
    {
      const std::lock_guard lock(mutex);
      isEnding = true;
    }
    changed.notify_all();
    for (std::thread& thread : threads) thread.join();
    {
      std::unique_lock lock(mutex);
      changed.wait_for(lock, std::chrono::seconds(1), [this] { return !unanswered; });
    }
    MHD_stop_daemon(daemon);
  }

  void work() {
    std::unique_lock lock(mutex);
    for (;;) {
      auto job = jobs.end();
      changed.wait(lock, [&] {
        job = std::ranges::find_if(
            jobs, [this](const Guest* guest) { return !isBusyWithLong || guest->visit.body.size() <= LONG; });
        return job != jobs.end() || (isEnding && jobs.empty());
      });
      if (job == jobs.end()) return;
      Guest& guest = **job;
      jobs.erase(job);
      const bool isLong = guest.visit.body.size() > LONG;
      if (isLong) isBusyWithLong = true;
      lock.unlock();
      guest.answer = answer(guest.visit);
      std::string().swap(guest.visit.body);
      MHD_resume_connection(guest.connection);
      lock.lock();
      if (!isLong) continue;
      isBusyWithLong = false;
      changed.notify_all();
    }
  }

  static void comeOrGo(void* self, MHD_Connection* connection, void** guest,
                       MHD_ConnectionNotificationCode what) {
    if (what == MHD_CONNECTION_NOTIFY_STARTED)
      *guest = &static_cast<Inner*>(self)->letIn(connection);
    else
      static_cast<Inner*>(self)->forget(*static_cast<Guest*>(*guest));
  }

  Guest& letIn(MHD_Connection* connection) {
    Guest& guest = guests.emplace_back();
    guest.place = std::prev(guests.end());
    guest.connection = connection;
    guest.socket = MHD_get_connection_info(connection, MHD_CONNECTION_INFO_CONNECTION_FD)->connect_fd;
    guest.visit.address =
        textOf(MHD_get_connection_info(connection, MHD_CONNECTION_INFO_CLIENT_ADDRESS)->client_addr);
    giveTime(guest, 0);
    ++inside;
    putOutLateOnes();
    while (inside > limits.connections && putOut(std::ranges::find_if(guests, isIdle))) {
    }
    return guest;
  }

  void forget(const Guest& guest) {
    if (guest.state != Guest::leaving) --inside, held -= guest.held;
    if (guest.isWhole) {
      const std::lock_guard lock(mutex);
      if (!--unanswered) changed.notify_all();
    }
    guests.erase(guest.place);
  }

  // --- limits
  void giveTime(Guest& guest, std::size_t bytes) const {
    guest.end = Clock::now() + std::chrono::seconds(limits.seconds) +
                std::chrono::milliseconds(bytes * 1000 / limits.slowest);
  }

  static bool isIdle(const Guest& guest) {
    return guest.state == Guest::reading || guest.state == Guest::writing;
  }

  // The library notices that nothing more comes or goes, and closes.
  bool putOut(std::list<Guest>::iterator guest) {
    if (guest == guests.end()) return false;
    guest->state = Guest::leaving;
    --inside, held -= guest->held;
    const linger atOnce{.l_onoff = 1, .l_linger = 0};  // nothing stays behind for him, not even in the system
    setsockopt(guest->socket, SOL_SOCKET, SO_LINGER, &atOnce, sizeof atOnce);
    shutdown(guest->socket, SHUT_RDWR);
    return true;
  }

  // Who says nothing at all is closed by the library; here it is about those who say or read too little. They
  // harm nobody until somebody comes who needs the place.
  void putOutLateOnes() {
    const auto now = Clock::now();
    if (now < nextLook) return;
    nextLook = now + std::chrono::seconds(1);
    for (auto guest = guests.begin(); guest != guests.end(); ++guest)
      if (isIdle(*guest) && guest->end < now) putOut(guest);
  }

  void hold(Guest& guest, std::size_t bytes) {
    held += bytes - guest.held;
    guest.held = bytes;
    const auto now = Clock::now();
    const auto secondsForAByte = [now](const Guest& one) {
      return std::chrono::duration<double>(now - one.begun).count() / double(one.held);
    };
    while (held >
           limits.held) {  // whoever takes longest for what he sends goes, not whoever has much to send
      auto slowest = guests.end();
      for (auto one = guests.begin(); one != guests.end(); ++one)
        if (isIdle(*one) && one->held &&
            (slowest == guests.end() || secondsForAByte(*one) > secondsForAByte(*slowest)))
          slowest = one;
      if (!putOut(slowest)) return;
    }
  }

  // --- requests
  static MHD_Result receive(void* self, MHD_Connection* connection, const char* path, const char* method,
                            const char*, const char* bytes, std::size_t* count, void** hasBegun) {
    Inner& inner = *static_cast<Inner*>(self);
    Guest& guest = *static_cast<Guest*>(
        MHD_get_connection_info(connection, MHD_CONNECTION_INFO_SOCKET_CONTEXT)->socket_context);
    if (guest.state == Guest::answering) return inner.send(guest);
    if (guest.state != Guest::reading) return MHD_NO;
    if (!*hasBegun) {
      *hasBegun = &guest;
      guest.visit.method = method, guest.visit.path = path;
      return inner.begin(guest);
    }
    if (!*count) return inner.ask(guest);
    std::string& body = guest.visit.body;
    if (body.size() + *count > inner.limits.body) return MHD_NO;
    if (body.capacity() > LONG) body.reserve(guest.length);
    body.append(bytes, *count);
    *count = 0;
    inner.hold(guest, body.size());
    return MHD_YES;
  }

  MHD_Result begin(Guest& guest) {
    const auto* header = MHD_get_connection_info(guest.connection, MHD_CONNECTION_INFO_REQUEST_HEADER_SIZE);
    if (header->header_size > limits.header) return refuse(guest, 431);
    auto& headers = guest.visit.headers;
    MHD_get_connection_values(guest.connection, MHD_HEADER_KIND, &keepHeader, &headers);
    std::size_t length = 0;
    if (const auto text = headers.find("content-length"); text != headers.end())
      std::from_chars(text->second.data(), text->second.data() + text->second.size(), length);
    else if (headers.contains("transfer-encoding"))
      return refuse(guest, 411);
    if (length > limits.body) return refuse(guest, 413);
    guest.length = length;
    guest.begun = Clock::now();
    giveTime(guest, length);
    return MHD_YES;
  }

  MHD_Result refuse(Guest& guest, int status) {
    guest.answer.status = status;
    return send(guest);
  }

  MHD_Result ask(Guest& guest) {
    {
      const std::lock_guard lock(mutex);
      if (isEnding) return MHD_NO;
      guest.state = Guest::answering;
      guest.isWhole = true;
      ++unanswered;
      MHD_suspend_connection(guest.connection);
      jobs.push_back(&guest);
    }
    changed.notify_one();
    return MHD_YES;
  }

  MHD_Result send(Guest& guest) {
    Answer& answer = guest.answer;
    MHD_Response* response = nullptr;
    std::size_t length = 0;
    if (!answer.file.empty()) {
      const int file = open(answer.file.c_str(), O_RDONLY | O_CLOEXEC);
      struct stat about{};
      if (file >= 0 && fstat(file, &about) == 0)
        length = std::size_t(about.st_size), response = MHD_create_response_from_fd64(length, file);
      else
        answer.status = 503;
    }
    if (!response) {
      length = answer.text.size();
      response = MHD_create_response_from_buffer(length, answer.text.data(), MHD_RESPMEM_PERSISTENT);
    }
    if (!response) return MHD_NO;
    MHD_add_response_header(response, MHD_HTTP_HEADER_CONNECTION, "close");
    guest.state = Guest::writing;
    giveTime(guest, length);
    hold(guest, answer.text.size());
    const MHD_Result result = MHD_queue_response(guest.connection, unsigned(answer.status), response);
    MHD_destroy_response(response);
    return result;
  }

  Limits limits;
  const std::function<Answer(Visit&)> answer;
  const Socket door;
  const int port;
  MHD_Daemon* daemon = nullptr;

  std::list<Guest> guests;  // the oldest first
  std::size_t inside = 0;   // those who are not on their way out
  std::size_t held = 0;     // bytes of all of them
  Clock::time_point nextLook;

  std::mutex mutex;  // over these
  std::condition_variable changed;
  std::deque<Guest*> jobs;     // they stay where they are until they are answered
  std::size_t unanswered = 0;  // guests with a whole request who are still there
  bool isEnding = false, isBusyWithLong = false;

  std::vector<std::thread> threads;
};

Door::Door(const std::string& host, int port, int workers, const Limits& limits,
           std::function<Answer(Visit&)> answer)
    : inner(std::make_unique<Inner>(host, port, workers, limits, std::move(answer))) {}
Door::~Door() = default;
int Door::port() const { return inner->port; }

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
