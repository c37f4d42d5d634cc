// An App without window and network, for tests and benchmarks. Its clock stands still until the test moves it.
// A test can have several.
//   TestGame game;
//   auto& box = game.app.stage().add<Box>(Vec{100, 100}, rgb(0xff0000));
//   game.tap({50, 50});
//   game.run(300);
#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/app.h"
#include "engine/simulated_app_store.h"

namespace engine {

struct ManualClock : Clock {
  Ms time = 0;
  std::int64_t start = 1'700'000'000;
  Ms now() override { return time; }
  std::int64_t epoch() override { return start + std::int64_t(time / 1000); }
  int zone(std::int64_t) override { return 0; }
};

class TestGame {
  // A screen that shows nothing, a silent speaker, a table of HTTP answers, a simulated app store, and
  // temporary folders.
  struct Devices;
  std::unique_ptr<Devices> devices;

 public:
  explicit TestGame(std::uint64_t seed = 1);
  ~TestGame();
  ManualClock& clock;
  std::map<std::string, HttpAnswer>& answers;  // by URL; other requests fail with status 0
  std::vector<HttpRequest>& requests;
  std::vector<std::string>& log;  // warnings and errors
  std::vector<std::string>& sounds;
  SimulatedAppStore& appStore;
  std::function<std::unique_ptr<Socket>(std::string host, int port)>& onConnect;  // unset: connections fail
  App app;

  // These functions pass on exceptions that callbacks of the game throw, so that the test fails.
  void run(Ms time);  // in frames of 1000/60 ms, at least one
  void tap(Vec at);
  void touch(Touch::Phase, Vec at, int id = 0);  // then runs one frame
  void drag(Vec from, Vec to, Ms time = 200);
  void key(std::string name);
  void type(std::string text);
};

}
