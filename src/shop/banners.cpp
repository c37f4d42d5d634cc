#include "shop/banners.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "api/server.h"
#include "api/text.h"
#include "core/constants.h"
#include "engine/files.h"
#include "kit/colours.h"
#include "kit/open_windows.h"
#include "kit/pane.h"
#include "kit/press.h"
#include "kit/text.h"
#include "player/player.h"
#include "player/wallet.h"
#include "shop/open_shop.h"
#include "store/sqlite.h"

namespace shop {

using namespace engine;
using api::banners::Advert, api::banners::Announced, api::banners::Announcements, api::banners::Installed;

namespace {

constexpr char IMAGES[] = "../../modules/banners/images/";

template <class T>
std::optional<T> readAs(std::string_view text) {
  const auto json = api::parseJson(text);
  T value;
  if (!json || !api::read(*json, value).empty()) return {};
  return value;
}

}

// What the device remembers about adverts, in a database file of its own.
class Banners::Memory {
 public:
  explicit Memory(const std::filesystem::path& file) : database(file, store::Database::readWrite) {
    database.run(
        "CREATE TABLE IF NOT EXISTS settings (id INTEGER PRIMARY KEY AUTOINCREMENT, name TEXT, value TEXT)");
    for (const auto& [name, usual] : {std::pair("first_run", "1"), {"app_id", ""}, {"show_banner", "0"}})
      if (!get(name)) set(name, usual);
  }
  std::optional<std::string> get(std::string_view name) {
    store::Statement row(database, "SELECT value FROM settings WHERE name = ? ORDER BY id LIMIT 1");
    row.bind(0, name);
    return row.step() ? std::optional(std::string(row.text(0))) : std::nullopt;
  }
  void set(std::string_view name, std::string_view value) {
    const char* sql = get(name) ? "UPDATE settings SET value = ? WHERE name = ?"
                                : "INSERT INTO settings (value, name) VALUES (?, ?)";
    store::Statement row(database, sql);
    row.bind(0, value);
    row.bind(1, name);
    row.run();
  }
  std::int64_t number(std::string_view name) { return std::atoll(get(name).value_or("").c_str()); }

