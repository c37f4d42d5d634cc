// The loading of pictures. Only the engine's own sources include this.
//
// After the game has first asked for a picture, a worker thread decodes the picture. When the picture is first
// drawn, it is put into a texture.
#pragma once
#include <cstdint>
#include <future>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/app.h"
#include "engine/atlas.h"
#include "engine/decoded_image.h"
#include "engine/picture_files.h"
#include "engine/thread_pool.h"

namespace engine {

struct Image {
  std::string name;
  PictureFile file;

  // The job that decodes the picture, until its result is used or dropped.
  std::shared_ptr<struct Decoding> decoding;
  std::function<Pixels()> make;  // draws letters and blurred screens, which have no file
  Texture texture;
  int smallShows = 0;     // number of drawings that needed a smaller copy than there is
  std::size_t bytes = 0;  // estimated size of the decoded picture

  // A sprite sheet has no texture of its own. Each of its frames is a separate Image that gets a place in a
  // page when it is first drawn, because a battle shows only a few frames of most sheets.
  DecodedImage original;  // the decoded sheet; kept while more frames may soon be needed
  Ms wantedUntil = 0;
  std::vector<std::unique_ptr<Image>> frames;
  Image* sheet = nullptr;  // for frames: their sheet
  struct Cut {
    int left, top, width, height;
  } cut{};  // the frame's part of the file
  // The part of the cut that belongs to the frame, 0 to 1. The cut has whole pixels, but a frame may begin or
  // end within a pixel.
  Rect inner{0, 0, 1, 1};
};

struct Decoding {
  std::filesystem::path file;
  Vec size;
  float density = 1;
  bool framed = false;
  std::size_t expected = 0;  // estimated size of the decoded picture in bytes
  std::promise<DecodedImage> promise;
  std::future<DecodedImage> result = promise.get_future();
  std::atomic_flag begun;
  void run();  // on a worker, or on the main thread if the picture is needed before a worker begins
};

struct Pictures::Inner {
  explicit Inner(App& app) : app(app) {}
  App& app;
  const float density = app.ports().screen.pixels().y / SCREEN_HEIGHT;  // pixels of the screen per unit
  PictureFiles files{app};
  Atlas atlas{app.ports().screen};
  std::unordered_map<std::string, std::shared_ptr<Image>> images;
  std::size_t trimmed = 0;                    // bytes of all textures after the last trim
  std::vector<std::weak_ptr<Image>> waiting;  // pictures to be decoded
  std::size_t decoding[2]{};                  // bytes decoded in advance; [0]: pictures, [1]: sheets
  int captures = 0;
  std::uint64_t generation = 0;                 // grows when pictures move to other textures
  bool roomIsWanted = false;                    // tidy() was called
  std::vector<std::shared_ptr<void>> unwanted;  // decoded data to be freed by a worker
  ThreadPool workers{3};

  void find(Image&);         // finds its file and its size
  void forget(Image&);       // cancels its decoding, or drops the result
  void drop(DecodedImage&);  // moves the decoded data into `unwanted`
  void giveBack();           // frees `unwanted` on a worker
  std::shared_ptr<Image> get(std::string_view name, bool isSheet = false);
  Image& frame(Image& picture, const Sheet&, std::size_t index);
  void start(Image&);  // lets a worker decode the picture
  // Lets a worker decode the picture. False: too much is decoded in advance already, so ask again later.
  // `now`: decode it anyway.
  bool decode(Image&, bool now = false);
  bool ready(Image&);  // whether it can be drawn now; if not, a worker decodes it
  std::shared_ptr<Decoding> makeJob(const Image&) const;
  DecodedImage read(Image&);  // decodes it now, or waits if a worker has begun
  // Puts the picture into a texture now. `shown` as for Texture::copyFor().
  void load(Image&, Vec shown = {1e9f, 1e9f});
  // Call it whenever the picture is drawn small. After many calls, the picture gets a smaller copy. `isKept`:
  // the drawing is recorded, so the picture gets the copy at once.
  void shrink(Image&, Vec shown, bool isKept);
  void step();  // after each frame: decodes waiting pictures, drops old decoded data
  void trim();  // frees unused pictures if tidy() was called, or if the textures take much memory
};

}
