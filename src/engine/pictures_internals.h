// The pictures that the game has asked for, and how much memory they may take. Only the engine's own sources
// include this. A worker thread decodes a picture after the game has first asked for it. When the picture is
// first drawn, it is put into a texture.
#pragma once
#include "engine/app.h"
#include "engine/atlas.h"
#include "engine/picture_files.h"
#include "engine/picture_loader.h"

namespace engine {

struct Image {
  std::string name;
  PictureFile file;
  std::function<Pixels()> make;  // draws letters and blurred screens, which have no file
  std::shared_ptr<PictureLoader::Job> job;
  Texture texture;
  int smallShows = 0;  // number of drawings that needed a smaller copy than there is

  // A sprite sheet has no texture of its own. Each of its frames is a separate Image that gets a place in a
  // page when it is first drawn, because a battle shows only a few frames of most sheets.
  std::vector<std::unique_ptr<Image>> frames;
  Ms wantedUntil = 0;  // until then, the sheet's pixels are kept for more frames

  Image* sheet = nullptr;  // for frames: their sheet
  Rect cut;                // the frame's part of the file, in whole pixels
  // The part of the cut that belongs to the frame, 0 to 1. A frame may begin or end within a pixel.
  Rect inner{0, 0, 1, 1};
};

struct Pictures::Inner {
  // The budget. Unused pictures are freed when all textures together take ENOUGH bytes at the end of a scene.
  // Within a scene, they are freed when the textures take more than ENOUGH + GROWTH, and have grown by more
  // than GROWTH since the last time.
  static constexpr std::size_t ENOUGH = 48 << 20, GROWTH = 16 << 20;

  explicit Inner(App& app) : app(app) {}
  App& app;
  float pixelsPerUnit = app.ports().screen.pixels().y / SCREEN_HEIGHT;  // changes with the window's size
  float lastPixelsPerUnit = pixelsPerUnit;                              // in the last frame
  PictureFiles files{app};
  PictureLoader loader{pixelsPerUnit};
  Atlas atlas{app.ports().screen};
  std::unordered_map<std::string, std::shared_ptr<Image>> images;
  std::vector<std::weak_ptr<Image>> waiting;  // pictures to be decoded
  std::uint64_t generation = 0;               // grows when cached groups must be recorded again
  bool freesUnused = false;                   // before the next drawing
  std::size_t usedBytes = 0;                  // of all textures, when unused ones were last freed
  int captures = 0;

  std::shared_ptr<Image> get(std::string_view name, bool isSheet = false);
  Image& frame(Image& sheet, const Sheet&, std::size_t index);
  void find(const std::shared_ptr<Image>&);    // finds the file, and lets a worker decode it
  void reload(const std::shared_ptr<Image>&);  // after its file or the wanted number of pixels has changed
  // Lets a worker decode the picture. False: too much is decoded in advance already, so ask again later.
  bool decode(Image&, bool isUrgent = false);
  bool isReady(Image& sheet);  // whether its frames can be drawn now; if not, a worker decodes it
  DecodedImage& read(Image&);
  // Puts the picture into a texture now. `shown` as for Texture::copyFor().
  void load(Image&, Vec shown = {1e9f, 1e9f});
  // Call it whenever the picture is drawn small. After many calls, the picture gets a smaller copy. If
  // `isCached`, it gets the copy at once, because the drawing is recorded.
  void shrink(Image&, Vec shown, bool isCached);
  void endScene() { freesUnused |= atlas.bytes() >= ENOUGH; }
  void followWindow();   // makes all as sharp as if the game had started with the window's present size
  void beforeDrawing();  // frees unused pictures if necessary
  void afterDrawing();   // decodes waiting pictures, and frees old pixels
};

}
