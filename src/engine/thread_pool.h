// A thread pool for work that would delay a frame: decoding pictures, packing archives. Jobs never touch the
// game; they leave their results where the main thread picks them up.
#pragma once
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace engine {

class ThreadPool {
 public:
  explicit ThreadPool(int count) : count(count) {}
  ~ThreadPool();
  void stop();  // finishes the running jobs and drops the others; no job runs afterwards
  void add(std::function<void()> job);

 private:
  void run();
  int count;
  std::mutex mutex;
  std::condition_variable wake;
  std::deque<std::function<void()>> jobs;
  std::vector<std::thread> threads;  // started with the first jobs
  bool over = false;
};

}