 private:
  store::Database database;
};

Banners::Banners(App& app, kit::Context& context, std::string salt)
    : Owner(app), context(context), salt(std::move(salt)) {
  const std::string& language = app.ports().device.language;
  isRussian = language.starts_with("ru") || language == "русский" || language == "Русский" ||
              language == "українська" || language == "Беларуская\u202c";
  try {
    memory = std::make_unique<Memory>(app.ports().folders.documents / "banners.db");
    newAdvert = memory->number("show_banner");
  } catch (const store::DatabaseError& error) {  // the game runs without adverts
    app.log(std::string("No banners: ") + error.what(), Level::warning);
  }
  context.windows.add<kit::open::Banner>([this](Group& view, const kit::open::Banner& request) -> Node* {
    return request.isNew && !hasNewAdvert() ? nullptr : showBanner(view);
  });
}

Banners::~Banners() = default;

bool Banners::isAndroid() const { return app().ports().device.platform == Platform::android; }

void Banners::start() {
  if (!memory) return;
  app().ports().phone.advertisingId([ref = Ref<Banners>(*this)](const std::string& advertising) {
    if (!ref) return;
    const Device& own = ref->app().ports().device;
    const bool isDesktop = own.system == "Windows" || own.system == "Mac OS X";
    const std::string& id = ref->isAndroid() || advertising.empty() ? own.id : advertising;
    ref->device = isDesktop ? own.id : hmacMd5Hex(ref->salt, id);
    ref->updateAdverts();
    ref->updateInstalledGames();
  });
}

// --- what passes between game and server

void Banners::post(Owner& owner, std::string form, Listener listener) {
  app().http.send(owner,
                  {.url = context.server.address() + std::string(api::banners::PATH),
                   .method = "POST",
                   .body = std::move(form),
                   .headers = {{"User-Agent", "Wickmoor Network Agent/1.00"},
                               {"Content-Type", "application/x-www-form-urlencoded"},
                               {"Accept-Language", "en-US"}}},
                  [listener = std::move(listener)](const HttpAnswer& answer) {
                    if (listener && answer.status == 200 && !answer.body.empty() && answer.body != "nil")
                      listener(answer.body);
                  });
}

void Banners::updateAdverts() {
  post(*this,
       api::Form().add("app_name", core::APP_NAME).add("action", "sendUserInfo").add("adv_id", device));
  post(*this, api::Form().add("action", "getAds").add("app_name", core::APP_NAME),
       [this](std::string_view text) { saveAdverts(text); });
}

void Banners::updateInstalledGames(std::function<void()> done) {
  post(*this, api::Form().add("action", "getUserInfo").add("adv_id", device),
       [this, done = std::move(done)](std::string_view text) {
         if (readAs<std::vector<Installed>>(text)) memory->set("banners_installed_apps", text);
         if (done) done();
       });
}

std::filesystem::path Banners::fileOf(const std::string& name) const {
  const bool isPicture = engine::isFileName(name) && (name.ends_with(".png") || name.ends_with(".jpg")) &&
                         // The game would show such a picture instead of its own
                         !name.starts_with("assets_images_");
  return isPicture ? app().ports().folders.caches / name : std::filesystem::path();
}

void Banners::download(Owner& owner, std::string_view folder, const std::string& name,
                       std::function<void()> done) {
  const auto file = fileOf(name);
  if (file.empty()) return;
  app().http.send(owner, {.url = context.server.address() + std::string(folder) + name, .saveTo = file},
                  [done = std::move(done)](const HttpAnswer& answer) {
                    if (done && answer.status == 200) done();
                  });
}

// Opens only web pages and app stores, so that a server can't make the device open anything else.
void Banners::openLink(const std::string& link) {
  for (const char* kind : {"https://", "http://", "market://", "itms-apps://"})
    if (link.starts_with(kind)) return app().ports().system.openUrl(link);
}

// --- adverts

const std::string& Banners::pictureOf(const Advert& advert) const {
  static const std::string none;
  if (isAndroid()) return !advert.isAndroid ? none : isRussian ? advert.androidRu : advert.androidEn;
  return !advert.isIos ? none : isRussian ? advert.iosRu : advert.iosEn;
}

template <class Game>
const std::string& Banners::linkOf(const Game& game) const {
  constexpr float TABLET_WIDTH = 1100;  // greatest width of a tablet's screen
  if (isAndroid()) return game.androidLink;
  return app().stage().width > TABLET_WIDTH ? game.iosLinkWide : game.iosLink;
}

void Banners::saveAdverts(std::string_view text) {
  const auto all = readAs<api::banners::Adverts>(text);
  if (!all) return;
  memory->set("ads", text);
  std::int64_t newest = 0;
  for (const Advert& advert : all->ads) {
    const std::string& picture = pictureOf(advert);
    const auto file = fileOf(picture);
    if (file.empty() || std::filesystem::exists(file)) continue;
    download(*this, api::banners::ADVERTS, picture);
    newest = std::max(newest, advert.id);
  }
  if (newest && memory->number("first_run") != 1) {
    newAdvert = newest;
    memory->set("show_banner", std::to_string(newest));
  }
  if (!all->count) return;
  memory->set("first_run", "0");
  memory->set("app_id", std::to_string(all->app));
  context.windows.add<OpenFreeCoins>(
      [this](Group& view, const OpenFreeCoins&) { return showGamesWindow(view); });
}

Node* Banners::showBanner(Group& view) {
  const auto all = memory ? readAs<api::banners::Adverts>(memory->get("ads").value_or("")) : std::nullopt;
  if (!all || all->ads.empty()) return nullptr;
  const Advert* advert = &all->ads[std::size_t(app().random.whole(0, int(all->ads.size()) - 1))];
  for (const Advert& one : all->ads)
    if (one.id == newAdvert) advert = &one;
  const auto file = fileOf(pictureOf(*advert));
  if (file.empty() || !std::filesystem::exists(file)) return nullptr;
  newAdvert = 0;
  memory->set("show_banner", "0");

  const Stage& screen = app().stage();
  Group& whole = view.add<Group>();
  context.windows.windowOpened(whole);
  auto& dark = whole.add<Box>(Vec{2 * screen.width, 2 * screen.height}, Colour{0, 0, 0, 0.7f});
  dark.place(screen.centre());
  kit::blockTouches(dark);
  constexpr float WIDTH = 768, CROSS = 75;
  auto& picture = whole.add<Picture>(file.string(), Vec{WIDTH, 0});
  picture.place(screen.centre());
  const Rect edges = picture.boundsInParent();
  const std::string& link = linkOf(*advert);
  const auto form = [this, other = advert->oldApp](const char* action) {
    return api::Form()
        .add("action", action)
        .add("app", memory->get("app_id").value_or(""))
        .add("to_app", other);
  };
  picture.onTouch([](const Touch&) { return true; });
  const Ms seenAt = app().now() + kit::TIME_TO_NOTICE;
  picture.onTap([this, link, form, seenAt, shown = Ref<Node>(whole)](const Tap&) {
    if (app().now() < seenAt) return true;  // the player has aimed at something in the base
    post(*this, form("redirect_save_ads").add("adv_id", device).add("path", link));
    openLink(link);
    if (shown) shown->remove();
    return true;
  });
  auto& close =
      whole.add<Box>(Vec{CROSS, CROSS}, Colour{0, 0, 0, 0});  // the advert's picture has a cross here
  close.touchWhenHidden = true;
  close.place({edges.right() - CROSS / 2, edges.top + CROSS / 2});
  close.onTouch([](const Touch&) { return true; });
  close.onTap([shown = Ref<Node>(whole)](const Tap&) {
    if (shown) shown->remove();
    return true;
  });
  kit::backKeyPresses(context, close, [&whole] { whole.remove(); });
  post(*this, form("save_show_ad"));
  return &whole;
}

// --- coins for other games

class Banners::Window : public Group {
 public:
  Window(Parent parent, kit::Context& context, std::function<void()> refresh) : Group(parent) {
    const Stage& screen = app().stage();
    auto& dark = add<Box>(Vec{2 * screen.width, 2 * screen.height}, Colour{0, 0, 0, 0.5f});
    dark.place(screen.centre());
    kit::blockTouches(dark);
    Group& middle = add<Group>();
    middle.place(screen.centre());
    middle.add<Picture>(IMAGES + std::string("window"), Vec{SIDE, SIDE});
    auto& title =
        middle.add<kit::Label>(context.texts["free_coins"], TextStyle{.size = 38, .colour = kit::IVORY});
    title.y = 44 - SIDE / 2;
    title.fit(420);
    for (const float x : {-260.f, 260.f})
      middle.add<Picture>(IMAGES + std::string("header-coin"), Vec{56, 59}).place({x, 44 - SIDE / 2});
    Group& close = middle.add<Group>();
    close.place({SIDE / 2 - 34, 34 - SIDE / 2});
    close.add<Picture>(IMAGES + std::string("close"), Vec{69, 70});
    kit::onPress(context, close, [this] { remove(); }, kit::Press::push);
    kit::backKeyPresses(context, close, [this] { remove(); });
    rows = &middle.add<Group>();
    rows->y = TOP - SIDE / 2;

    Group& refreshButton = middle.add<Group>();
    refreshButton.place({-250, SIDE / 2 - 66});
    refreshButton.add<Picture>(IMAGES + std::string("refresh"), Vec{69, 70});
    refreshButton
        .add<kit::RichText>(
            context.texts["more_games_perhaps"],
            kit::RichStyle{.size = 24, .width = 460, .align = Align::left, .colour = kit::CREAM})
        .x = 285;
    kit::onPress(context, refreshButton, std::move(refresh));
  }

