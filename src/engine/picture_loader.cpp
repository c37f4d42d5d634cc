#include "engine/picture_loader.h"

namespace engine {

int PictureLoader::halvings(float pixels, float natural) const {
  int count = 0;
  for (; pixels / natural >= 1.9f * pixelsPerUnit && pixels > 8; pixels /= 2) ++count;
  return count;
}

void PictureLoader::decode(Job& job) const {
  job.image = DecodedImage(job.file.path.string(), job.file.isSheet);
  if (!job.file.isSheet) {
    Pixels pixels = std::move(job.image).whole();
    for (int i = halvings(float(pixels.width), job.file.naturalSize.x); i > 0; --i) pixels = halved(pixels);
    job.image = DecodedImage(std::move(pixels));
  }
  job.done.test_and_set();
  job.done.notify_all();
}

std::shared_ptr<PictureLoader::Job> PictureLoader::start(const PictureFile& file, bool isUrgent) {
  // Sheets get less memory, because a late sheet only appears some frames later, but any other late picture
  // delays its frame.
  const std::size_t most = std::size_t(file.isSheet ? 12 : 48) << 20;
  const Vec size = file.isSheet ? file.pixels : file.naturalSize * pixelsPerUnit;
  const std::size_t bytes = std::size_t(size.x * size.y * (file.isSheet ? 0.5f : 4));
  std::size_t& all = ahead[file.isSheet];
  if (!isUrgent && all > 0 && all + bytes > most) return nullptr;
  all += bytes;
  const auto job = std::make_shared<Job>(file, bytes);
  workers.add([this, job] {
    if (!job->begun.test_and_set()) decode(*job);
  });
  return job;
}

DecodedImage& PictureLoader::finish(std::shared_ptr<Job>& job, const PictureFile& file) {
  if (!job) job = std::make_shared<Job>(file);
  ahead[file.isSheet] -= std::exchange(job->ahead, 0);
  if (!job->begun.test_and_set()) decode(*job);
  job->done.wait(false);
  return job->image;
}

void PictureLoader::free(std::shared_ptr<Job>& job) {
  if (!job) return;
  ahead[job->file.isSheet] -= job->ahead;
  job->begun.test_and_set();  // a worker that hasn't begun skips the job
  workers.add([old = std::exchange(job, nullptr)]() mutable { old.reset(); });
}

}
