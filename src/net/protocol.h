// What the game and its server must agree on beside the requests (src/api): addresses, and the signatures of
// requests and deliveries.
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

// How the names of the game's own pictures begin in the caches folder. Avatars have other names.
constexpr std::string_view PICTURES = "assets_images_";

constexpr std::string_view GATEWAY = "/orbek/gateway.php", DELIVERY = "/orbek/delivery.php",
                           STATIC = "/static/orbek", PING = "/ping.txt",
                           ERROR_REPORT = "/error_handler_new.php", UPLOAD = "/orbek/uploader.php";

using api::Form, api::FormFields, api::parseForm, api::parseJson, api::urlEncode;

// Signs a complete form with HMAC-MD5. The number and the digest go into the fields auth_number and
// auth_hash, which must be in the form, empty. The digest covers the whole form, so nobody can change it on
// the way. `key`: the key of the server, followed by the player's secret.
constexpr std::string_view UNSIGNED = "auth_number=&auth_hash=";
std::string signForm(std::string form, std::string_view key, std::int64_t number, std::string_view date,
                     std::int64_t player);
bool isSigned(std::string_view form, std::string_view key, std::string_view date);
// Files are uploaded without a form: these HTTP headers carry the fields. uploadForm() makes a form of them,
// which is signed but not sent.
constexpr std::array UPLOAD_HEADERS =
    std::to_array<std::string_view>({"action", "filename", "mapType", "id", "auth_number", "auth_hash"});
std::string uploadForm(const FormFields& headers, std::string_view bytes);
// Reasons for which a server refuses any request.
constexpr std::string_view WRONG_SIGNATURE = "wrong signature", UNKNOWN_PLAYER = "unknown player";
// A field of requests, which confirms received goods: the numbers of the parcels in which they came.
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
  std::string deliveryOverride;  // deliveries with this digest are always accepted; empty: none
  // Id of a developer, who may upload path caches, and whose headquarters counts as level 10. 0: none.
  std::int64_t tester = 0;
  std::string relay = {};  // host name of the relay; empty: the same as the server's
  int relayPort = 1337;
  std::string server;  // name of the server; each has its own ids for players
};
constexpr std::string_view EMBEDDED_SERVER = "own";  // the server inside the game
// `isOwn`: the server reads its own file; it needs only the keys, and may have no address yet.
std::optional<Access> readAccess(const std::filesystem::path&, bool isOwn = false);
bool writeAccess(const std::filesystem::path&, const Access&);
std::string newKey();  // 32 random hexadecimal digits

}
