// Copies of players' games, and the passwords that open them. Of a password only a salted digest is kept.
#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <array>
#include <vector>

#include "server/actions.h"

namespace server {

const char* const BACKUP_TABLES = R"(
  CREATE TABLE IF NOT EXISTS passwords (player INTEGER PRIMARY KEY, salt TEXT, digest TEXT);
  CREATE TABLE IF NOT EXISTS backups (player INTEGER PRIMARY KEY, saved INT, login TEXT, gamedata TEXT);
  CREATE INDEX IF NOT EXISTS backups_login ON backups (login);
)";

namespace {

constexpr int ROUNDS = 50'000;      // slow enough for whoever tries all words, fast enough for one player
constexpr int MOST_NAMESAKES = 30;  // players may share a name; each try costs time
constexpr int MOST_GUESSES = 20, MOST_CHANGES = 20;  // an hour
constexpr std::int64_t HOUR = 3600;

using Bytes = std::array<unsigned char, 32>;

std::string hex(const Bytes& bytes) {
  std::string text;
  for (const unsigned char byte : bytes) {
    text += "0123456789abcdef"[byte >> 4];
    text += "0123456789abcdef"[byte & 15];
  }
  return text;
}

std::string digestOf(std::string_view password, const std::string& salt) {
  Bytes digest{};
  PKCS5_PBKDF2_HMAC(password.data(), int(password.size()),
                    reinterpret_cast<const unsigned char*>(salt.data()), int(salt.size()), ROUNDS,
                    EVP_sha256(), int(digest.size()), digest.data());
  return hex(digest);
}

}

json setPassword(World& world, const Request& request) {
  const std::string password(request.text("password"));
  if (password.empty() || password.size() > 200) return refused("no password");
  if (!world.pace.allows("password of " + std::to_string(request.player), MOST_CHANGES, HOUR, world.now()))
    return refused("too many new passwords");
  Bytes salt{};
  if (RAND_bytes(salt.data(), int(salt.size())) != 1) return refused("no random numbers");
  const std::string text = hex(salt);
  std::string digest;
  world.aside([&] { digest = digestOf(password, text); });
  world.run("INSERT OR REPLACE INTO passwords VALUES (?, ?, ?)", request.player, text, digest);
  return {{"result", 1}};
}

json saveGame(World& world, const Request& request) {
  if (!world.number("SELECT 1 FROM passwords WHERE player = ?", request.player))
    return refused("no password");
  const auto backup = net::parseJson(request.text("gamedata"), 8 << 20);
  if (!backup || !backup->is_object() || !backup->contains("settings")) return refused("no backup");
  world.run("INSERT OR REPLACE INTO backups VALUES (?, ?, ?, ?)", request.player, world.now(),
            request.text("username"), request.text("gamedata"));
  return {{"result", 1}};
}

// Hands over the whole account: the game, the player's number and the secret that proves it.
json loadGame(World& world, const Request& request) {
  const std::string login(request.text("login")), password(request.text("password"));
  const std::int64_t now = world.now();
  const auto allows = [&](const std::string& who, int most) {
    return world.pace.allows("guess " + who, most, HOUR, now);
  };
  if (!allows("by " + std::to_string(request.player), MOST_GUESSES) ||
      (!request.isNear() && !allows("from " + request.address, 4 * MOST_GUESSES)) ||
      !allows("at " + login, 10 * MOST_GUESSES))
    return refused("too many wrong passwords");

  struct Lock {
    std::int64_t player;
    std::string salt, digest;
  };
  std::vector<Lock> locks;
  world.each(
      "SELECT player, salt, digest FROM backups JOIN passwords USING (player) WHERE login = ? "
      "ORDER BY saved DESC LIMIT ?",
      [&](const store::Statement& row) {
        locks.push_back({row.integer(0), std::string(row.text(1)), std::string(row.text(2))});
      },
      login, MOST_NAMESAKES);
  const Lock* open = nullptr;
  world.aside([&] {
    for (const Lock& lock : locks) {
      const std::string given = digestOf(password, lock.salt);
      if (given.size() == lock.digest.size() &&
          !CRYPTO_memcmp(given.data(), lock.digest.data(), given.size())) {
        open = &lock;
        break;
      }
    }
  });
  json answer{{"result", 0}};
  if (!open) return answer;
  world.each(
      "SELECT gamedata FROM backups WHERE player = ?",
      [&](const store::Statement& row) {
        answer = {{"result", 1}, {"save_data", json::parse(row.text(0))}};
      },
      open->player);
  answer["id"] = open->player;
  answer["secret"] = giveSecret(world, open->player);
  return answer;
}

}
