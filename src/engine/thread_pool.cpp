/*
 * Runs queued jobs on threads that add() starts one by one, up to `count`. `mutex` guards `jobs`
 * and `over` but not `threads`, so add() and stop() belong on the same thread.
 */
#include "engine/thread_pool.h"

namespace engine {

ThreadPool::~ThreadPool() { stop(); }

void ThreadPool::stop() {
  {
    std::lock_guard lock(mutex);
    over = true;
    jobs.clear();
  }
  wake.notify_all();
  for (auto& thread : threads) thread.join();
  threads.clear();
}

void ThreadPool::add(std::function<void()> job) {
  {
    std::lock_guard lock(mutex);
    jobs.push_back(std::move(job));
  }
  if (int(threads.size()) < count) threads.emplace_back([this] { run(); });
  wake.notify_one();
}

void ThreadPool::run() {
  std::unique_lock lock(mutex);
  while (true) {
    wake.wait(lock, [&] { return over || !jobs.empty(); });
    if (over) return;
    auto job = std::move(jobs.front());
    jobs.pop_front();
    // Unlocked during the job, so that other threads can take jobs and add() doesn't wait.
    lock.unlock();
    job();
    lock.lock();
  }
}

}
