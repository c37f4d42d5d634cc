// What the game and its server have in common beside the requests (src/api): paths of URLs, signatures, and the
// file access.json.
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

// Downloaded pictures in the caches folder have names that begin like this. Avatars have other names.
constexpr std::string_view PICTURES = "assets_images_";

constexpr std::string_view GATEWAY = "/orbek/gateway.php", DELIVERY = "/orbek/delivery.php",
                           STATIC = "/static/orbek", PING = "/ping.txt",
                           ERROR_REPORT = "/error_handler_new.php", UPLOAD = "/orbek/uploader.php";

using api::Form, api::FormFields, api::parseForm, api::parseJson, api::urlEncode;

// signForm() signs a form with HMAC-MD5. The form must be complete and contain UNSIGNED. signForm() writes the
// number and the digest into these two empty fields. If anybody changes the form on the way, isSigned() returns
// false. `key`: the server's requestKey, followed by the player's secret.
constexpr std::string_view UNSIGNED = "auth_number=&auth_hash=";
std::string signForm(std::string form, std::string_view key, std::int64_t number, std::string_view date,
                     std::int64_t player);
bool isSigned(std::string_view form, std::string_view key, std::string_view date);
// A request that uploads a file has these HTTP headers instead of a form. For the signature, the game and the
// server make a form with uploadForm(). It contains the headers and a digest of the file.
constexpr std::array UPLOAD_HEADERS =
    std::to_array<std::string_view>({"action", "filename", "mapType", "id", "auth_number", "auth_hash"});
std::string uploadForm(const FormFields& headers, std::string_view bytes);
// Values of "refused" in answers. Requests of every kind can get such an answer.
constexpr std::string_view WRONG_SIGNATURE = "wrong signature", UNKNOWN_PLAYER = "unknown player";
// The field of requests with the numbers of the last parcels whose goods the game has stored. The server then
// deletes these parcels (server/parcels.h).
constexpr std::string_view PARCELS = "parcels";
struct Owners {  // the receiver of goods: the player's id, and their ids at two game services
  std::int64_t id = 0, gc = 0, gp = 0;
};
std::string deliveryHash(std::string_view key, std::string_view amounts, const Owners&);

std::string isoDate(std::int64_t localSeconds);                 // "2024-12-31"
std::optional<std::int64_t> dayOf(const std::string& isoDate);  // days since 1970; nothing: it is no date

// How to reach a server. The server writes this to access.json, and the game reads it.
struct Access {
  std::string address;  // "http://127.0.0.1:8123", without a slash at the end
  std::string requestKey, deliveryKey;
  std::string deliveryOverride;  // the game also accepts this digest, for any delivery; empty: none
  // Player id of a developer, or 0. The developer may upload path caches. The game tells the server that the
  // developer's headquarters has level 10.
  std::int64_t tester = 0;
  std::string relay = {};  // host name of the relay; empty: the same as the server's
  int relayPort = 1337;
  std::string server;  // identifies the server: a player has another id on each server
};
constexpr std::string_view EMBEDDED_SERVER = "own";  // Access::server of the server inside the game
// `isOwn`: the server reads its own file; it needs only the keys, and may have no address yet.
std::optional<Access> readAccess(const std::filesystem::path&, bool isOwn = false);
bool writeAccess(const std::filesystem::path&, const Access&);
std::string newKey();  // 32 random hexadecimal digits

}
