// Adverts for other games of the operator. Players who install such a game get coins. These requests aren't
// signed, so that the other games can send them, too.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "api/fields.h"

namespace api::banners {

constexpr std::string_view PATH = "/banner/get_banners.php", PING = "/wickmoor/ping.txt", PONG = "pong",
                           ADVERTS = "/static/ads/", ICONS = "/static/banners/";

struct Advert {
  std::int64_t id = 0, oldApp = 0;                 // oldApp: id of the advertised game
  int isAndroid = 0, isIos = 0;                    // "ios" in a name: for all devices except Android
  std::string androidRu, androidEn, iosRu, iosEn;  // file names of pictures
  std::string androidLink, iosLink, iosLinkWide;
};
inline void fields(Fields& f, Advert& a) {
  f("id", a.id, 1)("old_app_id", a.oldApp, 0);
  f.maybe("android", a.isAndroid, 0, 1).maybe("ios", a.isIos, 0, 1);
  f.maybe("android_image_ru", a.androidRu).maybe("android_image_en", a.androidEn);
  f.maybe("ios_image_ru", a.iosRu).maybe("ios_image_en", a.iosEn);
  f.maybe("android_link", a.androidLink, 1000).maybe("ios_link", a.iosLink, 1000);
  f.maybe("ios_link_wide", a.iosLinkWide, 1000);
}

struct Adverts {
  int count = 0;
  std::int64_t app = 0;  // id of the game that sent the request; 0: the server doesn't know that game
  std::vector<Advert> ads;
};
inline void fields(Fields& f, Adverts& a) {
  f("cnt", a.count, 0, 100)("app_id", a.app, 0)("ads", a.ads, 100);
}

struct Announced {  // a game in the window "Free coins"; players who install the game get coins
  std::int64_t app = 0;
  std::string title, text, icon, iosLink, iosLinkWide, androidLink;
  int bonus = 0;
};
inline void fields(Fields& f, Announced& a) {
  f("app_id", a.app, 1)("title", a.title)("text", a.text, 500)("bonus", a.bonus, 0, 100'000);
  f.maybe("image", a.icon).maybe("ios_link", a.iosLink, 1000).maybe("ios_link_wide", a.iosLinkWide, 1000);
  f.maybe("android_link", a.androidLink, 1000);
}

struct Announcements {
  int count = 0;
  std::int64_t app = 0;
  std::map<int, Announced> banners;  // key: place in the window "Free coins", from 1
};
inline void fields(Fields& f, Announcements& a) {
  f("qnt", a.count, 0, 100)("your_app_id", a.app, 0)("banners", a.banners, 100);
}

struct Installed {  // a game of the operator that is installed on the player's device
  std::int64_t app = 0;
  int isBonusGiven = 0;
};
inline void fields(Fields& f, Installed& i) { f("app", i.app, 1)("bonus_given", i.isBonusGiven, 0, 1); }

}
