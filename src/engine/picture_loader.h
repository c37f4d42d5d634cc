// Decodes pictures on worker threads, ahead of their drawing. Only the engine's own sources include this.
#pragma once
#include <atomic>

#include "engine/decoded_image.h"
#include "engine/picture_files.h"
#include "engine/thread_pool.h"

namespace engine {

class PictureLoader {
 public:
  explicit PictureLoader(float pixelsPerUnit) : pixelsPerUnit(pixelsPerUnit) {}
  struct Job {  // one picture, from the start of its decoding until its pixels are freed
    const PictureFile file;
    std::size_t ahead = 0;  // estimated bytes, until the picture is used
    DecodedImage image;
    std::atomic_flag begun, done;
  };
  // Lets a worker decode the picture. Returns nullptr if too much is decoded in advance already, unless the
  // picture is urgent.
  std::shared_ptr<Job> start(const PictureFile&, bool isUrgent);
  // Waits for the worker, or decodes the picture now if no worker has begun. Creates a job if there is none.
  // The width is 0 if the file is unreadable.
  DecodedImage& finish(std::shared_ptr<Job>&, const PictureFile&);
  // Cancels the job, and lets a worker free the pixels: those of a battle's sheets take as long as a frame.
  void free(std::shared_ptr<Job>&);
  // Of the largest window so far. Atomic, because workers read it.
  std::atomic<float> pixelsPerUnit;
  // How many times a picture is halved when it is loaded, by its width in the file and in units.
  int halvings(float pixels, float natural) const;

 private:
  void decode(Job&) const;
  std::size_t ahead[2]{};  // bytes decoded in advance; [0]: pictures, [1]: sheets
  ThreadPool workers{3};
};

}
