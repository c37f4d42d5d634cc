#include "server/backups.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <array>
#include <charconv>
#include <vector>

#include "api/account.h"
#include "engine/files.h"
#include "player/receipts.h"
#include "server/accounts.h"
#include "server/text_filter.h"

namespace server {

constexpr const char* SCHEMA = R"(
  CREATE TABLE IF NOT EXISTS passwords (player INTEGER PRIMARY KEY, salt TEXT, digest TEXT, rounds INT DEFAULT 50000);
  CREATE TABLE IF NOT EXISTS backups (
    player INTEGER PRIMARY KEY, saved INT, login TEXT, gamedata TEXT, battles INT DEFAULT 0);
  -- Backups that were replaced by an older game; by_battles: the battles of that game.
  CREATE TABLE IF NOT EXISTS replaced_backups (
    player INTEGER PRIMARY KEY, since INT, gamedata TEXT, battles INT, by_battles INT DEFAULT 1000000000);
  -- Purchases for real money, collected from all backups: one backup lacks what other devices have bought since.
  CREATE TABLE IF NOT EXISTS paid_goods (player INT, receipt TEXT, key TEXT, goods TEXT, PRIMARY KEY (player, receipt));
  CREATE INDEX IF NOT EXISTS backups_login ON backups (login);
)";

namespace {

// Rounds of PBKDF2: slow for an attacker, fast enough for one login (40 ms). This number can be raised at any
// time, because each password is stored with its own number, and with the new one after the next login.
constexpr int ROUNDS = 200'000;
constexpr int MOST_NAMESAKES = 60, MOST_ROUNDS = 3'000'000;  // that one login checks: less than 1 s
// If a new backup has fewer battles than the old one, loadGame() still returns the old one. This ends after
// REPLACED_FOR seconds, or when the player has fought and saved PLAYED_ON more battles.
constexpr std::int64_t REPLACED_FOR = 7 * DAY, PLAYED_ON = 3;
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
  PKCS5_PBKDF2_HMAC(password.data(), int(password.size()),
                    reinterpret_cast<const unsigned char*>(salt.data()), int(salt.size()), rounds,
                    EVP_sha256(), int(digest.size()), digest.data());
  return hex(digest);
}

// Returns false if the system has no random numbers.
bool storePassword(ServerDatabase& db, std::int64_t player, std::string_view password) {
  Bytes salt{};
  if (RAND_bytes(salt.data(), int(salt.size())) != 1) return false;
  const std::string text = hex(salt);
  std::string digest;
  db.withoutLock([&] { digest = digestOf(password, text, ROUNDS); });
  db.run("INSERT OR REPLACE INTO passwords VALUES (?, ?, ?, ?)", player, text, digest, ROUNDS);
  return true;
}

api::Result<api::SetPassword> setPassword(ServerDatabase& db, std::int64_t player,
                                          const api::SetPassword& wish) {
  if (wish.password.empty()) return api::Refused{"no password"};
  if (!hasChosenName(db, player)) return api::Refused{"no chosen name"};  // the name is the login
  if (!db.rateLimiter.allows("password of " + std::to_string(player), MOST_CHANGES, HOUR, db.now()))
    return api::Refused{"too many new passwords"};
  if (!storePassword(db, player, wish.password)) return api::Refused{"no random numbers"};
  return api::Nothing{};
}

