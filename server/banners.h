// Other games of whoever runs the server: he names them, players see them and get coins for installing one.
#pragma once
#include <filesystem>
#include <string>

#include "server/database.h"

namespace server {

// The page beside the pictures that it names:
//   {"app": "Harbour Chess", "title": "...", "text": "...", "bonus": 50, "active": 1,
//    "icon": "icon.png", "picture": "advert.png", "picture_ru": "...",
//    "link": "https://...", "android": "https://..."}
// `app` is the name by which that game tells the server of itself. One of the same name replaces the last.
// The answer says what is wrong; empty: players will see it.
std::string addBanner(ServerDatabase&, const std::filesystem::path& page, const std::filesystem::path& data);
std::string bannerResults(ServerDatabase&);

// What a game asks without being anybody's. Empty: there is nothing to say.
std::string answerBanner(ServerDatabase&, const net::FormFields&, const std::string& address);

}
