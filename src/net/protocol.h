// What the game and its server must agree on beside the requests themselves (src/api): addresses, and the
// digests by which they recognise each other.
#pragma once
#include <algorithm>
#include <array>
#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

#include "api/text.h"

namespace net {

constexpr std::string_view PICTURES = "assets_images_";  // how pictures are named in the caches folder

constexpr std::string_view GATEWAY = "/orbek/gateway.php", DELIVERY = "/orbek/delivery.php",
                           STATIC = "/static/orbek", PING = "/ping.txt",
                           ERROR_REPORT = "/error_handler_new.php", UPLOAD = "/orbek/uploader.php";

using api::Form, api::FormFields, api::parseForm, api::parseJson, api::urlEncode;

// A form is signed when nothing more is added to it: number and digest go into its fields auth_number and
// auth_hash, which stand there empty. The digest covers the whole form, so neither action nor parameters can
// be changed on the way. The key is the server's common one, followed by the player's secret.
constexpr std::string_view UNSIGNED = "auth_number=&auth_hash=";
std::string signForm(std::string form, std::string_view key, std::int64_t number, std::string_view date,
                     std::int64_t player);
bool isSigned(std::string_view form, std::string_view key, std::string_view date);
// A file goes to the server as it is. What a form would tell stands in these headers, and is signed as this
// form.
constexpr std::array UPLOAD_HEADERS =
    std::to_array<std::string_view>({"action", "filename", "mapType", "id", "auth_number", "auth_hash"});
std::string uploadForm(const FormFields& headers, std::string_view bytes);
// Why a server refuses whoever asks, whatever he asks for.
constexpr std::string_view WRONG_SIGNATURE = "wrong signature", UNKNOWN_PLAYER = "unknown player";
constexpr std::string_view PARCELS = "parcels";  // field of a request: numbers of goods that the game has
struct Owners {  // whom goods are for: the player, and his ids at two game services
  std::int64_t id = 0, gc = 0, gp = 0;
};
std::string deliveryHash(std::string_view key, std::string_view amounts, const Owners&);

std::string isoDate(std::int64_t localSeconds);                 // "2024-12-31"
std::optional<std::int64_t> dayOf(const std::string& isoDate);  // days since 1970; nothing: it is no date

// How a server is reached. The server writes it down as access.json; the game reads that file.
struct Access {
  std::string address;  // "http://127.0.0.1:8123", without a slash at the end
  std::string requestKey, deliveryKey;
  std::string deliveryOverride;  // taken in place of the digest of any delivery; empty: nothing is
  std::int64_t tester = 0;       // a player whose headquarters counts as fully built; 0: nobody
  std::string relay = {};        // the machine on which devices meet; empty: the server's own
  int relayPort = 1337;
  std::string server;  // its own name: players are numbered anew on each server
};
constexpr std::string_view EMBEDDED_SERVER = "own";  // the one inside the game
// `isOwn`: by the server itself, which needs only its keys and tells its address anew.
std::optional<Access> readAccess(const std::filesystem::path&, bool isOwn = false);
bool writeAccess(const std::filesystem::path&, const Access&);
std::string newKey();  // 32 hexadecimal digits that nobody can guess

}
