#include "engine/profiler.h"

#include <dlfcn.h>
#include <execinfo.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cerrno>
#include <csignal>
#include <cstdio>
#include <ctime>
#include <map>
#include <vector>

#include "engine/app.h"
#include "engine/trace.h"

namespace engine {

namespace {

// DEPTH: callers in a sample. ROOM: enough samples for 30 s, the longest time between two reports.
constexpr int DEPTH = 16, ROOM = 1 << 15;
struct Sample {
  std::array<void*, DEPTH> callers;
  int count;
};
// Global, so that the signal handler can reach them.
std::array<Sample, ROOM> samples;
std::atomic<int> taken = 0;

void sample(int) {
  const int error = errno;
  if (const int i = taken; i < ROOM) {
    samples[std::size_t(i)].count = backtrace(samples[std::size_t(i)].callers.data(), DEPTH);
    taken = i + 1;
  }
  errno = error;
}

struct Found {
  std::string name, kind, file;
};

std::string withoutArguments(std::string_view name) {  // removes template arguments, which fill whole lines
  std::string shorter;
  int depth = 0;
  for (const char c : name) {
    if (c == '>') --depth;
    if (depth == 0) shorter += c;
    if (c == '<') ++depth;
  }
  return shorter;
}

// Finds the innermost function whose name is known. If a function is local to a file, its name is unknown,
// and its time counts for its caller.
Found find(const Sample& sample) {
  for (int i = 2; i < sample.count; ++i) {  // the first two are the signal handler
    void* code = sample.callers[std::size_t(i)];
    const std::string name = withoutArguments(nameIn(functionAt(code)));
    if (name.empty()) continue;
    Dl_info there{}, here{};
    dladdr(code, &there);
    dladdr(reinterpret_cast<void*>(&engine::nameIn), &here);
    const std::string file = there.dli_fname;
    return {name, there.dli_fbase == here.dli_fbase ? "own" : "lib", file.substr(file.rfind('/') + 1)};
  }
  return {"?", "lib", ""};
}

}

Profiler::Profiler(App& app, double seconds, std::string filter) : Owner(app), filter(std::move(filter)) {
  void* first[1];
  backtrace(first, 1);  // loads libraries now, which isn't allowed in a signal handler
  taken = 0;
  struct sigaction action{};
  action.sa_handler = sample;
  action.sa_flags = SA_RESTART;
  sigaction(SIGPROF, &action, nullptr);

  sigevent event{};
  event.sigev_notify = SIGEV_THREAD_ID;
  event.sigev_signo = SIGPROF;
  event._sigev_un._tid = int(syscall(SYS_gettid));
  if (timer_create(CLOCK_THREAD_CPUTIME_ID, &event, &timer) != 0) {
    app.log("There is no profiler on this machine", Level::warning);
    return;
  }
  const itimerspec each{{0, 1'000'000}, {0, 1'000'000}};
  timer_settime(timer, 0, &each, nullptr);
  every(seconds * 1000, [this](int) { this->app().log(report()); });
}

Profiler::~Profiler() {
  if (timer) timer_delete(timer);
  std::signal(SIGPROF, SIG_IGN);
}

std::string Profiler::report() {
  const int count = taken;
  std::map<std::string, std::pair<int, Found>> functions;
  for (int i = 0; i < count; ++i) {
    Found found = find(samples[std::size_t(i)]);
    if (!filter.empty() && filter != found.kind && filter != found.name) continue;
    auto& [times, which] = functions[found.name];
    ++times;
    which = std::move(found);
  }
  taken = 0;

  std::vector<std::pair<int, Found>> order;
  for (auto& [name, function] : functions) order.push_back(std::move(function));
  std::sort(order.begin(), order.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
  std::string text = "--> PROFILER:\n";
  for (const auto& [times, function] : order) {
    char line[40];
    std::snprintf(line, sizeof line, " [%s]:    %-10d ", function.kind.c_str(), times);
    const std::string& file = function.file;
    text += line + function.name + "  " + (file.size() > 31 ? "..." + file.substr(file.size() - 31) : file) +
            '\n';
  }
  return text;
}

}
