// All that comes from outside the program. The game fills these with SDL, libcurl and the system (see
// main_loop.h), a test by hand (testgame.h). Nothing else in the game may touch a clock, a socket or a device.
#pragma once
#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <source_location>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/types.h"

namespace engine {

struct Clock {
  virtual ~Clock() = default;
  virtual Ms now() = 0;                      // since start, never backwards
  virtual std::int64_t epoch() = 0;          // calendar seconds
  virtual int zone(std::int64_t epoch) = 0;  // seconds east of UTC at that time
};

enum class Level { info, warning, error };
struct Log {
  virtual ~Log() = default;
  virtual void write(Level, std::string_view line,
                     std::source_location = std::source_location::current()) = 0;
};

struct Device {  // plain data, fixed for a run
  std::string platform = "Linux", model, id, version, language = "en", country = "US";
  std::string system, architecture;  // version of the platform, kind of processor: for error reports
  std::string launchUrl;             // the address that the game was opened with, if any
  std::string referrer;              // where the player found the game, if the store told
  bool simulator = false;
};

struct Folders {
  std::filesystem::path resources = ".";  // read only: holds assets/ and data/
  std::filesystem::path documents, caches, temporary;
  // "assets/sounds/a.mp3": the program's own file, else one that was downloaded; those have flat names.
  std::filesystem::path find(const std::string& asset) const;
};
std::string flatName(std::string name);  // "_" for "/"

struct HttpRequest {
  std::string url, method = "GET", body;
  std::vector<std::pair<std::string, std::string>> headers;
  // The answer goes into this file, renamed into place only when complete and 200.
  std::filesystem::path saveTo;
  std::uint64_t largest = 64 << 20;  // bytes of that file; more of them end the request
  std::filesystem::path upload;      // the body comes from this file
  Ms limit = 30000;
};
struct HttpAnswer {
  int status = 0;  // 0: no answer came, `error` says why
  std::string body, error;
};
struct HttpTransport {  // libcurl, or a table of answers
  virtual ~HttpTransport() = default;
  virtual int start(const HttpRequest&) = 0;
  virtual void cancel(int id) = 0;
  // Asked every frame until false.
  // `part` is the progress from 0 to 1; at 1 the request is over and `answer` is set.
  virtual bool next(int& id, double& part, HttpAnswer& answer) = 0;
};

struct Socket {  // the destructor closes it
  enum State { connecting, open, closed };
  virtual ~Socket() = default;
  virtual State state() = 0;
  virtual std::string read() = 0;  // what has arrived since the last call, maybe nothing
  virtual bool write(std::string_view) = 0;
};
struct Sockets {
  virtual ~Sockets() = default;
  // Returns at once; gives up after 3 s.
  virtual std::unique_ptr<Socket> connect(std::string host, int port) = 0;
  virtual int open() { return 0; }  // how many sockets there are
};

struct System {  // the phone or desktop around the game
  virtual ~System() = default;
  virtual void openUrl(std::string) = 0;  // web page, store page, mail; may fail silently
  virtual void alert(std::string title, std::string text) = 0;
  virtual void keyboard(bool shown) = 0;
};

struct Speaker {  // SDL2_mixer, or silence. Channels are numbers chosen by the caller.
  virtual ~Speaker() = default;
  // Returns the length of the sound; 0: no such file.
  virtual Ms start(int channel, std::string_view file, float volume, bool loop, Ms fadeIn) = 0;
  virtual void stop(int channel, Ms fadeOut) = 0;
  virtual void pause(bool) {}  // everything stands still, and goes on where it was
};

struct Transaction {
  enum State { purchased, restored, failed, cancelled } state = failed;
  std::string product, receipt;
};
struct Store {  // SimulatedStore on the desktop
  virtual ~Store() = default;
  // `happened` hears every transaction from now on, also those left over from an earlier run.
  virtual void start(std::function<void(const Transaction&)> happened) = 0;
  virtual void prices(std::vector<std::string> products,
                      std::function<void(std::map<std::string, std::string>)>) = 0;
  virtual void buy(std::string product) = 0;
  virtual void restore() = 0;
  // consume: the product can be bought again. What isn't consumed is the player's for good, and `restore`
  // tells of it.
  virtual void finish(const Transaction&, bool consume = true) = 0;
  virtual void poll() {}  // every frame: deliver answers from here
};

struct Person {             // the player, as a service knows him
  std::int64_t id = 0;      // 0: nobody
  std::string name, photo;  // photo: a picture's address
};

// What only a phone offers. This is the version for machines without: every answer still comes, in a later
// frame, and says "nothing" or "no".
struct Phone {
  virtual ~Phone() = default;
  // A notification at that time.
  virtual void remind(std::int64_t epoch, std::string text) { (void)epoch, (void)text; }
  virtual void clearReminders() {}
  virtual void pushId(std::function<void(std::string id)> got) {
    later([got] { got(""); });
  }
  // `opened` gets what a push notification carries when the player comes by it.
  virtual void onPush(std::function<void(const std::map<std::string, std::string>& fields)> opened) {
    (void)opened;
  }
  virtual void advertisingId(std::function<void(std::string id)> got) {
    later([got] { got(""); });
  }
  // Adverts: with a reward for whoever watches one to its end, or between two things that he does.
  virtual bool advertReady(bool rewarded) { return (void)rewarded, false; }
  virtual void loadAdvert(bool rewarded) { (void)rewarded; }
  virtual void showAdvert(bool rewarded, std::function<void(bool watched)> over) {
    (void)rewarded, later([over] { over(false); });
  }
  // The platform's own game services. Nobody: he isn't signed in, or there are none.
  virtual void gameServices(std::function<void(const Person&)> signedIn) {
    later([signedIn] { signedIn({}); });
  }
  // A social network, on which the game has a community.
  virtual bool hasNetwork() const { return false; }
  virtual void joinCommunity(std::function<void(bool joined)> done) {
    later([done] { done(false); });
  }
  virtual void tellFriends(std::string message, std::function<void(bool told)> done) {
    (void)message, later([done] { done(false); });
  }
  virtual void networkUser(std::function<void(const Person&)> found) {
    later([found] { found({}); });
  }
  virtual void stayAwake(bool on) { (void)on; }
  virtual void poll() {  // every frame: deliver answers from here
    for (auto& answer : std::exchange(answers, {})) answer();
  }

 protected:
  void later(std::function<void()> answer) { answers.push_back(std::move(answer)); }

 private:
  std::vector<std::function<void()>> answers;
};

struct Screen;  // renderer.h

struct Ports {
  Clock& clock;
  Log& log;
  HttpTransport& http;
  Sockets& sockets;
  System& system;
  Screen& screen;
  Speaker& speaker;
  Store& store;
  Phone& phone;
  Folders folders;
  Device device;
  std::uint64_t seed = 1;
};

}
