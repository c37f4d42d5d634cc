// The speaker, HTTP client and sockets of this machine. Also a speaker without sound, and a screen that draws
// nothing.
#pragma once
#include <filesystem>
#include <map>
#include <memory>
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

}
