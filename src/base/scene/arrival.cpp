#include "base/scene/arrival.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "core/constants.h"

namespace base {

using data::Data;
namespace windows = kit::open;

namespace {

// When a window is due, and how it is opened; false: nobody owns such a window yet.
struct Moment {
  bool (*isDue)(Site&);
  bool (*open)(Site&);
  bool isLight = false;  // another window may still follow it
};

template <class Window>
bool show(Site& site, const Window& window = {}) {
  engine::Node* shown = site.context.windows.open(window, &site.view);
  if (shown) site.greetings.push_back(*shown);
  return shown != nullptr;
}

std::int64_t visits(const Data& data) { return data.getSetting("base_scene_counter"); }
std::string mark(const Data& data) { return std::to_string(data.getSetting("current_mission")) + '-'; }
bool isNow(const std::vector<int>& missions, const std::string& seen, const Data& data) {
  return std::ranges::find(missions, data.getSetting("current_mission")) != missions.end() &&
         seen.find(mark(data)) == std::string::npos;
}

bool hasLostAgain(Data& data) {  // three more online battles since he was last shown who beat him
  const std::int64_t losses = data.getSetting("online_loses");
  if (losses > 0 && data.getSetting("last_enemy_army_counter") == 0)
    data.setSetting("last_enemy_army_counter", losses);
  if (losses < data.getSetting("last_enemy_army_counter") + 3) return false;
  const nlohmann::json enemy = data.settings.getJson("last_enemy_army");
  return enemy.is_object() && enemy.contains("general") && enemy.contains("units");
}

bool isAskedToTranslate(const Data& data) {
  constexpr int EVERY = 21;  // visits
  return data.getSetting("ask_rosetta_last") < visits(data) &&
         (data.getSetting("ask_rosetta") == 1 || visits(data) % EVERY == 0);
}

constexpr Moment NEWS[] = {
    {[](Site& s) { return s.data.getSetting("rated") == 3; }, [](Site& s) { return show<windows::Rate>(s); }},
    {[](Site& s) { return isAskedToTranslate(s.data); },
     [](Site& s) {
       return show<windows::Translate>(s) && s.data.setSetting("ask_rosetta_last", visits(s.data));
     }},
    {[](Site& s) { return hasLostAgain(s.data); },
     [](Site& s) {
       return show<windows::EnemyArmy>(s) &&
              s.data.setSetting("last_enemy_army_counter", s.data.getSetting("online_loses"));
     }},
    {[](Site& s) { return s.data.getSetting("net_reward") == 1; },
     [](Site& s) { return show<windows::OnlineWinBonus>(s) && s.data.setSetting("net_reward", 0); }},
    {[](Site&) { return true; }, [](Site& s) { return show<windows::Invites>(s); }},
    {[](Site&) { return true; },
     [](Site& s) {
       const int promoted = s.data.checkGeneralLevelup();
       return promoted && show(s, windows::GeneralLevelup{promoted});
     }},
    {[](Site& s) { return s.data.getSetting("show_pieces") > 0; },
     [](Site& s) {
       return show(s, windows::PiecesReward{int(s.data.getSetting("show_pieces")), 1}) &&
              s.data.setSetting("show_pieces", 0);
     }},
    {[](Site& s) { return !s.context.inbox.gifts.empty(); },
     [](Site& s) {
       const kit::Inbox::Gift gift = s.context.inbox.gifts.front();
       if (!show(s, windows::TesterReward{gift.building, gift.text})) return false;
       s.context.inbox.gifts.clear();
       return true;
     }},
    {[](Site& s) {
       return s.data.getSetting("last_share") + 5 < s.data.getSetting("wins") &&
              !s.data.getSetting("is_locked") && s.context.texts.lang == "ru";
     },
     [](Site& s) {
       return show<windows::Share>(s) && s.data.setSetting("last_share", s.data.getSetting("wins"));
     }},
    {[](Site& s) { return s.context.inbox.goToScene == "duel"; },
     [](Site& s) {
       if (!show<windows::Duels>(s)) return false;
       s.context.inbox.goToScene.clear();
       return true;
     }},
    {[](Site& s) { return s.data.getSetting("clan_id") > 0 && s.data.getSetting("upclan") == 1; },
     [](Site& s) { return show<windows::ClanLevelup>(s); }},
    {[](Site& s) { return s.data.getSetting("new_poll") == 1; },
     [](Site& s) { return show<windows::Poll>(s); }},
    {[](Site&) { return true; }, [](Site& s) { return show<windows::DueEvent>(s); }},
    {[](Site& s) {
       return s.data.getWarehouseLimit().free < 0 && s.data.getSetting("id") > core::WAREHOUSE_LIMIT_USERID;
     },
     [](Site& s) { return show<windows::WarehouseExcess>(s); }},
};

// Once a run, whoever takes part is told when his tournament or its next stage will begin.
void remindOfTournament(Site& site) {
  const Data& data = site.data;
  const auto state = data.getSetting("tournament_active"),
             left = data.getSetting("tournament_start") - data.now();
  if (data.getSetting("tournament_participation") != 2 || left <= 0) return;
  const char* text = nullptr;
  if (state == 1 || state == 2) text = "tournament_begin";
  if ((state == 3 || state == 4) && data.getSetting("opponent_id") == 0) text = "start_next_stage";
  if (text && site.context.vars.insert("tournament_start_notif").second)
    site.context.server.remind(left, site.context.texts[text]);
}

constexpr int RAILWAY_EVERY = 10;

constexpr Moment OFFERS[] = {
    {[](Site& s) {
       return s.data.getSetting("show_tanks_offer") == 1 && s.data.getSetting("current_mission") > 1;
     },
     [](Site& s) { return show<windows::TanksOffer>(s) && s.data.setSetting("show_tanks_offer", 0); }},
    {[](Site& s) { return isNow(s.data.tuning.tanks_offer_missions, s.data.getText("tanks_offer"), s.data); },
     [](Site& s) {
       return show<windows::TanksOffer>(s) &&
              s.data.setSetting("tanks_offer", s.data.getText("tanks_offer") + mark(s.data));
     }},
    {[](Site& s) {
       return s.data.getSetting("premium_end") == 0 &&
              visits(s.data) % s.data.tuning.premium_bonuses_repeat == 0;
     },
     [](Site& s) { return show<windows::PremiumBonuses>(s); }},
    {[](Site& s) {
       const auto offer = s.data.defineSpecialOffer(false);
       return offer && s.data.getSetting("special_offer_showed") != offer->type;
     },
     [](Site& s) {
       const auto offer = s.data.defineSpecialOffer(false);
       return offer && show(s, windows::SpecialOffer{.offer = *offer}) &&
              s.data.setSetting("special_offer_showed", offer->type);
     },
     true},
    {[](Site& s) { return s.economy.trackCount() == 1 && visits(s.data) % RAILWAY_EVERY == 0; },
     [](Site& s) { return show<windows::RailwayOffer>(s); }, true},
    {[](Site& s) {
       return std::ranges::count(s.data.buildings, s.data.edition.hqId, &data::Building::dict_building_id) ==
                  1 &&
              isNow(s.data.tuning.hq_offer_missions, s.data.getText("hq_offer"), s.data);
     },
     [](Site& s) {
       return show<windows::AdditionalHQ>(s) &&
              s.data.setSetting("hq_offer", s.data.getText("hq_offer") + mark(s.data));
     }},
};

}

void greetWithNews(Site& site) {
  for (const Moment& moment : NEWS)
    if (moment.isDue(site)) moment.open(site);
  remindOfTournament(site);
}

void greetWithOffer(Site& site, const OpenBase& entry, bool hasSeenLesson) {
  Data& data = site.data;
  bool isBusy = hasSeenLesson;
  if (entry.showNetwork || entry.showClans) {
    isBusy = true;
    show(site, windows::OnlineWindow{.tab = entry.showClans ? 2 : 1});
  } else if (!entry.isFromBattle && !hasSeenLesson) {
    for (const Moment& moment : OFFERS)
      if (moment.isDue(site) && moment.open(site)) {
        isBusy = !moment.isLight;
        break;
      }
  }
  show(site, windows::PromoTicket{.isQuiet = isBusy});
  show(site, windows::GiftsReceive{});
  if ((visits(data) + 1) % data.tuning.tanks_offer_repeat == 0) data.setSetting("show_tanks_offer", 1);
}

}
