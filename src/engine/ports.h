// The interfaces to the world outside the program, except files. desktop.h and devices.h implement them; tests
// simulate them (testgame.h). The game reaches clocks, sockets and devices only through them.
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
  virtual std::int64_t epoch() = 0;          // seconds since 1970
  virtual int zone(std::int64_t epoch) = 0;  // seconds east of UTC at that time
};

enum class Level { info, warning, error };
struct Log {
  virtual ~Log() = default;
  virtual void write(Level, std::string_view line,
                     std::source_location = std::source_location::current()) = 0;
};

enum class Platform { desktop, android, ios };
struct Device {  // doesn't change while the game runs
  Platform platform = Platform::desktop;
  std::string model, id, version, language = "en", country = "US";
  std::string system = "Linux", systemVersion, architecture;  // for reports; architecture: kind of processor
  std::string launchUrl;    // the address that the game was opened with, if any
  std::string referrer;     // the link that led the player to the store, if any
  bool hasAppStore = true;  // false: purchases are free
};

struct Folders {
  std::filesystem::path resources = ".";  // read only: holds assets/ and data/
  std::filesystem::path documents, caches, temporary;
  // Finds "assets/sounds/a.mp3": the file that came with the game, or else a downloaded one.
  // Downloaded files are named by flatName().
  std::filesystem::path find(const std::string& asset) const;
};
std::string flatName(std::string name);  // replaces each "/" by "_"

struct HttpRequest {
  std::string url, method = "GET", body;
  std::vector<std::pair<std::string, std::string>> headers;
  // If set, a complete answer with status 200 is saved to this file.
  std::filesystem::path saveTo;
  std::uint64_t largest = 64 << 20;  // greatest size of `saveTo` in bytes; a longer answer ends the request
  std::filesystem::path upload;      // if set, this file is sent instead of `body`
  Ms limit = 30000;
  std::string fingerprint;  // see Http::trust()
};
struct HttpAnswer {
  int status = 0;  // 0: no answer, see `error`
  std::string body, error;
};
struct HttpTransport {  // libcurl, or in tests a table of answers
  virtual ~HttpTransport() = default;
  virtual int start(const HttpRequest&) = 0;
  virtual void cancel(int id) = 0;
  // Called repeatedly in each frame, until it returns false. `part` is the progress from 0 to 1; at 1 the
  // request is over and `answer` is set.
  virtual bool next(int& id, double& part, HttpAnswer& answer) = 0;
};

struct Socket {  // the destructor closes it
  enum State { connecting, open, closed };
  virtual ~Socket() = default;
  virtual State state() = 0;
  virtual std::string read() = 0;  // received since the last call; may be empty
  virtual bool write(std::string_view) = 0;
};
struct Sockets {
  virtual ~Sockets() = default;
  // Returns before the connection is open. The socket becomes `closed` if the peer can't be reached.
  virtual std::unique_ptr<Socket> connect(std::string host, int port) = 0;
  virtual int openCount() { return 0; }
};

struct System {  // the phone or desktop around the game
  virtual ~System() = default;
  virtual void openUrl(std::string) = 0;  // web page, store page, mail; may fail silently
  virtual void alert(std::string title, std::string text) = 0;
  virtual void keyboard(bool shown) = 0;
};

struct Speaker {  // the sound output; channel 0 is for music
  virtual ~Speaker() = default;
  // Returns the length of the sound; 0: the file is missing, or not a sound.
  virtual Ms start(int channel, std::string_view file, float volume, bool loop, Ms fadeIn) = 0;
  virtual void stop(int channel, Ms fadeOut) = 0;
  virtual void pause(bool) {}  // true: stops all sounds; false: continues them
};

struct PurchaseReport {  // what the app store tells of a purchase
  enum State { purchased, restored, failed, cancelled } state = failed;
  std::string product, receipt;
};
struct AppStore {  // of a phone; on the desktop SimulatedAppStore
  virtual ~AppStore() = default;
  // `happened` gets all reports from now on, also of purchases from an earlier run for which finish() wasn't called.
  virtual void start(std::function<void(const PurchaseReport&)> happened) = 0;
  virtual void prices(std::vector<std::string> products,
                      std::function<void(std::map<std::string, std::string>)>) = 0;
  virtual void buy(std::string product) = 0;
  virtual void restore() = 0;
  // Tells the store that the report is settled. Call it when the player has the product, or the purchase has
  // failed. `consume`: a bought product can be bought again. Otherwise the player keeps it, and restore() reports it.
  virtual void finish(const PurchaseReport&, bool consume = true) = 0;
  virtual void poll() {}  // called every frame; all callbacks are called from here
};

struct Person {             // the player's account at the game services or a social network
  std::int64_t id = 0;      // 0: none
  std::string name, photo;  // photo: address of a picture
};

// Services that only phones have. For other machines, the functions below answer "nothing" or "no".
struct Phone {
  virtual ~Phone() = default;
  virtual void pushId(std::function<void(std::string id)> got) {
    later([got] { got(""); });
  }
  // `opened` gets the data of a push notification when the player opens it.
  virtual void onPush(std::function<void(const std::map<std::string, std::string>& fields)> opened) {
    (void)opened;
  }
  virtual void advertisingId(std::function<void(std::string id)> got) {
    later([got] { got(""); });
  }
  // Adverts. Rewarded ones give the player something for watching to the end; others
  // come between two screens.
  virtual bool advertReady(bool rewarded) { return (void)rewarded, false; }
  virtual void loadAdvert(bool rewarded) { (void)rewarded; }
  virtual void showAdvert(bool rewarded, std::function<void(bool watched)> over) {
    (void)rewarded, later([over] { over(false); });
  }
  // Signs the player in at the platform's own game services. `signedIn` gets an id of 0 if that fails.
  virtual void gameServices(std::function<void(const Person&)> signedIn) {
    later([signedIn] { signedIn({}); });
  }
  // A social network with a community of the game.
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
  virtual void poll() {  // called every frame
    for (auto& answer : std::exchange(answers, {})) answer();
  }

 protected:
  void later(std::function<void()> answer) { answers.push_back(std::move(answer)); }

 private:
  std::vector<std::function<void()>> answers;
};

struct Screen;  // screen.h

struct Ports {
  Clock& clock;
  Log& log;
  HttpTransport& http;
  Sockets& sockets;
  System& system;
  Screen& screen;
  Speaker& speaker;
  AppStore& appStore;
  Phone& phone;
  Folders folders;
  Device device;
  std::uint64_t seed = 1;
};

}
