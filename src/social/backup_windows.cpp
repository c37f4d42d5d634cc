#include "social/backup_windows.h"

#include "base/open_base.h"
#include "engine/files.h"
#include "kit/colours.h"
#include "kit/message_box.h"
#include "kit/overlays.h"
#include "kit/windows.h"
#include "net/protocol.h"
#include "player/device_data.h"
#include "player/player.h"
#include "social/nickname_window.h"
#include "social/small_popup.h"

namespace social {

using namespace engine;

namespace {

// Covers the game while it waits for the server. If a backup is being loaded, it would undo what the player
// does in that time. The caller removes the cover.
Ref<Group> coverScreen(App& app, kit::Context& context) {
  const Stage& stage = app.stage();
  auto& cover = app.stage().add<Group>();
  cover.place(stage.centre());
  auto& dark = cover.add<Box>(Vec{stage.width * 1.2f, stage.height * 1.2f}, Colour{0, 0, 0, 0.7f});
  dark.onTouch([](const Touch&) { return true; });
  dark.onTap([](const Tap&) { return true; });
  cover.add<kit::Spinner>(context, kit::Spinner::yellow);
  return cover;
}

// Backups need the player's id. If the server hasn't given one yet, asks for it first.
void withPlayerId(kit::Context& context, net::Client& client, std::function<void()> act) {
  if (context.player.isRegistered()) return act();
  client.account.registerUser([&context, &client, act = std::move(act),
                               cover = coverScreen(client.app(), context)](net::Outcome outcome) {
    if (cover) cover->remove();
    if (outcome == net::Outcome::value) return act();
    kit::showMessageWindow(context, client.app(), kit::Message::disconnect);
  });
}

// Adds a button that closes the window and calls `action`. On a computer, the return key does the same in the
// password, the last of the `boxes`. If the password is empty, the window stays open.
void addAction(kit::Popup& window, kit::Context& context, const char* label, const char* icon,
               std::vector<kit::InputBox*> boxes, std::function<void()> action) {
  Group& button = window.body().add<Group>();
  button.y = 164;
  button.add<Picture>("gui/popups/confirm-btn", Vec{270, 82});
  button.add<Picture>(icon, Vec{44, 44}).place({-96, -3});
  kit::write(button, context.texts[label], 28, {24, -4}, {}, 180);
  button.onTouch([boxes](const Touch& touch) {
    if (touch.phase == Touch::ended)
      for (kit::InputBox* box : boxes) box->leave();
    return false;
  });
  const auto finish = [&window, password = boxes.back(), action = std::move(action)] {
    if (window.closing() || !password->finish()) return;
    window.hide();
    action();
  };
  kit::onPress(context, button, finish);
  for (std::size_t i = 1; i < boxes.size(); ++i) boxes[i - 1]->leadTo(*boxes[i]);
  // A phone's keyboard covers the warning that another game will replace this one.
  if (window.app().ports().device.platform == Platform::desktop) boxes.back()->submitted = finish;
}

// `retry` opens the window again in which the name or the password was wrong.
void showResult(kit::Context& context, App& app, std::function<void()> retry, net::Backup::Result result,
                int edition) {
  const core::Texts& texts = context.texts;
  kit::Notice notice{.title = texts["warning"]};
  switch (result) {
    case net::Backup::saved:
      return void(kit::showMessageWindow(context, app, kit::Message::saved));
    case net::Backup::loaded:
      context.windows.open(base::ToMissions{});
      app.stage().add<kit::Hint>(context, texts["game_loaded"], kit::readingTime(texts["game_loaded"]));
      return;
    case net::Backup::serverIsAhead:
      notice.text = texts["saved_game_is_ahead"];
      break;
    case net::Backup::wrongLogin:
      notice.text = texts["wrong_auth"];
      notice.pressed = std::move(retry);
      break;
    case net::Backup::tooManyTries:
      // The server refuses all requests of banned players.
      notice.text = texts[context.player.getSetting("is_banned") == 1 ? "account_blocked" : "too_many_tries"];
      break;
    case net::Backup::otherEdition:
      notice.text = texts["other_edition"];
      notice.values = {{"##1", texts.list("editions")[std::size_t(edition - 1)]}};
      break;
    case net::Backup::diskFull:
      return;  // the launcher has shown that the disk is full
    case net::Backup::failed:
      return void(kit::showMessageWindow(context, app, kit::Message::disconnect));
  }
  kit::showNotice(context, app, std::move(notice));
}

// Covers the screen until the returned function gets the result of saving or loading, which it shows.
auto awaitResult(kit::Context& context, App& app, std::function<void()> retry = {}) {
  return [&context, &app, retry = std::move(retry), cover = coverScreen(app, context)](
             net::Backup::Result result, int edition = 0) {
    if (cover) cover->remove();
    showResult(context, app, retry, result, edition);
  };
}

}

void openSaveWindow(Group& view, kit::Context& context, net::Client& client) {
  const auto open = [&context, &client, view = Ref<Group>(view)] {
    if (view) view->add<SaveWindow>(context, client);
  };
  if (context.player.getSetting("lock_username") == 1) return open();
  withPlayerId(context, client, [&context, view = Ref<Group>(view), open] {
    const NicknameWindow::Reason reason{context.texts["name_is_login"], open};
    if (view) view->add<NicknameWindow>(context, reason).show();
  });
}

SaveWindow::SaveWindow(Parent parent, kit::Context& context, net::Client& client)
    : Popup(parent, context, {.title = context.texts["progress_save"]}) {
  kit::Pane field = addField(*this);
  // Shows the name, which the player needs to restore the game.
  kit::Pane self = field.top(104);
  self.left(126).add<Picture>("gui/avatars/" + std::to_string(context.player.getSetting("avatar")) + ".jpg",
                              Vec{84, 84});
  self = self.inside(0, 20);
  self.top(40).write(context.player.getText("username"), 34, {}, Align::left);
  self.write("ID " + std::to_string(context.player.getSetting("id")), 24, kit::GOLD, Align::left);
  const auto addNote = [&](const char* text) {
    field.bottom(24).write(context.texts[text], 20, rgb(0xFFF2BD));
  };
  if (context.player.deviceData.server == net::EMBEDDED_SERVER) addNote("saved_here");
  if (context.player.getSetting("is_password_set") == 1) addNote("password_is_set");
  auto& password = field.add<kit::InputBox>(
      context, kit::InputStyle{.placeholder = context.texts["choose_password"], .isPassword = true});
  addAction(*this, context, "save", "gui/popups/save-icon", {&password}, [&context, &client, &password] {
    client.backup.saveWithPassword(md5Hex(password.value()), awaitResult(context, client.app()));
  });
}

RestoreWindow::RestoreWindow(Parent parent, kit::Context& context, net::Client& client, std::string name)
    : Popup(parent, context, {.title = context.texts["game_restore"]}) {
  kit::Pane field = addField(*this);
  auto& login = field.top(76, 8).add<kit::InputBox>(
      context, kit::InputStyle{.placeholder = context.texts["your_login"]});
  login.setValue(std::move(name));
  auto& password = field.top(76).add<kit::InputBox>(
      context, kit::InputStyle{.placeholder = context.texts["your_password"], .isPassword = true});
  // net::Backup first saves a game that has a password.
  const char* warning =
      context.player.getSetting("is_password_set") == 1 ? "restore_info" : "restore_unsaved";
  field.text(context.texts[warning], {.size = 22, .height = 66, .colour = rgb(0xFFF2BD)});
  const auto load = [&context, &client, &login, &password] {
    const auto ask = [&context, &client, name = login.value(), digest = md5Hex(password.value())] {
      const auto retry = [&context, &client, name] {
        context.windows.currentView().add<RestoreWindow>(context, client, name);
      };
      client.backup.loadGameBackup(name, digest, awaitResult(context, client.app(), retry));
    };
    withPlayerId(context, client, ask);
  };
  addAction(*this, context, "restore_game", "gui/popups/restore-icon", {&login, &password}, load);
}

}
