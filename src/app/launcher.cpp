#include "app/launcher.h"

#include <algorithm>
#include <array>
#include <utility>

#include "base/news.h"
#include "base/open_base.h"
#include "battlefield/open_battle.h"
#include "campaign/open_campaign.h"
#include "kit/message_box.h"
#include "kit/sounds.h"
#include "online/open_duel.h"
#include "player/generals.h"
#include "player/player.h"
#include "player/wallet.h"

namespace app {

namespace {
using core::DAY, core::HOUR;
constexpr int ERROR_RESET_VER = 2;
constexpr std::int64_t EVENING = 19 * HOUR, MONTH = 30 * DAY;
// Generals that were sold in old versions, and are rented now.
constexpr std::array GENERALS_OF_OLD = {14, 30, 31, 32};
constexpr int HOURS_FOR_THEM = 120'000;
}

Launcher::Launcher(engine::App& app, kit::Context& context, net::Client& client,
                   const kit::Payments& payments)
    : Owner(app), context(context), player(context.player), client(client), payments(payments) {}

void Launcher::start() {
  const engine::Device& device = app().ports().device;
  app().log("Hello " + device.system + ' ' + device.model + ' ' + device.version + ", player " +
            std::to_string(player.getSetting("id")));
  app().ports().phone.stayAwake(true);
  // Takes the back and menu keys when no window has used them. They never close the game.
  app().input.onKey(*this, [](std::string_view key, bool) { return key == "back" || key == "menu"; });
  followWindowState();
  followMusicSetting();
  backUpAtHome();
  listenForWarnings();
  migrate();
  report();
  remind();
  listen<store::SettingChanged>([this](const store::SettingChanged& changed) {
    if (changed.is("id")) remind();  // the server has registered the player
  });
}

void Launcher::followWindowState() {
  // When a phone suspends the game during a campaign battle, the battle waits for the player. At other times
  // the game ends, unless a store's payment window is open: that suspends the game, too.
  listen<engine::Suspended>([this](const engine::Suspended&) {
    player.keepCopy();  // files seldom get damaged while the game runs, so this copy usually lacks nothing
    if (!payments.isBuying() && !app().scenes.at<battlefield::OpenBattle>()) app().quit();
  });
  // While a desktop's window is hidden, the game continues, because the base and other players go on. Only a
  // campaign battle is suspended. Outside of battles the music pauses, except during the search for an
  // opponent.
  listen<engine::WindowHidden>([this](const engine::WindowHidden&) {
    hidden.cancel();  // a maximised window in full screen is hidden twice, and shown once
    hidden = eachFrame([this, &scenes = app().scenes](engine::Ms) {
      const bool isFighting = scenes.at<battlefield::OpenBattle>() || scenes.at<online::OpenDuel>();
      if (isFighting && std::exchange(musicRests, false)) context.sounds.playMusic();
      if (!isFighting && (context.sounds.isPlayingTracks() || scenes.at<campaign::OpenMissions>())) {
        musicRests = true;
        context.sounds.stopMusic();
      }
      if (scenes.at<battlefield::OpenBattle>()) app().feed({.kind = engine::InputEvent::suspend});
    });
  });
  listen<engine::WindowShown>([this](const engine::WindowShown&) {
    const bool hasOwn = app().scenes.at<campaign::OpenMissions>();
    if (std::exchange(musicRests, false) && !hasOwn) context.sounds.playMusic();
    hidden.cancel();
    app().feed({.kind = engine::InputEvent::resume});
  });
}

void Launcher::followMusicSetting() {
  listen<store::SettingChanged>([this](const store::SettingChanged& changed) {
    if (!changed.is("nomusic")) return;
    if (changed.value == 1)
      context.sounds.stopMusic();
    else
      context.sounds.playMusic();
  });
}

void Launcher::backUpAtHome() {
  listen<base::ArrivedHome>([this](const base::ArrivedHome&) {
    player.keepCopy();
    client.updateMyData();  // also makes the daily backup
    tellOfDamage();
  });
  // After the player has loaded a saved game, the game makes it by itself. Then another window may be open.
  listen<net::FirstBackup>([this](const net::FirstBackup&) {
    base::whenHome(*this, context, [this] { kit::showMessageWindow(context, app(), kit::Message::saved); });
  });
}

void Launcher::listenForWarnings() {
  listen<store::DiskFull>([this](const store::DiskFull&) {
    constexpr engine::Ms PATIENCE = 60'000;  // ms; while the disk is full, every save sends DiskFull
    if (diskFullShown.active()) return;
    diskFullShown = after(PATIENCE, [] {});
    kit::showNotice(context, app(), {.title = context.texts["warning"], .text = context.texts["disk_full"]});
  });
  listen<net::WrongClock>([this](const net::WrongClock&) {
    kit::showNotice(context, app(), {.title = context.texts["warning"], .text = context.texts["wrong_date"]});
  });
}

// If the saved game was damaged, tells the player, who may have a newer backup.
void Launcher::tellOfDamage() {
  if (player.wasDamaged() && !std::exchange(isDamageTold, true))
    kit::showNotice(context, app(),
                    {.title = context.texts["game_restore"], .text = context.texts["game_damaged"]});
}

std::vector<std::int64_t> Launcher::reminders(std::int64_t localSeconds) {
  const std::int64_t sinceMidnight = localSeconds % DAY / 60 * 60;  // rounded down to a minute
  const std::int64_t first = EVENING - sinceMidnight + (sinceMidnight < EVENING ? 0 : DAY);
  std::vector<std::int64_t> times;
  for (int day = 0; day < 7; ++day) times.push_back(day * DAY + first);
  times.push_back(MONTH + first);
  return times;
}

void Launcher::remind() {
  client.ask(*this, api::ClearUserNotifications{}, [this](const auto& isCleared) {
    if (!isCleared) return;
    const std::int64_t now = player.now(), zone = player.zone(now);
    std::vector<std::int64_t> times = reminders(now + zone);
    for (std::int64_t& time : times) time += zone - player.zone(now + time);  // summer time may begin or end
    client.account.remind(times, context.texts["daily_nots"]);
  });
}

void Launcher::report() {
  if (player.isRegistered())
    client.send(api::Launch{});
  else
    client.account.registerUser();
  client.deliveries.checkDelivery();
  client.deliveries.checkGifts([this](const net::Deliveries::Gift& gift) {
    context.inbox.gifts.push_back({gift.building, gift.parts, gift.text});
  });
  client.connection.pingSpeed();

  const engine::Device& device = app().ports().device;
  app().ports().phone.pushId([this](const std::string& token) {
    if (!token.empty()) player.setSetting("push_token", token);
  });
  app().ports().phone.onPush([ref = engine::Ref<Launcher>(*this)](const auto& fields) {
    if (!ref) return;
    const auto scene = fields.find("goToScene"), type = fields.find("type");
    if (scene != fields.end()) ref->context.inbox.goToScene = scene->second;
    // The player has opened a notification of the phone itself, so the game plans its reminders anew.
    if (type != fields.end() && type->second == "local") ref->remind();
  });
  after(5000, [this, &device] {
    if (!player.getSetting("referer_received")) client.account.sendReferer(device.referrer);
  });
  after(6000, [this, &device] {
    if (!device.launchUrl.empty()) player.setSetting("open_app_url", device.launchUrl);
    if (player.getSetting("adid_received")) return;
    app().ports().phone.advertisingId([ref = engine::Ref<Launcher>(*this)](const std::string& advertising) {
      if (ref) ref->client.account.sendAdID(advertising);
    });
  });
}

void Launcher::migrate() {
  // Changes that can't be saved now are made at the next start.
  if (player.getSetting("activate_old_generals") < 2) {
    std::ignore = player.transaction([this] {
      for (const int general : GENERALS_OF_OLD)
        if (player.generals.generals.find(&player::General::dict_general_id, general) &&
            !player.wallet.credit({{player::Goods::general, HOURS_FOR_THEM, general}}))
          return false;
      return player.setSetting("activate_old_generals", 2);
    });
  }
  if (player.getSetting("last_army_reset") < 1)
    std::ignore = player.transaction([this] {
      return player.setSetting("last_net_army", "[]") && player.setSetting("last_army_reset", 1);
    });
  if (player.getSetting("http_error_reset_ver") != ERROR_RESET_VER)
    std::ignore = player.transaction([this] {
      return player.setSetting("http_error", 0) && player.setSetting("http_error_reset_ver", ERROR_RESET_VER);
    });
}

}
