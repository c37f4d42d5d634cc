// The game's side of everything it says to its server. Each request answers its caller:
// a value, a refusal, or nothing came. Answers are checked once, here,
// and are stored whole or not at all; a wrong one leaves one line in the log.
#pragma once
#include <filesystem>
#include <functional>
#include <nlohmann/json.hpp>
#include <string>
#include <string_view>
#include <vector>

#include "core/texts.h"
#include "engine/app.h"
#include "net/identity.h"
#include "net/network.h"
#include "net/protocol.h"
#include "net/relay.h"
#include "player/player.h"
#include "store/goods.h"

namespace net {

enum class Outcome {
  value,    // a sound answer; what it brought is already stored
  refused,  // the server, or a rule on this side, says no
  failed,   // no answer, or one that makes no sense
};

struct Answer {
  Outcome outcome = Outcome::failed;
  nlohmann::json body = nullptr;  // null: the server had nothing to say
  explicit operator bool() const { return outcome == Outcome::value; }
};

// How a request deals with a bad line. Whatever changes something on the server is sent once.
enum class Way { once, expedited };

// On the bus: the first backup of this player is safe on the server.
struct FirstBackup {};

class Client : public engine::Owner {
 public:
  using Done = std::function<void(Outcome)>;
  Client(engine::App&, player::Player&, const core::Texts&, Access);

  // --- any action (client.cpp)
  // `done` is called once, in a later frame, unless its owner goes first. What the answer means for the
  // player's data is stored before, also when nobody waits for it any more: getMyData, loadGame, the bonuses.
  engine::Task sendServerRequest(engine::Owner&, std::string_view action, std::string parameters = {},
                                 std::function<void(const Answer&)> done = {}, Way = Way::once);
  void sendServerRequest(std::string_view action, std::string parameters = {}) {
    sendServerRequest(*this, action, std::move(parameters));
  }
  const std::string& lastServerRequest() const { return lastAction; }  // for error reports
  const std::string& address() const { return access.address; }

  // --- account (account.cpp)
  void registerUser(Done = {});
  void updateMyData(Done = {});  // the refresh: ratings, premium, clan, tournament as the server knows them
  void clearUserNotifications();
  void addUserNotification(std::int64_t seconds, std::string_view text);  // from now
  void addMultipleUserNotifications(const std::vector<std::int64_t>& seconds, std::string_view text);
  void sendReferer(std::string_view referer);
  void sendAdID(std::string_view advertisingId);
  void sendUserOpenAppParams(std::string_view parameters);  // how the game was opened
  void pingSpeed();
  struct Search {
    std::int64_t request_id = 0;
    bool is_server = false;  // this side opens the battle
  };
  // An opponent for an army alone, without clan wars and prices; nothing: none is searched.
  void findOpponent(engine::Owner&, const nlohmann::json& army,
                    std::function<void(const std::optional<Search>&)>);
  // Another player's picture in the caches folder; an empty path: he has none.
  void getAvatar(engine::Owner&, std::int64_t player, std::function<void(const std::filesystem::path&)>);

  // --- goods (goods.cpp)
  void checkDelivery(Done = {});
  struct Gift {
    int building = 0;  // pieces of it have been added
    std::string text;
  };
  void checkGifts(std::function<void(const Gift&)> received);

  // --- backup (backup.cpp)
  void saveGameBackup(Done = {});  // refused while the player has no password
  void doAutosave(bool isForced = false);
  // `password`: MD5 digits of what was typed. On a value the player's data are those of the backup.
  void loadGameBackup(std::string_view login, std::string_view password, Done);

  // --- files (downloads.cpp). `done` tells whether the file lies in the caches folder, whole and sound.
  using Found = std::function<void(bool)>;
  std::function<bool(std::string_view text)> isLevel;  // unset: anything goes
  void getOnlineLevel(engine::Owner&, std::string level, Found);
  void getSingleLevel(engine::Owner&, std::string level, Found);
  // These two fetch a path cache. The first asks anew after each update of the game.
  void uploadLevelCache(int mission, bool isPacked, Found = {});
  void uploadMultiplayerLevelCache(std::string level, Found = {});
  // A unit's picture, by its row in cached_images, which then says that it is there.
  void downloadSheetImageFromServer(int id, Found = {});

  Network network;  // for requests of any other kind
  Relay relay;      // lines to other devices

 private:
  struct Answered {
    int request;
    const Answer& answer;
  };
  std::string authString() const;
  std::string authStringShort() const;
  std::string sign(std::string form);
  void enter();                  // as whom this server knows the player
  bool become(const Identity&);  // on this server from now on
  std::string today() const;     // "2024-12-31", where the player is
  struct Post;
  void post(std::string_view path, std::string_view agent, std::string form,
            std::function<void(const Answer&, bool reached)>, std::size_t longest = 1 << 20, Way = Way::once);
  void send(std::shared_ptr<Post>);
  bool isMisunderstood(const nlohmann::json& refusal);
  void postAction(std::string_view action, std::string_view agent, std::string body,
                  std::function<void(const Answer&, bool reached)> = {});
  void hand(const Answer&, const std::function<void(const Answer&)>& hearer);
  Outcome take(std::string_view action, const nlohmann::json& answer);
  std::optional<bool> take(std::int64_t parcel, const store::GoodsList&);
  Outcome takeMyData(const nlohmann::json&);
  Outcome takeBackup(const nlohmann::json&);
  Outcome wrong(std::string_view what, std::string_view why);
  std::string gameData() const;
  void getLevel(engine::Owner&, std::string_view folder, std::string level, Found);
  void getPathCache(std::string_view folder, std::string level, Found);

  player::Player& player;
  const core::Texts& texts;
  const Access access;
  Identities identities;
  std::int64_t lastNumber = 0;  // of the last signature
  bool isRegistering = false;
  engine::Bus answers;  // tells those who wait; their waiting ends with them
  int requests = 0;
  bool isSaving = false;  // a backup is on its way
  std::string lastAction;
};

}
