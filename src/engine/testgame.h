#pragma once
// testgame.h: a game without window, network or waiting
struct ManualClock : Clock {
  Ms time = 0;  std::int64_t start = 1'700'000'000;
  Ms now() override { return time; }
  std::int64_t epoch() override { return start + std::int64_t(time / 1000); }
  int zone(std::int64_t) override { return 0; }
};
class TestGame {                                         // temporary folders, null devices
 public:
  explicit TestGame(std::uint64_t seed = 1);
  ManualClock clock;
  std::map<std::string, HttpAnswer> answers;             // by address
  App app;
  void run(Ms time);                                     // frames of 1000/60 ms
  void tap(Vec at);
  void drag(Vec from, Vec to, Ms time = 200);
};
