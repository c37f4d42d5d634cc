#include "base/scene/arrival.h"

#include <algorithm>

#include "api/battles.h"
#include "api/server.h"
#include "api/text.h"
#include "api/tournaments.h"
#include "base/windows/limit_windows.h"
#include "core/constants.h"
#include "core/tuning.h"
#include "kit/message_box.h"
#include "kit/open_windows.h"
#include "player/generals.h"
#include "player/home_base.h"
#include "player/offers.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace base {

using player::Player;
namespace windows = kit::open;

namespace {

// When a window is due, and how it is opened. If open() returns false, the next window in the list is checked.
struct Moment {
  bool (*isDue)(Site&);
  bool (*open)(Site&);
  bool isLight = false;  // a new promo code can be shown after this window
};

template <class Window>
bool show(Site& site, const Window& window = {}) {
  return site.context.windows.open(window, &site.view) != nullptr;
}

std::int64_t visits(const player::Player& player) { return player.getSetting("base_scene_counter"); }
std::string mark(const player::Player& player) {
  return std::to_string(player.getSetting("current_mission")) + '-';
}
bool isNow(const std::vector<int>& missions, const std::string& seen, const player::Player& player) {
  return std::ranges::find(missions, player.getSetting("current_mission")) != missions.end() &&
         seen.find(mark(player)) == std::string::npos;
}

// Whether the player has lost three online battles since the game last offered an opponent's army for sale.
// Before the first offer, counts from the first arrival in the base after a defeat.
bool hasLostAgain(player::Player& player) {
  const std::int64_t losses = player.getSetting("online_loses");
  if (losses > 0 && player.getSetting("last_enemy_army_counter") == 0)
    player.setSetting("last_enemy_army_counter", losses);
  if (losses < player.getSetting("last_enemy_army_counter") + 3) return false;
  api::LastEnemy enemy;
  return api::read(player.getText("last_enemy_army"), enemy).empty() && !enemy.units.empty();
}

bool isAskedToTranslate(const player::Player& player) {
  constexpr int EVERY = 21;  // visits
  return player.getSetting("ask_rosetta_last") < visits(player) &&
         (player.getSetting("ask_rosetta") == 1 || visits(player) % EVERY == 0);
}

// The rental of the general who led the army has ended. Tells who commands now, and leads to the other generals.
bool nameNewCommander(Site& site) {
  kit::Context& context = site.context;
  player::Generals& generals = site.player.generals;
  generals.isCommanderNew = false;
  const store::dict::General& now = site.player.dict.generals[generals.currentGeneral()->dict_general_id];
  kit::showNotice(context, site.view.app(),
                  {.title = now.name.text,
                   .text = context.texts["in_command"],
                   .button = context.texts["generals"],
                   .avatar = now.pic,
                   .pressed = [&context] { context.windows.open(windows::Generals{}); },
                   .isSurprise = true});
  return true;
}

constexpr Moment NEWS[] = {
    {[](Site& s) { return s.player.getSetting("rated") == 3; },
     [](Site& s) { return show<windows::Rate>(s); }},
    {[](Site& s) { return isAskedToTranslate(s.player); },
     [](Site& s) {
       return show<windows::Translate>(s) && s.player.setSetting("ask_rosetta_last", visits(s.player));
     }},
    {[](Site& s) { return hasLostAgain(s.player); },
     [](Site& s) {
       return show<windows::EnemyArmy>(s) &&
              s.player.setSetting("last_enemy_army_counter", s.player.getSetting("online_loses"));
     }},
    // The player still has unused turns of the prize wheel.
    {[](Site& s) { return s.player.getSetting("prize_turns") > 0; },
     [](Site& s) { return show<windows::BattlePrize>(s); }},
    {[](Site& s) { return s.player.getSetting("net_reward") > 0; },
     [](Site& s) {
       const std::optional<int> steel = s.economy.takeVictorySteel();
       return steel && show(s, windows::OnlineWinBonus{*steel});
     }},
    {[](Site&) { return true; }, [](Site& s) { return show<windows::Invites>(s); }},
    {[](Site&) { return true; },
     [](Site& s) {
       const int promoted = s.player.generals.updateCurrentGeneral();
       return promoted && show(s, windows::Promotion{promoted});
     }},
    {[](Site& s) { return s.player.generals.isCommanderNew && s.player.generals.currentGeneral(); },
     nameNewCommander},
    {[](Site& s) { return s.player.getSetting("show_pieces") > 0; },
     [](Site& s) {
       return show(s, windows::BuildingParts{int(s.player.getSetting("show_pieces")), 1}) &&
              s.player.setSetting("show_pieces", 0);
     }},
    {[](Site& s) { return !s.context.inbox.gifts.empty(); },
     [](Site& s) {
       const kit::Inbox::Gift gift = s.context.inbox.gifts.front();
       if (!show(s, windows::BuildingGift{gift.building, gift.parts, gift.text})) return false;
       s.context.inbox.gifts.clear();
       return true;
     }},
    {[](Site& s) {
       return s.player.getSetting("last_share") + 5 < s.player.getSetting("wins") &&
              !s.player.getSetting("is_locked") && s.context.texts.language == "ru";
     },
     [](Site& s) {
       return show<windows::Share>(s) && s.player.setSetting("last_share", s.player.getSetting("wins"));
     }},
    {[](Site& s) { return s.context.inbox.goToScene == "duel"; },
     [](Site& s) {
       if (!show<windows::Challenges>(s)) return false;
       s.context.inbox.goToScene.clear();
       return true;
     }},
    {[](Site& s) { return s.player.getSetting("clan_id") > 0 && s.player.getSetting("upclan") > 0; },
     [](Site& s) { return show<windows::ClanSpoils>(s); }},
    {[](Site& s) { return s.player.getSetting("new_poll") == 1; },
     [](Site& s) { return show<windows::Poll>(s); }},
    {[](Site&) { return true; }, [](Site& s) { return show<windows::DueEvent>(s); }},
    {[](Site& s) { return s.player.homeBase.warehouseSpace().free < 0; },
     [](Site& s) {
       s.view.add<ExcessWindow>(s.context);
       return true;
     }},
};

// If the player takes part in the cup, plans a push notification for the start of the cup or of its next stage.
// Does so only once in each run of the game.
void remindOfTournament(Site& site) {
  using api::CupState;
  const player::Player& player = site.player;
  const auto state = player.getSetting("tournament_active"),
             left = player.getSetting("tournament_start") - player.now();
  if (player.getSetting("tournament_participation") != CupState::takesPart || left <= 0) return;
  const char* text = nullptr;
  if (state == CupState::open || state == CupState::closed) text = "tournament_begin";
  if ((state == CupState::running || state == CupState::lastStage) && player.getSetting("opponent_id") == 0)
    text = "start_next_stage";
  if (text && site.context.inbox.reminders.insert(kit::Reminder::cup).second)
    site.context.server.remind(left, site.context.texts[text]);
}

constexpr int RAILWAY_EVERY = 10, OLD_BANNER_EVERY = 10;  // visits to the base

constexpr Moment OFFERS[] = {
    {[](Site& s) {
       return s.player.getSetting("show_tanks_offer") == 1 && s.player.getSetting("current_mission") > 1;
     },
     [](Site& s) { return show<windows::TanksOffer>(s) && s.player.setSetting("show_tanks_offer", 0); }},
    {[](Site& s) {
       return isNow(s.player.tuning.tanks_offer_missions, s.player.getText("tanks_offer"), s.player);
     },
     [](Site& s) {
       return show<windows::TanksOffer>(s) &&
              s.player.setSetting("tanks_offer", s.player.getText("tanks_offer") + mark(s.player));
     }},
    {[](Site& s) {
       return s.player.getSetting("premium_end") == 0 &&
              visits(s.player) % s.player.tuning.premium_bonuses_repeat == 0;
     },
     [](Site& s) { return show<windows::PremiumBonuses>(s); }},
    {[](Site& s) {
       const auto offer = s.player.offers.chooseOffer();
       // Because of the inbox, no offer is shown twice while the game runs. Because of the setting, the last
       // offer isn't shown again if the game restarts within an hour.
       return offer && s.player.getSetting("special_offer_showed") != offer->type &&
              !s.context.inbox.seenOffers.contains(offer->type);
     },
     [](Site& s) {
       const auto offer = s.player.offers.chooseOffer();
       return offer && show(s, windows::SpecialOffer{.offer = *offer}) &&
              s.context.inbox.seenOffers.insert(offer->type).second &&
              s.player.setSetting("special_offer_showed", offer->type);
     },
     true},
    {[](Site& s) { return s.economy.trackCount() == 1 && visits(s.player) % RAILWAY_EVERY == 0; },
     [](Site& s) { return show<windows::RailwayOffer>(s); }, true},
    {[](Site& s) {
       return s.player.homeBase.count(s.player.edition.hqId) == 1 &&
              isNow(s.player.tuning.hq_offer_missions, s.player.getText("hq_offer"), s.player);
     },
     [](Site& s) {
       return show<windows::HQPack>(s) &&
              s.player.setSetting("hq_offer", s.player.getText("hq_offer") + mark(s.player));
     }},
    {[](Site& s) { return s.player.getSetting("ads_disabled") == 0; },
     [](Site& s) { return show(s, windows::Banner{.isNew = visits(s.player) % OLD_BANNER_EVERY != 5}); }},
};

}

void greetWithNews(Site& site, std::function<void()> over, std::size_t next) {
  site.context.windows.whenFree(site.view, [&site, over = std::move(over), next]() mutable {
    while (next < std::size(NEWS)) {
      const Moment& moment = NEWS[next++];
      if (moment.isDue(site) && moment.open(site)) return greetWithNews(site, std::move(over), next);
    }
    remindOfTournament(site);
    if (over) over();
  });
}

void greetWithOffer(Site& site, bool isFromBattle, bool isBusy) {
  player::Player& player = site.player;
  if (!isFromBattle && !isBusy && player.getSetting("battles") > 0)
    for (const Moment& moment : OFFERS)
      if (moment.isDue(site) && moment.open(site)) {
        isBusy = !moment.isLight;
        break;
      }
  show(site, windows::PromoTicket{.isQuiet = isBusy});
  show(site, windows::ReceiveGift{});
  if ((visits(player) + 1) % player.tuning.tanks_offer_repeat == 0) player.setSetting("show_tanks_offer", 1);
}

}
