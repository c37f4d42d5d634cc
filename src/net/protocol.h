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

using api::dumpJson, api::Form, api::FormFields, api::parseForm, api::parseJson, api::urlEncode;

// signForm() signs a form with HMAC-MD5. Add all fields first, also the two empty ones in UNSIGNED:
// signForm() fills them with `number` and the digest. If anybody changes the form on the way, isSigned()
// returns false. `key`: the server's requestKey, followed by the player's secret.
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
// In this field, a request lists the last parcels that the game has stored. The server then deletes these
// parcels (server/parcels.h).
constexpr std::string_view PARCELS = "parcels";
struct Owners {  // who gets the goods: the player's ids in this game and at two game services
  std::int64_t id = 0, gc = 0, gp = 0;
};
std::string deliveryHash(std::string_view key, std::string_view amounts, const Owners&);

std::string isoDate(std::int64_t localSeconds);                 // "2024-12-31"
std::optional<std::int64_t> dayOf(const std::string& isoDate);  // days since 1970; nothing: it is no date

// How to reach a server. The server writes this to access.json, and the game reads it.
struct Access {
  std::string address;  // "http://127.0.0.1:8123", without a slash at the end
  std::string requestKey, deliveryKey;
  // The game accepts any delivery with this digest. Empty: there is no such digest.
  std::string deliveryOverride;
  // Player id of a developer, or 0. On the server, this player may upload path caches and has a headquarters
  // of level 10.
  std::int64_t tester = 0;
  std::string relay = {};  // host name of the relay; empty: the same as the server's
  int relayPort = 1337;
  std::string server;  // the server's id; the game stores the player's credentials under it
  // Of the server's key for HTTPS. Empty: the certificate has to be valid for `address`.
  std::string fingerprint = {};
};
constexpr std::string_view EMBEDDED_SERVER = "own";  // Access::server if the game runs its own server
// `isOwn`: the server reads its own file. The file is then valid without an address.
std::optional<Access> readAccess(const std::filesystem::path&, bool isOwn = false);
bool writeAccess(const std::filesystem::path&, const Access&);
std::string newKey();  // 32 random hexadecimal digits

}
