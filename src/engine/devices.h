// The real devices of this machine (screen, speaker, HTTP, sockets), and replacements: a speaker without
// sound, a screen that draws nothing, a simulated app store.
#pragma once
#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/ports.h"
#include "engine/screen.h"

namespace engine {

Ms soundLength(const std::filesystem::path&);  // 0: missing, or not a sound

// A speaker without sound. start() returns the length of the sound, as a real speaker does.
class SilentSpeaker : public Speaker {
 public:
  explicit SilentSpeaker(Folders folders) : folders(std::move(folders)) {}
  Ms start(int channel, std::string_view file, float volume, bool loop, Ms fadeIn) override;
  void stop(int, Ms) override {}
  std::vector<std::string> played;

 private:
  const Folders folders;
  std::map<std::string, Ms, std::less<>> lengths;
};
// Returns a SilentSpeaker if there is no sound device.
std::unique_ptr<Speaker> makeSpeaker(Folders, Log&);

std::unique_ptr<HttpTransport> makeHttp();
// Waits for network activity, at most `longest`. The transport must come from makeHttp().
void waitForAnswer(HttpTransport&, Ms longest);
std::unique_ptr<Sockets> makeSockets();

class NullScreen : public Screen {
 public:
  explicit NullScreen(Vec size) : size(size) {}
  bool drawsNothing() override { return true; }
  Vec pixels() override { return size; }
  Insets insets() override { return {}; }
  unsigned texture(int, int, const std::uint32_t*) override { return 1; }
  void update(unsigned, int, int, int, int, const std::uint32_t*) override {}
  bool copy(unsigned, int, int, int, int, unsigned, int, int) override { return true; }
  unsigned buffer(const std::vector<Vertex>&) override { return 1; }
  void releaseTexture(unsigned) override {}
  void releaseBuffer(unsigned) override {}
  void draw(const std::vector<Vertex>&, const std::vector<Batch>&) override {}
  void saveScreenshot(std::filesystem::path) override {}

 private:
  Vec size;
};

// An app store that needs no money: purchases succeed, unless a test sets `outcome`. start() also reports
// purchases of earlier runs for which finish() wasn't called.
class SimulatedAppStore : public AppStore {
 public:
  // `memory`: the file that keeps unfinished and permanent purchases for the next run; {}: none.
  explicit SimulatedAppStore(std::filesystem::path memory = {}) : memory(std::move(memory)) {}
  Transaction::State outcome = Transaction::purchased;
  // Prices by product. A product without an entry keeps the game's own price.
  std::map<std::string, std::string> priceList;

  void start(std::function<void(const Transaction&)>) override;
  void prices(std::vector<std::string>, std::function<void(std::map<std::string, std::string>)>) override;
  void buy(std::string product) override;
  void restore() override;
  void finish(const Transaction&, bool consume = true) override;
  void poll() override;

 private:
  void keep() const;
  std::filesystem::path memory;
  std::function<void(const Transaction&)> tell;
  std::vector<std::function<void()>> answers;
  std::vector<Transaction> open;   // paid, but finish() wasn't called yet
  std::vector<Transaction> owned;  // purchases that the player keeps; `restore` reports them
  int receipts = 0;
};

struct WindowOptions {  // of a GlScreen
  bool hidden = false;  // no window: draws into memory, and only frames whose pixels are needed
  int width = 1366, height = 768;
  bool fitsScreen = false;  // scales `width` and `height` to suit the desktop
  int notch = 0;            // width of a phone's notch, in pixels; insets() reports it at both sides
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
  Vec toUnits(float x, float y) const;  // from window coordinates to logical units (types.h)

 private:
  struct Inner;
  std::unique_ptr<Inner> inner;
  const float notch;
  bool always = false;
};

}
