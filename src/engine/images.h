// Texture atlases, and the loading of pictures into them. Only the engine's own sources include this.
//
// Small pictures share textures (pages), so that a screen full of different pictures needs few draw
// calls. After the game has first asked for a picture, a worker thread decodes the picture. When the picture is
// first drawn, it is put into a texture.
#pragma once
#include <array>
#include <cstdint>
#include <future>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/app.h"
#include "engine/decoded_image.h"
#include "engine/picture_files.h"
#include "engine/screen.h"
#include "engine/thread_pool.h"

namespace engine {

struct Image {
  std::string name;
  PictureFile file;

  // The job that decodes the picture, until its result is used or dropped.
  std::shared_ptr<struct Decoding> decoding;
  std::function<Pixels()> make;  // draws letters and blurred screens, which have no file
  unsigned texture = 0;          // 0: not on the graphics card
  // Mipmaps: copies of half and quarter size. Without them, a picture that is shown much smaller than it is
  // would flicker.
  std::array<Rect, 3> uv;    // where the full size and the copies are in the texture, 0 to 1
  int copies = 1, most = 1;  // number of sizes now (1: only the full size); greatest useful number
  int smallShows = 0;        // number of drawings that needed a smaller copy than there is
  Vec stored;                // size of the largest copy in pixels
  int page = -1;             // -1: in no page
  std::size_t bytes = 0;     // an estimate until the picture is in a texture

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

  // Returns the copy to draw if the picture covers `shown` pixels of the screen (0 is the full size, 1 half,
  // 2 a quarter). A smaller copy would look blurred.
  int copyFor(Vec shown) const;
};

class Atlas {  // one page, filled by skyline bin packing
 public:
  Atlas(int width, int height) : width(width), height(height), skyline{{0, 0, width}} {}
  struct Place {
    int x, y;
  };
  // Places the picture and its copies of half and quarter size: all of them or none.
  bool place(int w, int h, int copies, std::vector<Place>& places);
  const int width, height;
  unsigned texture = 0;

 private:
  bool place(int w, int h, Place&);
  struct Step {
    int x, y, width;
  };
  std::vector<Step> skyline;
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
  PictureFiles files{app};
  std::unordered_map<std::string, std::shared_ptr<Image>> images;
  std::vector<std::unique_ptr<Atlas>> pages;
  std::size_t ownBytes = 0;                   // of textures outside the pages
  std::size_t trimmed = 0;                    // bytes of all textures after the last trim
  std::vector<std::weak_ptr<Image>> waiting;  // pictures to be decoded
  std::size_t decoding[2]{};                  // bytes decoded in advance; [0]: pictures, [1]: sheets
  int captures = 0;
  std::uint64_t generation = 0;                 // grows when pictures move to other textures
  bool roomIsWanted = false;                    // tidy() was called
  std::vector<std::shared_ptr<void>> unwanted;  // decoded data to be freed by a worker
  ThreadPool workers{3};

  void find(Image&);         // finds its file and its size
  void release(Image&);      // frees its own texture, but not its place in a page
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
  // Puts the picture into a texture now. `shown` as for copyFor().
  void load(Image&, Vec shown = {1e9f, 1e9f});
  void store(Image&, Pixels, Vec shown);
  // Call it whenever the picture is drawn small. After many calls, the picture gets a smaller copy. `isKept`:
  // the drawing is recorded, so the picture gets the copy at once.
  void shrink(Image&, Vec shown, bool isKept);
  std::vector<Atlas::Place> put(Image&);  // finds a place in a page for each copy
  void step();  // after each frame: decodes waiting pictures, drops old decoded data
  void trim();  // frees unused pictures if tidy() was called, or if the textures take much memory
  void pack();  // packs the remaining pictures into fewer pages
  std::size_t bytes() const;
  float density() const;  // pixels of the screen per unit
};

}
