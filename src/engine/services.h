#pragma once
// services.h
struct Speaker {                                         // SDL2_mixer, or silence in tests
  virtual Ms start(int channel, std::string_view file, float volume, bool loop, Ms fadeIn) = 0;   // length; 0: no such file
  virtual void stop(int channel, Ms fadeOut) = 0;
};
class Sounds {
 public:
  void play(std::string_view name, float volume = 0.75f);                // once, to its end
  Task loop(Owner&, std::string_view name, Ms fadeIn = 500, Ms fadeOut = 500);   // fades out when cancelled
  Task stream(Owner&, std::string_view name, float volume, std::function<void()> ended);
};
class Http {
 public:
  Task send(Owner&, HttpRequest, std::function<void(const HttpAnswer&)>,
            std::function<void(double part)> progress = {});
};
class Archives {                                         // in the background
 public:
  using Path = std::filesystem::path;
  Task extract(Owner&, Path zip, std::string entry, Path to, std::function<void(bool)> done);
  Task pack(Owner&, Path file, Path zip, std::function<void(bool)> done);
};
class Input {
 public:
  void focus(int touch, Node&);
  void release(int touch);
  Node* holder(int touch) const;
  Task onKey(Owner&, std::function<bool(std::string_view key, bool down)>);
};
class Pictures { public: bool exists(std::string_view file) const; std::size_t bytes() const; };

std::optional<std::string> readFile(const std::filesystem::path&);       // the rest is std::filesystem
bool writeFile(const std::filesystem::path&, std::string_view bytes);    // beside, then renamed
std::string md5Hex(std::string_view);
std::string hmacMd5Hex(std::string_view key, std::string_view text);

struct Transaction { enum State { purchased, restored, failed, cancelled } state; std::string product, receipt; };
struct Store {                                           // SimulatedStore on the desktop
  virtual void start(std::function<void(const Transaction&)>) = 0;
  virtual void prices(std::vector<std::string> products, std::function<void(std::map<std::string, std::string>)>) = 0;
  virtual void buy(std::string product) = 0;
  virtual void restore() = 0;
  virtual void finish(const Transaction&) = 0;           // also consumes
};
