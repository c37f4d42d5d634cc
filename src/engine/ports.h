#pragma once
// ports.h: all that comes from outside. The game fills it with SDL, libcurl and the system, a test by hand.
using Ms = double;                                       // milliseconds
struct Vec { float x = 0, y = 0; };
struct Rect { float left = 0, top = 0, width = 0, height = 0; };
struct Insets { float left = 0, top = 0, right = 0, bottom = 0; };

struct Clock {                                           // ManualClock in tests
  virtual Ms now() = 0;                                  // since start, never backwards
  virtual std::int64_t epoch() = 0;                      // calendar seconds
  virtual int zone(std::int64_t epoch) = 0;              // seconds east of UTC at that time
};
struct Device {                                          // plain data
  std::string platform, model, id, version, language, country, launchUrl;
  bool simulator = false;
};
struct Folders { std::filesystem::path resources, documents, caches, temporary; };

struct HttpRequest {
  std::string url, method = "GET", body;
  std::vector<std::pair<std::string, std::string>> headers;
  std::filesystem::path saveTo, upload;                  // answer into, or body from, a file
  Ms limit = 30000;
};
struct HttpAnswer { int status = 0; std::string body, error; };          // status 0: no answer came
struct HttpTransport {                                   // libcurl, or a table of answers
  virtual int start(const HttpRequest&) = 0;
  virtual void cancel(int id) = 0;
  virtual bool next(int& id, double& part, HttpAnswer&) = 0;             // asked each frame; part 1: finished
};
struct Socket {                                          // the destructor closes it
  enum State { connecting, open, closed };
  virtual ~Socket() = default;
  virtual State state() = 0;
  virtual std::string read() = 0;                        // what has arrived, maybe nothing
  virtual bool write(std::string_view) = 0;
};
struct Sockets { virtual std::unique_ptr<Socket> connect(std::string host, int port) = 0; };  // returns at once
struct System {                                          // the phone or desktop around the game
  virtual void openUrl(std::string) = 0;
  virtual void alert(std::string title, std::string text) = 0;
  virtual void keyboard(bool shown) = 0;
};
struct Screen;  struct Speaker;  struct Store;           // below; null or simulated versions for headless runs

struct Ports {
  Clock& clock;  HttpTransport& http;  Sockets& sockets;  System& system;
  Screen& screen;  Speaker& speaker;  Store& store;      // push, adverts, social network: likewise
  Folders folders;  Device device;  std::uint64_t seed;
};
