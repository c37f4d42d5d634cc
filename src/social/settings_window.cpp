#include "social/settings_window.h"

#include <algorithm>
#include <array>

#include "kit/colours.h"
#include "kit/message_box.h"
#include "kit/tabs.h"
#include "kit/windows.h"
#include "net/protocol.h"
#include "player/device_data.h"
#include "player/player.h"
#include "shop/open_shop.h"
#include "social/backup_windows.h"
#include "social/friends.h"

namespace social {

using namespace engine;

namespace {
constexpr float EDGE = 13, GAP = 10, ROW_HEIGHT = 78;
constexpr Vec GROUND{856, 536};  // the area below the tabs; its middle is the origin of each page
constexpr Vec ICON{0, 82};
// The texts of the rows have these colours in turn.
constexpr std::array TINTS = {rgb(0xFFF1BB), rgb(0xCFE8FF), rgb(0xD6F5C4), rgb(0xFFDDBE)};
using kit::GOLD, kit::Pane;

struct Sound {
  const char *picture, *label;
};
constexpr std::array<Sound, 3> SOUNDS{
    {{"gui/about/sound1", "off"}, {"gui/about/sound2", "sound"}, {"gui/about/sound3", "music"}}};
}

// Changes "RESTORE" to "Restore". A text with small letters or accents stays as it is.
static std::string inSmallLetters(std::string text) {
  const auto isSmall = [](char c) { return c >= 'a' && c <= 'z'; };
  const auto isAscii = [](char c) { return static_cast<unsigned char>(c) < 0x80; };
  if (text.empty() || !std::ranges::all_of(text, isAscii) || std::ranges::any_of(text, isSmall)) return text;
  std::transform(text.begin() + 1, text.end(), text.begin() + 1,
                 [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 'a' - 'A') : c; });
  return text;
}

std::vector<SettingsWindow::Row> SettingsWindow::buttonRows(kit::Context& context, App& app,
                                                            const Addresses& addresses) {
  std::vector<Row> rows;
  if (context.player.deviceData.server != net::EMBEDDED_SERVER)  // that server has no other players
    rows.push_back(
        {"friendslist", "to_invite", [&context, &app] { app.stage().add<FriendsWindow>(context); }});
  if (context.windows.has<shop::RestorePurchases>())
    rows.push_back({"restore_purchases_desc", "restore_purchases",
                    [&context] { context.windows.open(shop::RestorePurchases{}); }});
  const auto addPage = [&](const char* text, const char* button, const std::string& address) {
    if (!address.empty())
      rows.push_back({text, button, [&app, address] { app.ports().system.openUrl(address); }});
  };
  addPage("support_desc", "contact", addresses.support);
  if (context.windows.has<shop::OpenFreeCoins>())  // players get coins for installing other games
    rows.push_back({"free_games_desc", "more2",
                    [&context, &app] { context.windows.open(shop::OpenFreeCoins{}, &app.stage()); }});
  else
    addPage("free_games_desc", "more2", addresses.games);
  addPage("rate_game_desc", "rate_game", addresses.review);
  return rows;
}

SettingsWindow::SettingsWindow(Parent parent, kit::Context& context, net::Client& client,
                               const Addresses& addresses)
    : Popup(parent, context, {.frame = "gui/basescene/popup-914x711", .title = context.texts["settings"]}),
      client(client) {
  const float middle = frame().y / 2 - 26 - GROUND.y / 2;
  body().add<Picture>("gui/building/popup-bg", GROUND).place({0, middle});
  for (Group** page : {&codes, &settings, &credits}) {
    *page = &body().add<Group>();
    (*page)->place({0, middle});
    (*page)->visible = page == &settings;
  }

  Pane rest = Pane(*settings, GROUND).inside(EDGE, EDGE), tiles = rest.top(166, GAP / 2);
  const float width = (rest.width() - 2 * GAP) / 3;
  addSound(tiles.left(width, GAP));
  addSave(tiles.left(width, GAP));
  addRestore(tiles);
  const std::vector<Row> rows = buttonRows(context, app(), addresses);
  const float pitch = std::min(rest.height() / float(rows.size()), ROW_HEIGHT + 2 * GAP);
  for (std::size_t i = 0; i < rows.size(); ++i)
    addRow(rows[i], rest.top(pitch).add<Group>(), TINTS[i % TINTS.size()])
        .scale(std::min(pitch / ROW_HEIGHT, 1.f));
  addCredits();
  addTabs();
}

