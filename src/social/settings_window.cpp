#include "social/settings_window.h"

#include <algorithm>
#include <array>

#include "kit/colours.h"
#include "kit/message_box.h"
#include "kit/tabs.h"
#include "kit/windows.h"
#include "player/player.h"
#include "social/backup_windows.h"
#include "social/friends.h"

namespace social {

using namespace engine;

namespace {
constexpr float EDGE = 13, GAP = 10, ROW_HEIGHT = 78;
constexpr Vec ICON{0, 82};
constexpr std::array TINTS = {rgb(0xFFF1BB), rgb(0xCFE8FF), rgb(0xD6F5C4), rgb(0xFFDDBE)};  // of the rows
using kit::GOLD;

struct Sound {
  const char *picture, *label;
};
constexpr std::array<Sound, 3> SOUNDS{
    {{"gui/about/sound1", "off"}, {"gui/about/sound2", "sound"}, {"gui/about/sound3", "music"}}};
}

// Some English texts of old are all capitals, which nobody reads with pleasure.
static std::string calm(std::string text) {
  const auto isSmall = [](char c) { return c >= 'a' && c <= 'z'; };
  const auto isAscii = [](char c) { return static_cast<unsigned char>(c) < 0x80; };
  if (text.empty() || !std::ranges::all_of(text, isAscii) || std::ranges::any_of(text, isSmall)) return text;
  std::transform(text.begin() + 1, text.end(), text.begin() + 1,
                 [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 'a' - 'A') : c; });
  return text;
}

std::vector<SettingsWindow::Row> SettingsWindow::offered(kit::Context& context, App& app,
                                                         const Addresses& addresses) {
  std::vector<Row> rows;
  rows.push_back(
      {"wanna_some_badges", "to_invite", [&context, &app] { app.stage().add<FriendsWindow>(context); }});
  if (context.windows.has<kit::open::RestorePurchases>())
    rows.push_back({"restore_purchases_desc", "restore_purchases",
                    [&context] { context.windows.open(kit::open::RestorePurchases{}); }});
  const auto addPage = [&](const char* text, const char* button, const std::string& address) {
    if (!address.empty())
      rows.push_back({text, button, [&app, address] { app.ports().system.openUrl(address); }});
  };
  addPage("support_desc", "contact", addresses.support);
  if (context.windows.has<kit::open::FreeCoins>())  // the server knows the games, and pays for trying them
    rows.push_back({"free_games_desc", "more2",
                    [&context, &app] { context.windows.open(kit::open::FreeCoins{}, &app.stage()); }});
  else
    addPage("free_games_desc", "more2", addresses.games);
  addPage("rate_game_desc", "rate_game", addresses.review);
  return rows;
}

bool SettingsWindow::isWide(kit::Context& context, const std::vector<Row>& rows) {
  return !rows.empty() || context.windows.has<kit::open::PromoCodes>();
}

SettingsWindow::SettingsWindow(Parent parent, kit::Context& context, net::Client& client,
                               const Addresses& addresses)
    : SettingsWindow(parent, context, client, offered(context, parent.group.app(), addresses)) {}

SettingsWindow::SettingsWindow(Parent parent, kit::Context& context, net::Client& client,
                               const std::vector<Row>& rows)
    : Popup(parent, context,
            {.frame = isWide(context, rows) ? "gui/basescene/popup-914x711" : "gui/basescene/popup-663x519",
             .title = context.texts["settings"]}),
      client(client),
      isBig(isWide(context, rows)),
      ground(isBig ? Vec{856, 536} : Vec{614, 326}),
      tile{(ground.x - 2 * EDGE - 2 * GAP) / 3, isBig ? 166.f : 200.f} {
  const float middle = frame().y / 2 - 26 - ground.y / 2;
  body().add<Picture>(isBig ? "gui/building/popup-bg" : "gui/basescene/popup-bg", ground).place({0, middle});
  for (Group** page : {&codes, &settings, &credits}) {
    *page = &body().add<Group>();
    (*page)->place({0, middle});
    (*page)->visible = page == &settings;
  }

  const float top = rows.empty() ? 0 : EDGE + tile.y / 2 - ground.y / 2, apart = tile.x + GAP;
  addSound({-apart, top});
  addSave({0, top});
  addRestore({apart, top});
  const float free = ground.y / 2 - EDGE - (top + tile.y / 2);
  const float pitch = std::min(free / float(std::max<std::size_t>(rows.size(), 1)), ROW_HEIGHT + 2 * GAP);
  for (std::size_t i = 0; i < rows.size(); ++i)
    addRow(rows[i], {0, top + tile.y / 2 + GAP / 2 + pitch * (float(i) + 0.5f)}, TINTS[i % TINTS.size()])
        .scale(std::min(pitch / ROW_HEIGHT, 1.f));
  addCredits();
  addTabs();
}

