/*
 * Runs a complete App on simulated devices, with its files in a temporary folder. Devices
 * implements the ports and owns their state; the public references of TestGame lead into it, so a
 * test sets answers and reads requests or sounds directly. Input goes through app.feed(), and
 * run() then moves the clock and calls app.frame(), so the game reacts before touch(), key() or
 * type() returns.
 */
#include "engine/testgame.h"

#include <unistd.h>

#include "engine/devices.h"
#include "engine/files.h"

namespace engine {

struct TestGame::Devices : Log, HttpTransport, Sockets, System {
  Devices() : speaker(Folders{.resources = std::filesystem::current_path()}) {
    std::string folder = (std::filesystem::temp_directory_path() / "game-test-XXXXXX").string();
    // mkdtemp() replaces the six X in the string itself, so the final name is known only after
    // this call.
    if (!mkdtemp(folder.data())) throw std::runtime_error("no temporary folder");
    home = folder;
  }
  ~Devices() override {
    std::error_code error;
    std::filesystem::remove_all(home, error);
  }

  Ports ports(std::uint64_t seed) {
    Folders folders{".", home / "documents", home / "caches", home / "temporary"};
    for (const auto& folder : {folders.documents, folders.caches, folders.temporary})
      std::filesystem::create_directories(folder);
    Device device;
    device.id = "00000000000000000000000000000000";
    device.version = "test";
    return {clock, *this, *this, *this, *this, screen, speaker, appStore, phone, folders, device, seed};
  }

  void write(Level level, std::string_view line, std::source_location) override {
    // Info lines are dropped, so `log` stays empty while the game reports no problem.
    if (level != Level::info) lines.emplace_back(line);
  }

  int start(const HttpRequest& request) override {
    requests.push_back(request);
    const auto found = answers.find(request.url);
    // The answer is chosen now: a later change of `answers` doesn't affect a request that is
    // already waiting.
    waiting.emplace_back(
        ++lastId, found == answers.end() ? HttpAnswer{0, "", "no answer in this test"} : found->second);
    // The file is complete before next() reports the answer, so the game can open it at once.
    if (waiting.back().second.status == 200 && !request.saveTo.empty())
      writeFile(request.saveTo, waiting.back().second.body);
    return lastId;
  }
  void cancel(int id) override {
    std::erase_if(waiting, [&](const auto& w) { return w.first == id; });
  }
  bool next(int& id, double& part, HttpAnswer& answer) override {
    if (waiting.empty()) return false;
    // Hands out one answer per call, the oldest first, until none is left.
    std::tie(id, answer) = waiting.front();
    waiting.erase(waiting.begin());
    part = 1;
    return true;
  }

  std::unique_ptr<Socket> connect(std::string host, int port) override {
    if (onConnect) return onConnect(host, port);
    struct Closed : Socket {
      State state() override { return closed; }
      std::string read() override { return {}; }
      bool write(std::string_view) override { return false; }
    };
    return std::make_unique<Closed>();
  }

  void openUrl(std::string) override {}
  void alert(std::string, std::string) override {}
  void keyboard(bool) override {}

  ManualClock clock;
  NullScreen screen{{1366, 768}};
  SilentSpeaker speaker;
  SimulatedAppStore appStore;
  Phone phone;
  std::filesystem::path home;
  std::vector<std::string> lines;
  std::map<std::string, HttpAnswer> answers;
  std::vector<HttpRequest> requests;
  std::vector<std::pair<int, HttpAnswer>> waiting;
  int lastId = 0;
  std::function<std::unique_ptr<Socket>(std::string, int)> onConnect;
};

// The order of the members matters: `devices` is declared first because the references and `app`
// are made from it. `app` is declared last, so it is destroyed first, while its devices still
// exist.
TestGame::TestGame(std::uint64_t seed)
    : devices(std::make_unique<Devices>()),
      clock(devices->clock),
      answers(devices->answers),
      requests(devices->requests),
      log(devices->lines),
      sounds(devices->speaker.played),
      appStore(devices->appStore),
      onConnect(devices->onConnect),
      app(devices->ports(seed)) {
  // App calls this inside its catch block. `throw` passes the exception on to the test.
  app.onFault([](const std::string&, const std::string&) { throw; });
}
// Defined here because unique_ptr can delete Devices only where that type is complete.
TestGame::~TestGame() = default;

void TestGame::run(Ms time) {
  // The 0.001 absorbs rounding. run(300) takes 18 frames; without it, a sum slightly below 300
  // would cost a 19th. run(0) still makes one frame.
  const Ms end = clock.time + time - 0.001;
  do {
    clock.time += 1000.0 / 60;
    app.archives.settle();
    app.frame();
  } while (clock.time < end);
}

void TestGame::touch(Touch::Phase phase, Vec at, int id) {
  app.feed({InputEvent::touch, id, phase, at, {}});
  run(0);
}
void TestGame::tap(Vec at) {
  touch(Touch::began, at);
  touch(Touch::ended, at);
}
void TestGame::drag(Vec from, Vec to, Ms time) {
  touch(Touch::began, from);
  // 200 ms give 12 moves, each with its own frame. With a single move, a ScrollView would only
  // begin its drag and not scroll.
  const int steps = std::max(2, int(time * 60 / 1000));
  for (int i = 1; i <= steps; ++i) touch(Touch::moved, from + (to - from) * (float(i) / float(steps)));
  touch(Touch::ended, to);
}
void TestGame::key(std::string name) {
  app.feed({InputEvent::key, 0, Touch::began, {}, name});
  app.feed({InputEvent::key, 0, Touch::ended, {}, name});
  run(0);
}
void TestGame::type(std::string text) {
  app.feed({InputEvent::text, 0, Touch::began, {}, std::move(text)});
  run(0);
}

}