api::Result<api::SaveGame> saveGame(ServerDatabase& db, const Request& request, const api::SaveGame& game) {
  if (!db.number("SELECT 1 FROM passwords WHERE player = ?", request.player))
    return api::Refused{"no password"};
  bool isSound = false;
  json purchases;
  db.withoutLock([&] {
    const auto backup = net::parseJson(game.gamedata, api::LONGEST_BACKUP);
    isSound = backup && backup->is_object() && backup->contains("settings");
    if (isSound) purchases = player::receipts::creditedIn(*backup);
  });
  if (!isSound) return api::Refused{"no backup"};
  store::Transaction change(db.database);
  std::int64_t left =
      MOST_PURCHASES - db.number("SELECT count(*) FROM paid_goods WHERE player = ?", request.player);
  for (const json& purchase : purchases) {
    if (!purchase.is_object() || left <= 0) continue;
    const std::string receipt = purchase["receipt"], key = purchase["key"], goods = purchase["goods"];
    if (receipt.size() + key.size() + goods.size() >= LONGEST_PURCHASE) continue;
    db.run("INSERT OR IGNORE INTO paid_goods VALUES (?, ?, ?, ?)", request.player, receipt, key, goods);
    left -= db.number("SELECT changes()");
  }
  // Devices upload backups automatically, so an old phone could overwrite the player's progress. Therefore a
  // stored backup with more battles than the new one moves to replaced_backups. That table keeps one backup
  // for each player: the one with the most battles, until it expires (see REPLACED_FOR).
  const std::int64_t battles = request.number("battles");
  db.run(
      R"(INSERT OR REPLACE INTO replaced_backups
           SELECT player, ?1, gamedata, battles, ?3 FROM backups b WHERE player = ?2 AND battles > ?3
             AND NOT EXISTS (SELECT 1 FROM replaced_backups r WHERE r.player = ?2 AND r.battles > b.battles
                               AND since > ?4 AND b.battles < by_battles + ?5))",
      db.now(), request.player, battles, db.now() - REPLACED_FOR, PLAYED_ON);
  db.run("INSERT OR REPLACE INTO backups (player, saved, login, gamedata, battles) VALUES (?, ?, ?, ?, ?)",
         request.player, db.now(), request.text("username"), game.gamedata, battles);
  change.commit();
  return api::Nothing{};
}

// A backup that the typed login may mean. The login is an id or a name. Old versions also stored backups of
// players who hadn't chosen a name, so several backups may have the same login, such as "Commander". Only for
// these players does the name in the backup count: others could write any name there. If the password opens
// several backups, those of the client's edition have priority, then the highest `closeness`:
//   4  the login is the player's id
//   3  the login is the player's chosen name
//   2  the backup is the client's own
//   1  it comes from the client's device
//   0  it comes from the client's country
// If several backups are equal in edition and `closeness`, the server inside the game returns the newest.
// Other servers return none.
struct BackupCandidate {
  std::int64_t player;
  std::string salt, digest;
  int rounds;
  std::int64_t closeness;
  int edition;  // 0: the same as the client's
};

std::vector<BackupCandidate> candidatesFor(ServerDatabase& db, const Request& request,
                                           const std::string& login) {
  std::int64_t number = 0;
  std::from_chars(login.data(), login.data() + login.size(), number);
  std::vector<BackupCandidate> candidates;
  db.each(
      R"(SELECT p.id, w.salt, w.digest, w.rounds,
           CASE WHEN p.id = ?1 THEN 4
                WHEN p.is_named AND p.folded = ?2 THEN 3
                WHEN p.id = ?4 THEN 2
                ELSE p.device <> '' AND p.device = (SELECT device FROM players WHERE id = ?4) END AS closeness,
           CASE WHEN ?5 IN (0, p.party) THEN 0 ELSE p.party END AS edition
         FROM players p JOIN passwords w ON w.player = p.id JOIN backups b ON b.player = p.id
         WHERE p.id IN (SELECT ?1 UNION SELECT id FROM players WHERE folded = ?2 AND is_named
                        UNION SELECT player FROM backups JOIN players ON id = player
                                WHERE login = ?3 AND NOT is_named)
           AND NOT p.is_banned AND (closeness > 0 OR p.country IS (SELECT country FROM players WHERE id = ?4))
         ORDER BY edition > 0, closeness DESC, b.saved DESC LIMIT ?6)",
      [&](const store::Statement& row) {
        candidates.push_back({row.integer(0), std::string(row.text(1)), std::string(row.text(2)),
                              int(row.integer(3)), row.integer(4), int(row.integer(5))});
      },
      number, foldCase(login), login, request.player, request.number("game_party"), MOST_NAMESAKES);
  return candidates;
}

