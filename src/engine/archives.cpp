#include <zip.h>

#include <condition_variable>
#include <mutex>

#include "engine/files.h"
#include "engine/loop.h"
#include "engine/workers.h"

namespace engine {

namespace {
constexpr std::uint64_t LARGEST = std::uint64_t(256) << 20;  // bytes of one unpacked file
using Path = std::filesystem::path;

struct Job : Work {
  void release() override { done = nullptr; }
  std::function<void(bool)> done;
  bool good = false;
};

bool unpack(const Path& archive, const std::string& entry, const Path& folder) {
  for (const auto& step : Path(entry))
    if (step == "..") return false;
  if (Path(entry).is_absolute()) return false;
  zip_t* zip = zip_open(archive.c_str(), ZIP_RDONLY, nullptr);
  if (!zip) return false;
  bool good = false;
  zip_stat_t about{};
  if (zip_stat(zip, entry.c_str(), 0, &about) == 0 && about.size <= LARGEST) {
    std::string bytes(about.size, 0);
    if (zip_file_t* file = zip_fopen(zip, entry.c_str(), 0)) {
      good = zip_fread(file, bytes.data(), about.size) == zip_int64_t(about.size);
      good = zip_fclose(file) == 0 && good;  // also checks the sum
    }
    good = good && writeFile(folder / entry, bytes);
  }
  zip_discard(zip);
  return good;
}

bool packInto(const Path& file, const Path& archive) {
  std::error_code error;
  if (!std::filesystem::is_regular_file(file, error)) return false;
  if (archive.has_parent_path()) std::filesystem::create_directories(archive.parent_path(), error);
  zip_t* zip = zip_open(archive.c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
  if (!zip) return false;
  zip_source_t* source = zip_source_file(zip, file.c_str(), 0, -1);
  if (!source || zip_file_add(zip, file.filename().c_str(), source, ZIP_FL_ENC_UTF_8) < 0) {
    zip_source_free(source);
    zip_discard(zip);
    return false;
  }
  if (zip_close(zip) == 0) return true;
  zip_discard(zip);
  return false;
}
}

struct Archives::Inner {
  explicit Inner(App& app) : app(app) {}
  App& app;
  std::mutex mutex;
  std::condition_variable finished;
  std::vector<std::shared_ptr<Job>> running;  // main thread only
  std::vector<Job*> results;
  int open = 0;        // jobs without a result yet
  Workers workers{1};  // last: its thread uses all the others

  Task start(Owner& owner, std::function<void(bool)> done, std::function<bool()> work) {
    auto job = std::make_shared<Job>();
    job->done = std::move(done);
    job->attach(owner);
    running.push_back(job);
    {
      std::lock_guard lock(mutex);
      open++;
    }
    workers.add([this, job = job.get(), work = std::move(work)] {
      const bool good = work();
      std::lock_guard lock(mutex);
      job->good = good;
      results.push_back(job);
      open--;
      finished.notify_all();
    });
    return Task(job);
  }
};

Archives::Archives(App& app) : inner(std::make_unique<Inner>(app)) {}
Archives::~Archives() {
  for (auto& job : inner->running) job->end();
}

Task Archives::extract(Owner& owner, Path zip, std::string entry, Path folder,
                       std::function<void(bool)> done) {
  return inner->start(owner, std::move(done), [=] { return unpack(zip, entry, folder); });
}
Task Archives::pack(Owner& owner, Path file, Path zip, std::function<void(bool)> done) {
  return inner->start(owner, std::move(done), [=] { return packInto(file, zip); });
}

void Archives::settle() {
  std::unique_lock lock(inner->mutex);
  inner->finished.wait(lock, [&] { return inner->open == 0; });
}

void Archives::step() {
  if (inner->running.empty()) return;
  std::vector<Job*> results;
  {
    std::lock_guard lock(inner->mutex);
    results.swap(inner->results);
  }
  for (Job* done : results) {
    const auto found =
        std::find_if(inner->running.begin(), inner->running.end(), [&](auto& j) { return j.get() == done; });
    const auto job = *found;
    inner->running.erase(found);
    if (!job->active()) continue;
    Work::Running running(*job);
    job->end();
    inner->app.internals().guard([&] { job->done(job->good); });
  }
}

}
