// Pictures on their way from a file to a place in a texture. Only the engine's own sources include this.
//
// Everything small enough lies in shared textures (pages), so that a screen full of different pictures is one
// draw call. A picture is decoded in the background from the moment when someone names it, and sent to the
// graphics card when it is first drawn.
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
#include "engine/renderer.h"
#include "engine/thread_pool.h"

namespace engine {

struct Image {
  std::string name;
  std::filesystem::path file;
  Vec size;  // natural, in units
  bool missing = false;
  bool awaited = false;  // missing, but on its way here

  std::shared_ptr<struct Decoding> decoding;  // while on the way to the texture
  std::function<Pixels()> make;               // of a letter: drawn, not read from a file
  unsigned texture = 0;                       // 0: not there yet
  // A picture that is shown much smaller than it is would sparkle: it has copies of half and quarter size, as
  // far as somebody has needed them.
  std::array<Rect, 3> uv;    // of each within the texture, 0 to 1
  int copies = 1, most = 1;  // that are there; that make sense
  int smallShows = 0;        // how often one was missed
  Vec stored;                // size of the first in pixels
  int page = -1;             // -1: a texture of its own
  std::size_t bytes = 0;     // roughly, until it is there

  // A sheet has no texture. Each of its frames is a picture of its own and gets a place when it is first drawn:
  // a battle shows a tenth of most sheets.
  bool framed = false;
  DecodedImage original;  // of a sheet, as long as others of its frames may soon be wanted
  Ms wantedUntil = 0;
  std::vector<std::unique_ptr<Image>> frames;
  Image* sheet = nullptr;  // of a frame
  struct Cut {
    int left, top, width, height;
  } cut{};                 // what a frame takes of the sheet's file
  Rect inner{0, 0, 1, 1};  // of the cut: frames may begin and end within a point

  // The smallest copy that needn't be stretched when the picture takes so many pixels of the screen.
  int copyFor(Vec shown) const;
};

class Atlas {  // one shared texture, filled from the top along a skyline
 public:
  Atlas(int width, int height) : width(width), height(height), skyline{{0, 0, width}} {}
  struct Place {
    int x, y;
  };
  // The picture, then copies of half and quarter size: all of them or none.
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
  std::size_t expected = 0;  // bytes
  std::promise<DecodedImage> promise;
  std::future<DecodedImage> result = promise.get_future();
  std::atomic_flag begun;
  void run();  // by whoever comes first: a worker, or the main thread when it can't wait
};

struct Pictures::Inner {
  explicit Inner(App& app) : app(app) {}
  App& app;
  std::unordered_map<std::string, Vec> listed;  // natural sizes by name
  std::unordered_map<std::string, std::shared_ptr<Image>> images;
  std::unordered_map<std::string, std::filesystem::path> replaced;  // by name, with "_" for "/"
  std::unordered_map<std::string, std::shared_ptr<const Sheet>> sheets;
  std::vector<std::unique_ptr<Atlas>> pages;
  std::size_t ownBytes = 0;                   // of textures outside the pages
  std::size_t trimmed = 0;                    // bytes of all after the last trim
  std::vector<std::weak_ptr<Image>> waiting;  // to be decoded
  std::size_t decoding[2]{};                  // bytes that are decoded and not yet drawn; of sheets
  int captures = 0;
  std::uint64_t generation = 0;                 // counts the times when pictures moved to other textures
  bool roomIsWanted = false;                    // by somebody who said so
  std::vector<std::shared_ptr<void>> unwanted;  // what was unpacked
  ThreadPool workers{3};

  std::filesystem::path path(std::string_view name) const;
  void find(Image&);         // its file and its size
  void release(Image&);      // its texture
  void forget(Image&);       // what was decoded of it
  void drop(DecodedImage&);  // the same of a sheet
  void giveBack();           // the memory of all that, in the background
  std::shared_ptr<Image> get(std::string_view name, bool framed = false);
  Image& frame(Image& picture, const Sheet&, std::size_t index);
  void start(Image&);  // decodes it in the background
  // The same where it makes sense; false: much is decoded already, ask later.
  bool decode(Image&, bool now = false);
  bool ready(Image&);  // can it be drawn without holding up the frame?
  std::shared_ptr<Decoding> makeJob(const Image&) const;
  DecodedImage read(Image&);  // waits for it
  // Into a texture, now. `shown`: as for copyFor().
  void load(Image&, Vec shown = {1e9f, 1e9f});
  void store(Image&, Pixels, Vec shown);
  void shrink(Image&, Vec shown, bool isKept);  // a smaller copy is missed
  std::vector<Atlas::Place> put(Image&);        // gives it room in a page
  void step();                                  // every frame: decodes more where there is room again
  void trim();                                  // gives up what nobody shows, when that is wanted or much
  void pack();                                  // moves the others together, so that they need fewer pages
  std::size_t bytes() const;
  float density() const;  // pixels of the screen per unit
};

}
