/*
 * Runs zip packing and unpacking on one worker thread and hands the outcome back to the main
 * thread. The extract() and pack() methods wrap their work in a lambda for Inner::start(), which
 * registers a job and queues the lambda. The worker notes the outcome in `results`, and step()
 * later collects it on the main thread and calls the job's callback. `mutex` guards `results` and
 * `open`, which both threads touch. settle() waits until `open` is 0 but calls no callbacks
 * itself, so step() is still needed after it.
 */
#include "engine/archives.h"

#include <zip.h>

#include <condition_variable>
#include <mutex>

#include "engine/app_internals.h"
#include "engine/files.h"
#include "engine/thread_pool.h"

namespace engine {

namespace {
constexpr std::uint64_t LARGEST_FILE = std::uint64_t(256) << 20;  // bytes of one unpacked file
using Path = std::filesystem::path;

struct Job : TaskState {
  void release() override { done = nullptr; }
  std::function<void(bool)> done;
  bool good = false;
};

struct Discard {
  void operator()(zip_t* zip) const { zip_discard(zip); }
};
using Zip = std::unique_ptr<zip_t, Discard>;

bool isInside(const std::string& entry) {  // false if it is empty or may lead out of the target folder
  // Any `..` is refused, even one that would stay inside, as in `a/../b`.
  for (const auto& step : Path(entry))
    if (step == "..") return false;
  return !entry.empty() && !Path(entry).is_absolute();
}

// Compares the size noted in the archive with the limits before reserving memory for it. The file
// is written only after all bytes were read and checked, so a damaged entry doesn't reach
// writeFile().
bool unpack(zip_t* zip, const std::string& entry, const Path& folder,
            std::optional<std::uint64_t> size = {}) {
  zip_stat_t about{};
  if (!isInside(entry) || zip_stat(zip, entry.c_str(), 0, &about) != 0 || about.size > LARGEST_FILE ||
      (size && about.size != *size))
    return false;
  std::string bytes(about.size, 0);
  zip_file_t* file = zip_fopen(zip, entry.c_str(), 0);
  if (!file) return false;
  // The library checks the checksum only in the read after the last byte.
  char beyond = 0;
  const bool isWhole = zip_fread(file, bytes.data(), about.size) == zip_int64_t(about.size) &&
                       zip_fread(file, &beyond, 1) == 0;
  return zip_fclose(file) == 0 && isWhole && writeFile(folder / entry, bytes);
}

// Unpacks into a temporary folder first, so that `folder` stays unchanged if an entry is missing or damaged.
bool unpackAll(const Path& archive, const std::vector<Archives::Entry>& entries, const Path& folder) {
  const Zip zip(zip_open(archive.c_str(), ZIP_RDONLY, nullptr));
  const Path fresh = Path(folder) += ".fresh";
  std::error_code error;
  // Files left by an interrupted run must not mix with the new ones.
  std::filesystem::remove_all(fresh, error);
  bool good = bool(zip);
  for (std::size_t i = 0; good && i < entries.size(); ++i)
    good = unpack(zip.get(), entries[i].name, fresh, entries[i].size);
  // Moving starts only when the first loop has unpacked every entry. A failure of
  // create_directories() shows in the rename() after it, which sets `error` anew.
  for (std::size_t i = 0; good && i < entries.size(); ++i) {
    const Path place = folder / entries[i].name;
    std::filesystem::create_directories(place.parent_path(), error);
    std::filesystem::rename(fresh / entries[i].name, place, error);
    good = !error;
  }
  std::filesystem::remove_all(fresh, error);
  return good;
}

bool packInto(const std::vector<Archives::Source>& sources, const Path& archive) {
  std::error_code error;
  if (archive.has_parent_path()) std::filesystem::create_directories(archive.parent_path(), error);
  Zip zip(zip_open(archive.c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr));
  if (!zip) return false;
  for (const auto& [file, name] : sources) {
    if (!std::filesystem::is_regular_file(file, error)) return false;
    // Libzip opens the source now but reads the contents in zip_close(), so the files have to stay
    // in place until then.
    zip_source_t* source = zip_source_file(zip.get(), file.c_str(), 0, -1);
    const zip_int64_t entry = source ? zip_file_add(zip.get(), name.c_str(), source, ZIP_FL_ENC_UTF_8) : -1;
    // A name that is already in the archive also gives -1, so duplicates fail the whole call. The
    // archive owns a source only once it is added; until then it has to be freed here.
    if (entry < 0) {
      zip_source_free(source);
      return false;
    }
    const auto ending = file.extension();  // pictures and sounds are compressed already
    if (ending == ".png" || ending == ".jpg" || ending == ".mp3" || ending == ".ogg")
      zip_set_file_compression(zip.get(), zip_uint64_t(entry), ZIP_CM_STORE, 0);
  }
  // This writes the archive. If it fails, `zip` is still allocated, and its deleter discards it on
  // return.
  if (zip_close(zip.get()) != 0) return false;
  (void)zip.release();  // zip_close() has freed it
  return true;
}
}

struct Archives::Inner {
  explicit Inner(App& app) : app(app) {}
  App& app;
  std::mutex mutex;
  std::condition_variable finished;
  std::vector<std::shared_ptr<Job>> running;  // used by the main thread only
  // Guarded by `mutex`. The plain pointers stay valid because `running` owns each job until step()
  // has taken it from here.
  std::vector<Job*> results;
  int open = 0;           // jobs that the worker hasn't finished
  ThreadPool workers{1};  // must be the last member: its thread has to end before `mutex` is destroyed

