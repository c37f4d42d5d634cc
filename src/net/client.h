// The game's side of everything it says to its server: signs, sends, and stores what answers mean for the
// player, whole or not at all. A wrong answer leaves one line in the log.
#pragma once
#include <filesystem>
#include <functional>
#include <nlohmann/json_fwd.hpp>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "api/account.h"
#include "api/server.h"
#include "core/texts.h"
#include "engine/app.h"
#include "net/credentials.h"
#include "net/network.h"
#include "net/protocol.h"
#include "net/relay_client.h"
#include "player/player.h"
#include "store/goods.h"

namespace net {

using api::Outcome;

// On the bus: the first backup of this player is safe on the server.
struct FirstBackup {};
// On the bus, once in a run: the device's calendar is more than a day from the server's.
struct WrongClock {};

class Client : public engine::Owner, public api::Server {
 public:
  using Done = std::function<void(Outcome)>;
  Client(engine::App&, player::Player&, const core::Texts&, Access);
  const std::string& lastServerRequest() const { return lastAction; }  // for error reports
  const std::string& address() const override { return access.address; }

  // --- account (account.cpp)
  void registerUser(Done = {});
  void updateMyData(Done = {}) override;
  std::unique_ptr<api::PeerConnection> join(std::string channel) override {
    return relay.join(std::move(channel));
  }
  void remind(std::int64_t seconds, std::string text) override;
  void remind(const std::vector<std::int64_t>& seconds, std::string text);
  void sendReferer(std::string referer);
  void sendAdID(std::string advertisingId);
  void pingSpeed();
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
  void loadGameBackup(std::string login, std::string password, Done);
  int otherEdition = 0;  // whose game it was, if it was refused for that

  // --- files (downloads.cpp). `done` tells whether the file lies in the caches folder, whole and sound.
  using Found = std::function<void(bool)>;
  std::function<bool(std::string_view text)> isLevel;  // unset: anything goes
  void getOnlineLevel(engine::Owner&, std::string level, Found) override;
  void getSingleLevel(engine::Owner&, std::string level, Found) override;
  // These two fetch a path cache. The first asks anew after each update of the game.
  void uploadLevelCache(int mission, bool isPacked) override { uploadLevelCache(mission, isPacked, {}); }
  void uploadLevelCache(int mission, bool isPacked, Found);
  void uploadMultiplayerLevelCache(std::string level, Found = {});
  // Ways searched beforehand, as an archive, for others to fetch. Levels are of kind 1 missions, 2 packs, 3
  // online.
  void sendLevelCache(engine::Owner&, std::filesystem::path archive, int levelKind, Found) override;
  void sendAvatar(engine::Owner&, std::filesystem::path jpeg, Found);  // the player's own picture
  // A unit's picture, by its row in cached_images, which then says that it is there.
  void downloadSheetImageFromServer(int id, Found = {});
  // Five of the units' pictures that the game lacks, those that somebody has asked for first; then the next.
  void downloadSomeSheets();

  Network network;    // for requests of any other kind
  RelayClient relay;  // lines to other devices

 private:
  struct Answered {
    int request;
    const RawAnswer& answer;
  };
  void exchange(engine::Owner*, const Request&, std::string form, AnswerHandler) override;
  std::string authString() const;
  std::string authStringShort() const;
  std::string sign(std::string form);
  void enter();                     // as whom this server knows the player
  bool become(const Credentials&);  // on this server from now on
  std::string today() const;        // "2024-12-31", where the player is
  static constexpr std::string_view STARTING = "Varnholt 2 Network Agent/1.00",
                                    PLAYING = "Tarnel Network Agent/1.00";
  struct Post {
    std::string_view path, agent;
    std::string form;                                          // not signed yet
    std::function<void(const RawAnswer&, bool reached)> done;  // reached: some answer came, whatever it says
    std::size_t longest = 1 << 20;
    bool isRepeated = false, isWhole = false, isAgain = false;
    int signedAhead = 0;  // by which calendar
    int dates = 0;        // so often the server has named another one
  };
  void post(std::shared_ptr<Post>);
  bool isMisunderstood(const nlohmann::json& refusal, std::string_view form);
  bool followCalendar(const nlohmann::json& refusal);  // the server's; false: it's the one that we follow
  // What is sent until an answer comes is kept over a restart, and told again when the server is back.
  void keepUnsentReport(const nlohmann::json& report, bool isHeard);
  void resendReports();
  void passAnswer(const RawAnswer&, const AnswerHandler& hearer);
  std::optional<bool> creditParcel(std::int64_t parcel, store::GoodsList);
  bool applyMyData(const api::GetMyData::Answer&);
  Outcome wrong(std::string_view what, std::string_view why);
  std::string gameData() const;
  // `isWhole`: the copy of the game that is here holds all of it.
  void fetchGameBackup(std::string login, std::string password, bool isWhole, Done);
  bool fetchOwedPremium(Done);  // false: he is owed none
  // `isHis`: the account is the player's who is here.
  Outcome restore(const api::LoadGame::Answer& account, const nlohmann::json& backup, bool isWhole,
                  bool isHis);
  void getLevel(engine::Owner&, std::string_view folder, std::string level, Found);
  std::set<std::string, std::less<>> freshLevels;  // fetched since the game started
  void getPathCache(std::string_view folder, std::string level, Found);
  const std::string& levelsVersion();
  std::string levels;
  void sendFile(engine::Owner&, std::filesystem::path, FormFields headers, std::string type, Found);
  void usePicturesFromOutside();
  bool awaitPicture(const std::string& name);            // the game lacks it: will it come?
  void getPicture(const std::string& name, Found = {});  // "vehicles/tiger"; from then on the game shows it

  player::Player& player;
  const core::Texts& texts;
  const Access access;
  CredentialStore credentialStore;
  std::int64_t lastNumber = 0;  // of the last signature
  int daysAhead = 0;            // of the server's calendar, where it is far from the device's
  bool isRegistering = false;
  engine::Ms untilNextTry = 0;  // to register
  engine::Bus answers;          // tells those who wait; their waiting ends with them
  int requests = 0;
  std::set<std::string> reporting;      // reports that are on their way now
  bool isSaving = false;                // a backup is on its way
  std::int64_t copies = 0;              // backups sent in this run
  std::set<std::string> picturesAsked;  // in this run; one that didn't come is asked for at the next start
  int picturesComing = 0;               // of units
  std::string lastAction;
};

}
