// Adverts for other games of the operator. Players see them, and get coins for installing such a game.
#pragma once
#include <filesystem>
#include <string>

#include "server/database.h"

namespace server {

// Reads an advert from the JSON file `page`. The pictures lie beside it, and are copied to the folder `data`:
//   {"app": "Harbour Chess", "title": "...", "text": "...", "bonus": 50, "active": 1,
//    "icon": "icon.png", "picture": "advert.png", "picture_ru": "...",
//    "link": "https://...", "android": "https://..."}
// `app` is the name by which the other game identifies itself to the server. An advert with the same `app` is
// replaced. Returns an error message, or an empty text.
std::string addBanner(ServerDatabase&, const std::filesystem::path& page, const std::filesystem::path& data);
std::string bannerResults(ServerDatabase&);

// Answers a request to api::banners::PATH. Returns an empty text if the request needs no answer or is refused.
std::string answerBanner(ServerDatabase&, const net::FormFields&, const std::string& address);

}
