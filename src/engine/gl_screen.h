// Draws with OpenGL, in a window or into memory.
#pragma once
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/ports.h"
#include "engine/screen.h"

namespace engine {

enum class WindowState { usual, maximised, full };

struct WindowOptions {  // of a GlScreen
  bool hidden = false;  // no window: draws into memory, and only frames whose pixels are needed
  int width = 1366, height = 768;
  bool fitsScreen = false;  // scales `width` and `height` to suit the desktop
  WindowState state = WindowState::usual;
  int notch = 0;  // width of a phone's notch, in pixels; insets() reports it at both sides
  std::string title = "Game";
  std::filesystem::path icon;
  // Whether to draw in the way that is fast without a graphics card. Unset: only if there is none.
  std::optional<bool> software;
};
class GlScreen : public Screen {
 public:
  GlScreen(WindowOptions, Log&);  // throws std::runtime_error if this machine can't draw
  ~GlScreen() override;
  bool needsFrame() override;
  bool waitsForPictures() override;
  Vec pixels() override;
  Insets insets() override { return {.left = notch, .right = notch}; }
  unsigned texture(int width, int height, const std::uint32_t* pixels) override;
  void update(unsigned texture, int x, int y, int width, int height, const std::uint32_t* pixels) override;
  bool copy(unsigned from, int x, int y, int width, int height, unsigned to, int toX, int toY) override;
  unsigned buffer(const std::vector<Vertex>&) override;
  void releaseTexture(unsigned) override;
  void releaseBuffer(unsigned) override;
  void draw(const std::vector<Vertex>&, const std::vector<Batch>&) override;
  void capture(std::function<void(Pixels)>) override;
  void saveScreenshot(std::filesystem::path png) override;
  void drawEveryFrame() { always = true; }
  WindowState state() const;
  Vec toUnits(float x, float y) const;  // from window coordinates to logical units (types.h)
  // How long each frame stays in the window: as many refreshes of the display as fit into 1/60 s.
  Ms frameTime() const;

 private:
  struct Inner;
  std::unique_ptr<Inner> inner;
  const float notch;
  bool always = false;
};

}