void SettingsWindow::addTabs() {
  std::vector<std::string> names{context.texts["settings"], context.texts["credits"]};
  std::vector<Group*> pages{settings, credits};
  // The store of one platform forbids codes.
  if (context.windows.has<kit::open::PromoCodes>() && app().ports().device.platform != "ios") {
    names.insert(names.begin(), context.texts["promocodes"]);
    pages.insert(pages.begin(), codes);
    context.windows.open(kit::open::PromoCodes{}, codes);
  }
  auto& tabs = body().add<kit::Tabs>(
      context, names,
      [pages](int chosen) {
        for (int i = 0; i < int(pages.size()); ++i) pages[std::size_t(i)]->visible = i == chosen;
      },
      isBig ? 240.f : 190.f);
  tabs.place({0, settings->y - ground.y / 2 + 3});
  tabs.choose(int(pages.size()) - 2);
}

// --- the three tiles

SettingsWindow::Tile SettingsWindow::addTile(Vec at, const char* picture, const char* label) {
  Group& all = settings->add<Group>();
  all.place(at);
  all.add<Picture>("gui/kit/card-bg-small", tile);
  auto& icon = all.add<Picture>(picture, ICON);
  icon.y = -tile.y * 0.13f;
  auto& text = all.add<kit::TextShadow>(calm(context.texts[label]), TextStyle{.size = 27});
  text.y = tile.y / 2 - 32;
  text.fit(tile.x - 24);
  return {all, icon, text};
}

int SettingsWindow::soundMode() const {
  if (context.player.getSetting("nosound")) return 0;
  return context.player.getSetting("nomusic") ? 1 : 2;
}

void SettingsWindow::setSoundMode(int mode) {
  std::ignore = context.player.transaction([&] {
    return context.player.setSetting("nosound", mode < 1) && context.player.setSetting("nomusic", mode < 2);
  });
}

void SettingsWindow::addSound(Vec at) {
  const Tile control = addTile(at, SOUNDS[0].picture, SOUNDS[0].label);
  const auto show = [this, control] {
    const Sound& sound = SOUNDS[std::size_t(soundMode())];
    control.picture.set(sound.picture, ICON);
    control.label.setText(context.texts[sound.label]);
  };
  show();
  control.all.onTouch([](const Touch&) { return true; });
  control.all.onTap([this, control, show](const Tap&) {
    if (soundLock.active()) return true;
    soundLock = after(300, [] {});
    control.all.to({.scale = 0.9f}, {150, 0, ease::outQuart},
                   [control] { control.all.to({.scale = 1}, {150, 0, ease::outQuart}); });
    setSoundMode((soundMode() + 2) % 3);
    show();
    return true;
  });
}

void SettingsWindow::addSave(Vec at) {
  kit::onPress(context, addTile(at, "gui/popups/save-icon", "save").all, [this] {
    if (closing()) return;
    hide();
    openSaveWindow(*parent(), context, client);
  });
}

void SettingsWindow::addRestore(Vec at) {
  kit::onPress(context, addTile(at, "gui/popups/restore-icon", "restore").all, [this] {
    if (closing()) return;
    hide();
    if (context.player.getSetting("allow_load") == 1)
      parent()->add<LoadWindow>(context, client);
    else if (context.player.getSetting("id") <= 0)  // the server hasn't been reached yet
      kit::showMessageWindow(context, app(), kit::Message::disconnect);
  });
}

// --- help, makers

Group& SettingsWindow::addRow(const Row& row, Vec at, Colour tint) {
  Group& line = settings->add<Group>();
  line.place(at);
  line.add<Picture>("gui/kit/row-bg", Vec{ground.x - 2 * EDGE, ROW_HEIGHT});
  const core::Placeholder games[] = {{"##FREE_GAMES##", context.texts["free_games_d"]}};
  line.add<kit::RichText>(
          calm(context.texts[row.text]),
          kit::RichStyle{.size = 24, .width = 540, .height = 64, .align = Align::left, .colour = tint}, games)
      .x = -125;
  line.add<kit::Button>(
          context,
          kit::plateButton(calm(context.texts[row.button]), kit::ButtonColour::green, kit::ButtonSize::small),
          row.action)
      .x = 300;
  return line;
}

void SettingsWindow::addCredits() {
  credits->scale(isBig ? 1.4f : 1);
  const auto write = [&](const char* key, Vec at, float size, Colour colour, float width) {
    auto& text = credits->add<kit::TextShadow>(context.texts[key], TextStyle{.size = size, .colour = colour});
    text.place(at);
    text.fit(width);
  };
  const auto addMakers = [&](const char* role, Vec at, std::initializer_list<const char*> names) {
    const float width = at.x == 0 ? 560 : 280;
    write(role, at, 20, GOLD, width);
    for (const char* name : names) write(name, {at.x, at.y += 26}, 25, {}, width);
  };
  addMakers("programmers", {0, -134}, {"programmers_value", "programmers_value2"});
  addMakers("modeler", {-148, -46}, {"modeler_value"});
  addMakers("translator", {148, -46}, {"translator_value"});
  addMakers("artists", {-148, 18}, {"artists_value"});
  addMakers("design", {148, 18}, {"design_value"});
  addMakers("author", {0, 82}, {"author_value"});
}

}