void SettingsWindow::addTabs() {
  std::vector<std::string> names{context.texts["settings"], context.texts["credits"]};
  std::vector<Group*> pages{settings, credits};
  // There are no promo codes on iOS, because its store forbids them.
  if (context.windows.has<shop::OpenPromoCodes>() && app().ports().device.platform != Platform::ios) {
    names.insert(names.begin(), context.texts["promocodes"]);
    pages.insert(pages.begin(), codes);
    context.windows.open(shop::OpenPromoCodes{}, codes);
  }
  auto& tabs = body().add<kit::Tabs>(
      context, names,
      [pages](int chosen) {
        for (int i = 0; i < int(pages.size()); ++i) pages[std::size_t(i)]->visible = i == chosen;
      },
      240);
  tabs.place({0, settings->y - GROUND.y / 2 + 3});
  tabs.choose(int(pages.size()) - 2);
}

// --- the three tiles

SettingsWindow::Tile SettingsWindow::addTile(const Pane& where, const char* picture, const char* label) {
  Group& all = where.add<Group>();
  all.add<Picture>("gui/kit/card-bg-small", where.size());
  Pane rest = Pane(all, where.size()).inside(12, 10);
  auto& text = rest.bottom(44).write(inSmallLetters(context.texts[label]), 27);
  return {all, rest.add<Picture>(picture, ICON), text};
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

void SettingsWindow::addSound(const Pane& where) {
  const Tile control = addTile(where, SOUNDS[0].picture, SOUNDS[0].label);
  const auto show = [this, control] {
    const Sound& sound = SOUNDS[std::size_t(soundMode())];
    control.picture.set(sound.picture, ICON);
    control.label.setText(context.texts[sound.label]);
  };
  show();
  control.group.onTouch([](const Touch&) { return true; });
  control.group.onTap([this, control, show](const Tap&) {
    if (soundLock.active()) return true;
    soundLock = after(300, [] {});
    control.group.to({.scale = 0.9f}, {150, 0, ease::outQuart},
                     [control] { control.group.to({.scale = 1}, {150, 0, ease::outQuart}); });
    setSoundMode((soundMode() + 2) % 3);
    show();
    return true;
  });
}

void SettingsWindow::addSave(const Pane& where) {
  kit::onPress(context, addTile(where, "gui/popups/save-icon", "save").group, [this] {
    if (closing()) return;
    hide();
    openSaveWindow(*parent(), context, client);
  });
}

void SettingsWindow::addRestore(const Pane& where) {
  kit::onPress(context, addTile(where, "gui/popups/restore-icon", "restore").group, [this] {
    if (closing()) return;
    hide();
    if (context.player.getSetting("allow_load") == 1)
      parent()->add<RestoreWindow>(context, client);
    else if (!context.player.isRegistered())
      kit::showMessageWindow(context, app(), kit::Message::disconnect);
  });
}

// --- help, makers

Group& SettingsWindow::addRow(const Row& row, Group& line, Colour tint) {
  Pane rest(line, {GROUND.x - 2 * EDGE, ROW_HEIGHT});
  rest.add<Picture>("gui/kit/row-bg", rest.size());
  rest.right(230).add<kit::Button>(context,
                                   kit::plateButton(inSmallLetters(context.texts[row.button]),
                                                    kit::ButtonColour::green, kit::ButtonSize::small),
                                   row.action);
  const core::Placeholder games[] = {{"##FREE_GAMES##", context.texts["free_games_d"]}};
  rest.inside(20).text(inSmallLetters(context.texts[row.text]),
                       {.size = 24, .align = Align::left, .colour = tint}, games);
  return line;
}

void SettingsWindow::addCredits() {
  credits->scale(1.4f);
  const auto addMakers = [this](Pane place, const char* role, std::initializer_list<const char*> names) {
    place.top(26).write(context.texts[role], 20, GOLD);
    for (const char* name : names) place.top(26).write(context.texts[name], 25);
  };
  Pane rest(*credits, {576, 294});
  addMakers(rest.top(88), "programmers", {"programmers_value", "programmers_value2"});
  Pane second = rest.top(64), third = rest.top(64);
  addMakers(second.left(280, 16), "modeler", {"modeler_value"});
  addMakers(second, "translator", {"translator_value"});
  addMakers(third.left(280, 16), "artists", {"artists_value"});
  addMakers(third, "design", {"design_value"});
  addMakers(rest, "author", {"author_value"});
}

}