  Task start(Owner& owner, std::function<void(bool)> done, std::function<bool()> work) {
    auto job = std::make_shared<Job>();
    job->done = std::move(done);
    job->attach(owner);
    running.push_back(job);
    {
      // Counted before the job is queued, so that settle() can't see 0 while it waits for its
      // turn.
      std::lock_guard lock(mutex);
      ++open;
    }
    // The work runs without the lock, so step() never has to wait for a whole archive.
    workers.add([this, job = job.get(), work = std::move(work)] {
      const bool good = work();
      std::lock_guard lock(mutex);
      job->good = good;
      results.push_back(job);
      --open;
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
  // Copies all arguments, because the worker uses them after this call has returned.
  return inner->start(owner, std::move(done), [=] {
    const Zip archive(zip_open(zip.c_str(), ZIP_RDONLY, nullptr));
    return archive && unpack(archive.get(), entry, folder);
  });
}
Task Archives::pack(Owner& owner, Path file, Path zip, std::function<void(bool)> done) {
  return pack(owner, {{file, file.filename().string()}}, std::move(zip), std::move(done));
}
Task Archives::extract(Owner& owner, Path zip, std::vector<Entry> entries, Path folder,
                       std::function<void(bool)> done) {
  return inner->start(owner, std::move(done),
                      [=, entries = std::move(entries)] { return unpackAll(zip, entries, folder); });
}
Task Archives::pack(Owner& owner, std::vector<Source> sources, Path zip, std::function<void(bool)> done) {
  return inner->start(owner, std::move(done),
                      [=, sources = std::move(sources)] { return packInto(sources, zip); });
}

void Archives::settle() {
  std::unique_lock lock(inner->mutex);
  inner->finished.wait(lock, [&] { return inner->open == 0; });
}

void Archives::step() {
  // Needs no lock: a job in `results` is also in `running`, so there is nothing to collect if this
  // is empty.
  if (inner->running.empty()) return;
  std::vector<Job*> results;
  {
    std::lock_guard lock(inner->mutex);
    // Swapping keeps the lock short and lets callbacks run without it, so a callback can start
    // another job, which locks `mutex` itself.
    results.swap(inner->results);
  }
  for (Job* done : results) {
    const auto found =
        std::find_if(inner->running.begin(), inner->running.end(), [&](auto& j) { return j.get() == done; });
    // This copy keeps the job alive after erase() has dropped the entry in `running`.
    const auto job = *found;
    inner->running.erase(found);
    // An inactive job gets no callback, though its work has been done on the disk.
    if (!job->active()) continue;
    TaskState::Running running(*job);
    job->end();
    inner->app.internals().guard([&] { job->done(job->good); });
  }
}

}