bool opens(std::string_view password, const BackupCandidate& candidate) {
  const std::string given = digestOf(password, candidate.salt, candidate.rounds);
  return given.size() == candidate.digest.size() &&
         !CRYPTO_memcmp(given.data(), candidate.digest.data(), given.size());
}

// The answer also contains the id and the secret of the backup's player. With these, the client continues as
// that player.
api::Result<api::LoadGame> loadGame(ServerDatabase& db, const Request& request, const api::LoadGame& wish) {
  const std::int64_t now = db.now();
  const auto allows = [&](const std::string& who, int most) {
    return db.rateLimiter.allows("guess " + who, most, HOUR, now);
  };
  const std::string name = foldCase(wish.login);
  if (!allows("by " + std::to_string(request.player), MOST_GUESSES) ||
      (!isThisMachine(request.address) && !allows("from " + request.address, 4 * MOST_GUESSES)) ||
      !allows("at " + name, 10 * MOST_GUESSES))
    return api::Refused{"too many wrong passwords"};

  const std::vector<BackupCandidate> candidates = candidatesFor(db, request, wish.login);
  std::vector<const BackupCandidate*> open;
  db.withoutLock([&] {
    int rounds = 0;
    for (const BackupCandidate& candidate : candidates) {
      if (!open.empty() &&
          (candidate.closeness < open.front()->closeness || candidate.edition != open.front()->edition))
        break;
      if ((rounds += candidate.rounds) > MOST_ROUNDS) break;
      if (opens(wish.password, candidate)) open.push_back(&candidate);
    }
  });
  api::LoadGame::Answer answer;
  if (open.empty() || (open.size() > 1 && !db.isEmbedded)) return answer;
  if (answer.edition = open.front()->edition; answer.edition) return answer;
  const std::int64_t owner = open.front()->player;
  if (const BackupCandidate& old = *open.front(); old.rounds != ROUNDS) {
    std::string digest;
    db.withoutLock([&] { digest = digestOf(wish.password, old.salt, ROUNDS); });
    db.run("UPDATE passwords SET digest = ?, rounds = ? WHERE player = ? AND digest = ?", digest, ROUNDS,
           owner, old.digest);
  }
  answer = {.result = 1, .id = owner, .secret = ensureSecret(db, owner)};
  db.each(
      R"(SELECT gamedata, battles, 1 AS is_last FROM backups WHERE player = ?1
         UNION ALL SELECT r.gamedata, r.battles, 0 FROM replaced_backups r JOIN backups b USING (player)
           WHERE player = ?1 AND since > ?2 AND b.battles < by_battles + ?3
         ORDER BY battles DESC, is_last DESC LIMIT 1)",
      [&](const store::Statement& row) { answer.saveData = row.text(0); }, owner, now - REPLACED_FOR,
      PLAYED_ON);
  db.each(
      "SELECT receipt, key, goods FROM paid_goods WHERE player = ? ORDER BY rowid DESC LIMIT ?",
      [&](const store::Statement& row) {
        answer.purchases.push_back(
            {std::string(row.text(0)), std::string(row.text(1)), std::string(row.text(2))});
      },
      owner, NEWEST_PURCHASES);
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

bool hasBackupWithMoreBattles(ServerDatabase& db, const Request& request) {
  const std::int64_t battles = request.number("battles");
  return db.number(
      R"(SELECT 1 FROM backups b LEFT JOIN replaced_backups r ON r.player = b.player AND since > ?
           AND max(b.battles, ?) < by_battles + ? WHERE b.player = ? AND max(b.battles, coalesce(r.battles, 0)) > ?)",
      db.now() - REPLACED_FOR, battles, PLAYED_ON, request.player, battles);
}

static void addActions(Actions& actions) {
  actions.add<api::SetPassword>(setPassword).isSlow = true;
  actions.add<api::LoadGame>(loadGame).isSlow = true;
  actions.add<api::SaveGame>(saveGame).isSlow = true;
}
const Feature BACKUPS{SCHEMA, addActions};

}
