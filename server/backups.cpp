#include "server/backups.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <array>
#include <vector>

#include "api/account.h"
#include "engine/files.h"
#include "player/receipts.h"
#include "server/accounts.h"
#include "server/text_filter.h"

namespace server {

constexpr const char* SCHEMA = R"(
  CREATE TABLE IF NOT EXISTS passwords (player INTEGER PRIMARY KEY, salt TEXT, digest TEXT, rounds INT DEFAULT 50000);
  CREATE TABLE IF NOT EXISTS backups (player INTEGER PRIMARY KEY, saved INT, gamedata TEXT, battles INT DEFAULT 0,
    device TEXT DEFAULT '');  -- on which the player pressed "Save"; empty after "Load" on another one
  -- Purchases for real money, collected from all backups: one backup lacks what other devices have bought since.
  CREATE TABLE IF NOT EXISTS paid_goods (player INT, receipt TEXT, key TEXT, goods TEXT, PRIMARY KEY (player, receipt));
)";

namespace {

// Rounds of PBKDF2: slow for an attacker, fast enough for one login (40 ms). This number can be raised at any
// time, because each password is stored with its own number.
constexpr int HASH_ROUNDS = 200'000;
constexpr int NEWEST_PURCHASES = 100;  // sent to a player who loads a backup; the backup may lack them
constexpr int MOST_PURCHASES = 2000;   // stored for each player
constexpr std::size_t LONGEST_PURCHASE = 12'000;     // bytes
constexpr int MOST_GUESSES = 20, MOST_CHANGES = 20;  // of a password, per player and hour

using Bytes = std::array<unsigned char, 32>;

std::string hex(const Bytes& bytes) {
  return engine::hex({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

std::string digestOf(std::string_view password, const std::string& salt, int rounds) {
  Bytes digest{};
  if (PKCS5_PBKDF2_HMAC(password.data(), int(password.size()),
                        reinterpret_cast<const unsigned char*>(salt.data()), int(salt.size()), rounds,
                        EVP_sha256(), int(digest.size()), digest.data()) != 1)
    throw std::runtime_error("no password hash");
  return hex(digest);
}

// Returns false if the system has no random numbers.
bool storePassword(ServerDatabase& db, std::int64_t player, std::string_view password) {
  Bytes salt{};
  if (RAND_bytes(salt.data(), int(salt.size())) != 1) return false;
  const std::string text = hex(salt);
  std::string digest;
  db.withoutLock([&] { digest = digestOf(password, text, HASH_ROUNDS); });
  db.run("INSERT OR REPLACE INTO passwords (player, salt, digest, rounds) VALUES (?, ?, ?, ?)", player, text,
         digest, HASH_ROUNDS);
  return true;
}

api::Result<api::SetPassword> setPassword(ServerDatabase& db, const Request& request,
                                          const api::SetPassword& chosen) {
  const std::int64_t player = request.player;
  if (chosen.password.empty()) return api::Refused{"no password"};
  if (!hasChosenName(db, player)) return api::Refused{"no chosen name"};  // the name is the login
  if (!db.rateLimiter.allows("password of " + std::to_string(player), MOST_CHANGES, HOUR, db.now()))
    return api::Refused{"too many new passwords"};
  if (!storePassword(db, player, chosen.password)) return api::Refused{"no random numbers"};
  // The player has pressed "Save". If this game isn't behind, the client's next request will store it.
  db.run("UPDATE backups SET device = ? WHERE player = ? AND battles <= ?", request.text("device"), player,
         request.number("battles"));
  return api::Nothing{};
}

api::Result<api::SaveGame> saveGame(ServerDatabase& db, const Request& request, const api::SaveGame& game) {
  if (!db.number("SELECT 1 FROM passwords WHERE player = ?", request.player))
    return api::Refused{"no password"};
  bool isSound = false;
  std::vector<core::Purchase> purchases;
  db.withoutLock([&] {
    const auto backup = net::parseJson(game.gamedata, api::LONGEST_BACKUP);
    isSound = backup && backup->is_object() && backup->contains("settings");
    if (isSound) purchases = player::receipts::credited(player::receipts::ordersIn(*backup));
  });
  if (!isSound) return api::Refused{"no backup"};
  store::Transaction change(db.database);
  if (db.number("SELECT count(*) FROM paid_goods WHERE player = ?", request.player) < MOST_PURCHASES)
    for (const auto& purchase : purchases) {
      const auto& [receipt, key, goods] = purchase;
      if (purchase.isWhole() && receipt.size() + key.size() + goods.size() < LONGEST_PURCHASE)
        db.run("INSERT OR IGNORE INTO paid_goods (player, receipt, key, goods) VALUES (?, ?, ?, ?)",
               request.player, receipt, key, goods);
    }
  // A player's devices upload backups automatically. So an old phone must not overwrite the game that the player
  // goes on with on a new one. Battles show which game that is; without new ones, the last upload counts. But a
  // game that the player saved with the button stays until another device has loaded it.
  db.run(
      R"(INSERT INTO backups (player, saved, gamedata, battles, device) VALUES (?, ?, ?, ?, ?)
           ON CONFLICT DO UPDATE SET saved = excluded.saved, gamedata = excluded.gamedata, battles = excluded.battles,
             device = iif(device = excluded.device, device, '')
             WHERE excluded.battles > battles OR (excluded.battles = battles AND device IN ('', excluded.device)))",
      request.player, db.now(), game.gamedata, request.number("battles"), request.text("device"));
  const bool isStored = db.number("SELECT changes()");
  change.commit();
  if (!isStored) return api::Refused{"the last backup is ahead"};
  return api::Nothing{};
}

struct Account {
  std::int64_t player = 0;  // 0: there is none
  std::string salt, digest;
  int rounds = 0, edition = 0;
  bool opensWith(std::string_view password) const {
    const std::string typed = digestOf(password, salt, rounds);
    return typed.size() == digest.size() && !CRYPTO_memcmp(typed.data(), digest.data(), typed.size());
  }
};

// `login`: the player's id or chosen name. On the server inside the game, one person can have several players of
// the same name, also in other editions, and players of old versions without a chosen name.
Account findAccount(ServerDatabase& db, const std::string& login, std::int64_t edition) {
  Account account;
  db.each(
      R"(SELECT p.id, salt, digest, rounds, party
         FROM players p JOIN passwords w ON w.player = p.id JOIN backups b ON b.player = p.id
         WHERE (p.id = ?1 OR folded = ?2 AND (is_named OR ?3)) AND NOT is_banned
         ORDER BY p.id = ?1 DESC, party = ?4 DESC, saved DESC LIMIT 1)",
      [&](const store::Statement& row) {
        account = {row.integer(0), std::string(row.text(1)), std::string(row.text(2)), int(row.integer(3)),
                   int(row.integer(4))};
      },
      api::wholeNumber(login).value_or(0), foldCase(login), db.isEmbedded, edition);
  return account;
}

// The answer also contains the id and the secret of the backup's player. With these, the client continues as
// that player.
api::Result<api::LoadGame> loadGame(ServerDatabase& db, const Request& request,
                                    const api::LoadGame& credentials) {
  const std::int64_t now = db.now();
  const auto allows = [&](const std::string& who, int most) {
    return db.rateLimiter.allows("guess " + who, most, HOUR, now);
  };
  const std::string name = foldCase(credentials.login);
  if (!allows("by " + std::to_string(request.player), MOST_GUESSES) ||
      (!isThisMachine(request.address) && !allows("from " + request.address, 4 * MOST_GUESSES)) ||
      !allows("at " + name, 10 * MOST_GUESSES))
    return api::Refused{"too many wrong passwords"};

  const std::int64_t edition = request.number("game_party");
  const Account account = findAccount(db, credentials.login, edition);
  bool isOpen = false;
  if (account.player) db.withoutLock([&] { isOpen = account.opensWith(credentials.password); });
  if (!isOpen) return api::LoadGame::Answer();
  if (account.edition != edition) return api::LoadGame::Answer{.edition = account.edition};
  // If the loaded game replaces another player's, the client saves that one next. The server must not refuse it.
  db.run("UPDATE backups SET device = '' WHERE player IN (?, ?) AND device != ?", account.player,
         request.player, request.text("device"));
  api::LoadGame::Answer answer{.result = 1, .id = account.player, .secret = ensureSecret(db, account.player)};
  db.each(
      "SELECT gamedata FROM backups WHERE player = ?",
      [&](const store::Statement& row) { answer.saveData = row.text(0); }, account.player);
  db.each(
      "SELECT receipt, key, goods FROM paid_goods WHERE player = ? ORDER BY rowid DESC LIMIT ?",
      [&](const store::Statement& row) {
        answer.purchases.push_back(
            {std::string(row.text(0)), std::string(row.text(1)), std::string(row.text(2))});
      },
      account.player, NEWEST_PURCHASES);
  return answer;
}

}

std::string resetPassword(ServerDatabase& db, std::int64_t player) {
  if (!db.number("SELECT 1 FROM backups WHERE player = ?", player)) return "";
  std::string password = net::newKey().substr(0, 8);
  // Clients send the MD5 hash of the typed password, not the password itself.
  if (!storePassword(db, player, engine::md5Hex(password))) throw std::runtime_error("no random numbers");
  return password;
}

bool hasNewerBackup(ServerDatabase& db, const Request& request) {
  constexpr std::int64_t RECENT = 7 * DAY;  // later, the player probably goes on with this device's game
  return db.number(
      R"(SELECT 1 FROM backups WHERE player = ?1 AND saved > ?2
           AND (battles > ?3 OR (battles = ?3 AND device NOT IN ('', ?4))))",
      request.player, db.now() - RECENT, request.number("battles"), request.text("device"));
}

static void addActions(Actions& actions) {
  actions.add<api::SetPassword>(setPassword).isSlow = true;
  actions.add<api::LoadGame>(loadGame).isSlow = true;
  actions.add<api::SaveGame>(saveGame).isSlow = true;
}
const Feature BACKUPS{SCHEMA, addActions};

}
