// The cost of the display tree: 3,000 sprites from 20 sheets in 60 groups, a tenth of them moving, compared
// with sending the same quads from a ready-made array.
#include <SDL_image.h>
#include <benchmark/benchmark.h>

#include <chrono>

#include "engine/files.h"
#include "engine/gl_screen.h"
#include "engine/testgame.h"

using namespace engine;

namespace {

struct Recorder : Screen {  // draws with `to`, and stores the latest frame while `recording` is true
  GlScreen& to;
  std::vector<Vertex> vertices;
  std::vector<Batch> batches;
  // Keeps a reference, so the GlScreen has to outlive the recorder.
  explicit Recorder(GlScreen& to) : to(to) {}
  Vec pixels() override { return to.pixels(); }
  Insets insets() override { return {}; }
  unsigned texture(int w, int h, const std::uint32_t* p) override { return to.texture(w, h, p); }
  void update(unsigned t, int x, int y, int w, int h, const std::uint32_t* p) override {
    to.update(t, x, y, w, h, p);
  }
  bool copy(unsigned from, int x, int y, int w, int h, unsigned t, int toX, int toY) override {
    return to.copy(from, x, y, w, h, t, toX, toY);
  }
  unsigned buffer(const std::vector<Vertex>& v) override { return to.buffer(v); }
  void releaseTexture(unsigned t) override { to.releaseTexture(t); }
  void releaseBuffer(unsigned b) override { to.releaseBuffer(b); }
  void saveScreenshot(std::filesystem::path png) override { to.saveScreenshot(std::move(png)); }
  void draw(const std::vector<Vertex>& v, const std::vector<Batch>& b) override {
    // Both arrays are copied, so `recording` must be false while the tree is timed, or the copies
    // would count as its cost.
    if (recording) vertices = v, batches = b;
    to.draw(v, b);
  }
  bool recording = false;
};

// Writes 20 sprite sheets, each with 16 frames of 64 x 64 pixels.
std::filesystem::path makeSheets(const std::filesystem::path& home) {
  std::string frames;
  // Frame 6 is in column 6 % 4 = 2 and row 6 / 4 = 1, which gives [128,64,64,64].
  for (int i = 0; i < 16; ++i)
    frames += (i ? ",[" : "[") + std::to_string(i % 4 * 64) + "," + std::to_string(i / 4 * 64) + ",64,64]";
  for (int n = 0; n < 20; ++n) {
    const auto file = home / "assets/images/units" / std::to_string(n);
    writeFile(file.string() + ".json", R"({"width":256,"height":256,"frames":[)" + frames + "]}");
    SDL_Surface* picture = SDL_CreateRGBSurfaceWithFormat(0, 256, 256, 32, SDL_PIXELFORMAT_RGBA32);
    // Paints a disc of radius 30 into each frame and leaves the rest transparent. `pitch` is the
    // length of a row in bytes, so the row is found through a char pointer. From sheet 17 on, the
    // product needs more than 24 bits, but the OR keeps the top byte at 0xff.
    for (int y = 0; y < 256; ++y)
      for (int x = 0; x < 256; ++x)
        reinterpret_cast<std::uint32_t*>(static_cast<char*>(picture->pixels) + y * picture->pitch)[x] =
            (x % 64 - 32) * (x % 64 - 32) + (y % 64 - 32) * (y % 64 - 32) < 900
                ? 0xff000000u | std::uint32_t(n * 999983)
                : 0;
    IMG_SavePNG(picture, (file.string() + ".png").c_str());
    SDL_FreeSurface(picture);
  }
  return home;
}

void displayTree(benchmark::State& state) {
  TestGame outside;  // lends its ports to `app`
  // The picture is small, because filling pixels costs the same both times and would hide the difference.
  GlScreen screen({.hidden = true, .width = 320, .height = 180}, *const_cast<Log*>(&outside.app.ports().log));
  screen.drawEveryFrame();
  // Destruction runs in reverse order, so `app` goes first, while the recorder, the screen and the
  // lent ports still exist.
  Recorder recorder(screen);
  const Ports& lent = outside.app.ports();
  Folders folders = lent.folders;
  // `app` takes its pictures from the folder with the new sheets and keeps the other lent folders.
  folders.resources = makeSheets(lent.folders.temporary);
  App app({lent.clock, lent.log, lent.http, lent.sockets, lent.system, recorder, lent.speaker, lent.appStore,
           lent.phone, folders, lent.device, 1});

  Random random(1);
  const auto number = [&](int high) { return float(random.whole(0, high)); };
  for (int g = 0; g < 60; ++g) {
    Group& group = app.stage().add<Group>();
    group.place({number(300), number(200)});
    for (int i = 0; i < 50; ++i) {
      const auto sheet = app.pictures.sheet("units/" + std::to_string(random.whole(0, 19)));
      Sprite& sprite = group.add<Sprite>(Sequence{"all", frameRange(1, 16), 1000, 0, false, sheet});
      sprite.place({number(1000), number(500)});
      sprite.play();
      // Five of the 50 sprites in a group move, 300 in all. At 16.7 ms a frame, a time of 1e7
      // lasts for 600,000 frames, so the movement goes on during the whole measurement.
      if (i % 10 == 0) sprite.by({.x = 300, .y = 100}, {.time = 1e7});
    }
  }
  const auto frame = [&] {
    // The test clock moves by a sixtieth of a second, however long the frame takes.
    outside.clock.time += 1000.0 / 60;
    app.frame();
  };
  const auto seconds = [](auto work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
  };
  // Five frames run before the measurement, and the arrays of the last one stay in the recorder
  // for the comparison.
  recorder.recording = true;
  for (int i = 0; i < 5; ++i) frame();
  recorder.recording = false;

  double tree = 0, ready = 0;
  for (auto _ : state) {
    // `tree` includes the drawing that the recorder passes on, so the difference to `ready` is
    // what the tree itself adds.
    tree += seconds(frame);
    ready += seconds([&] { screen.draw(recorder.vertices, recorder.batches); });
  }
  state.counters["ratio"] = tree / ready;
  state.counters["us_more"] = (tree - ready) / double(state.iterations()) * 1e6;
  state.counters["quads"] = double(recorder.vertices.size()) / 4;
  state.counters["calls"] = double(recorder.batches.size());
}
BENCHMARK(displayTree)->Unit(benchmark::kMillisecond)->MinTime(2);

}