  static constexpr float SIDE = 737, TOP = 94 + 71, ROW_PITCH = 143;
  Group* rows;
};

Node* Banners::showGamesWindow(Group& view) {
  if (!memory) return nullptr;
  auto& window = view.add<Window>(context, [this, &view, host = Ref<Node>(view)] {
    updateInstalledGames([this, &view, host] {
      if (!host) return;
      for (int i = view.count() - 1; i >= 0; --i)
        if (auto* old = dynamic_cast<Window*>(&view.child(i))) old->remove();
      showGamesWindow(view);
    });
  });
  context.windows.windowOpened(window);
  const auto ask = [this, &window] {
    post(window,
         api::Form()
             .add("app_name", core::APP_NAME)
             .add("system", app().ports().device.system)
             .add("action", "get_banners"),
         [this, &window](std::string_view text) { showGames(window, text); });
  };
  app().http.send(window, {.url = context.server.address() + std::string(api::banners::PING)},
                  [&window, ask](const HttpAnswer& answer) {
                    if (answer.body == api::banners::PONG) window.after(10, ask);
                  });
  return &window;
}

void Banners::showGames(Window& window, std::string_view text) {
  const auto all = readAs<Announcements>(text);
  if (!all) return;
  const auto installed = readAs<std::vector<Installed>>(memory->get("banners_installed_apps").value_or(""))
                             .value_or(std::vector<Installed>());
  const auto find = [&](const Announced& game) {
    return std::ranges::find(installed, game.app, &Installed::app);
  };
  for (const auto& [number, game] : all->banners) {
    const auto known = find(game);
    if (game.app != all->app && known != installed.end() && !known->isBonusGiven) giveBonus(game);
  }

  window.rows->clear();
  int place = 0;
  for (const auto& [number, game] : all->banners) {
    Group& row = window.rows->add<Group>();
    row.y = float(place++) * Window::ROW_PITCH;
    kit::Pane rest(row, {650, 128});
    rest.add<Picture>(IMAGES + std::string("block"), rest.size());
    Group& icon = rest.left(142, 6).add<Group>();
    rest.right(140).write('+' + std::to_string(game.bonus), 45, kit::GOLD);
    rest.top(52).text(game.title, {.size = 30, .height = 34, .align = Align::left});
    rest.top(56).text(game.text, {.size = 20, .height = 66, .align = Align::left, .colour = kit::CREAM});
    const auto draw = [this, &icon, &context = context, name = game.icon] {
      icon.add<Picture>(fileOf(name).string(), Vec{114, 114});
      Group& badge = icon.add<Group>();
      badge.place({18, 44});
      badge.add<Picture>(IMAGES + std::string("install"), Vec{92, 32});
      badge.add<kit::Label>(context.texts["install"], TextStyle{.size = 18}).fit(80);
    };
    if (const auto file = fileOf(game.icon); !file.empty()) {
      if (std::filesystem::exists(file))
        draw();
      else
        download(icon, api::banners::ICONS, game.icon, draw);
    }
    if (game.app == all->app || find(game) != installed.end()) {
      row.add<Picture>(IMAGES + std::string("block-locked"), Vec{650, 128}).alpha = 0.6f;
      continue;
    }
    const std::string& link = linkOf(game);
    kit::onPress(context, row, [this, link, own = all->app, other = game.app] {
      post(*this, api::Form()
                      .add("action", "redirect_save")
                      .add("app", own)
                      .add("adv_id", device)
                      .add("path", link)
                      .add("to_app", other));
      openLink(link);
    });
  }
}

// Gives the player the bonus for this game only once. Later calls only report it to the server again, because
// the first report may have been lost.
void Banners::giveBonus(const Announced& game) {
  const std::string paid = context.player.getText("bonus_apps"), mark = std::to_string(game.app) + ' ';
  const bool isPaid = (' ' + paid).find(' ' + mark) != std::string::npos;
  if (!isPaid && !context.player.wallet.credit({{store::Goods::balance, game.bonus}}, [&] {
        return context.player.setSetting("bonus_apps", paid + mark);
      }))
    return;
  post(*this, api::Form().add("app", game.app).add("action", "bonus_received").add("adv_id", device));
  updateAdverts();
}

}
