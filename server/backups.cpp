// Copies of players' games, and the passwords that open them. Of a password only a salted digest is kept.
#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <array>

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
  const auto password = request.text("password");
  if (password.empty() || password.size() > 200) return refused("no password");
  Bytes salt{};
  if (RAND_bytes(salt.data(), int(salt.size())) != 1) return refused("no random numbers");
  const std::string text = hex(salt);
  world.run("INSERT OR REPLACE INTO passwords VALUES (?, ?, ?)", request.player, text,
            digestOf(password, text));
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

json loadGame(World& world, const Request& request) {
  json answer{{"result", 0}};
  const auto password = request.text("password");
  world.each(
      "SELECT salt, digest, gamedata FROM backups JOIN passwords USING (player) WHERE login = ? "
      "ORDER BY saved DESC LIMIT ?",
      [&](const store::Statement& row) {
        if (answer["result"] == 1) return;
        const std::string given = digestOf(password, std::string(row.text(0)));
        if (given.size() != row.text(1).size() ||
            CRYPTO_memcmp(given.data(), row.text(1).data(), given.size()))
          return;
        answer = {{"result", 1}, {"save_data", json::parse(row.text(2))}};
      },
      request.text("login"), MOST_NAMESAKES);
  return answer;
}

}
