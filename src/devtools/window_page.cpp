/*
 * Shows a grid of buttons, one for each entry of a table that pairs a name with a function, and
 * opens the matching window on a press or on a key event with that name. The constructor first
 * gives the player buildings and funds, because many windows need them. Each opening goes through
 * WindowPage::open(), which closes what the last entry left and then calls the entry's function.
 * That function adds a window to the page or the stage, or sends a request to `context.windows`;
 * some write sample values into the player's settings first, and these stay.
 */
#include "devtools/window_page.h"

#include <algorithm>
#include <string>
#include <vector>

#include "api/battles.h"
#include "api/text.h"
#include "base/open_base.h"
#include "base/windows/army_panel.h"
#include "base/windows/construction_menu.h"
#include "base/windows/factory_window.h"
#include "base/windows/hq_window.h"
#include "base/windows/laboratory_window.h"
#include "base/windows/limit_windows.h"
#include "base/windows/notices.h"
#include "base/windows/oil_window.h"
#include "base/windows/railway_window.h"
#include "base/windows/readiness_window.h"
#include "base/windows/trade_window.h"
#include "base/windows/unit_info.h"
#include "base/windows/warehouse_window.h"
#include "campaign/results.h"
#include "clans/growth_window.h"
#include "core/constants.h"
#include "devtools/sample_wars.h"
#include "devtools/test_funds.h"
#include "engine/app.h"
#include "home/first_buildings.h"
#include "kit/message_box.h"
#include "kit/open_windows.h"
#include "kit/overlays.h"
#include "kit/window.h"
#include "online/duel_result_window.h"
#include "player/army.h"
#include "player/generals.h"
#include "player/home_base.h"
#include "player/player.h"
#include "progress/general_screens.h"
#include "shop/adverts.h"
#include "shop/open_shop.h"
#include "shop/promo_windows.h"
#include "social/backup_windows.h"
#include "social/friends.h"
#include "social/gifts.h"
#include "social/poll_window.h"
#include "social/rating.h"
#include "social/social.h"
#include "social/translation.h"
#include "store/dictionary.h"

namespace devtools {

using kit::Context, kit::Message;
namespace open = kit::open;

namespace {

constexpr engine::Colour BUTTON_PLATE = engine::rgb(0x6b5a3c);

// `open` runs anew for each press, and the table lives until the program ends. A function here
// should therefore keep its arguments by value and take the context and the page from its
// parameters, not from captures.
struct WindowEntry {
  std::string name;
  std::function<void(Context&, Group& view)> open;
};

// A default argument can't tell the compiler the type, so a request without values names it, as in
// byRequest<open::Premium>("premium"). With a value the type is deduced, as in
// byRequest("no-money", open::NoMoney{.missing = 100}).
template <class Request>
WindowEntry byRequest(std::string name, Request request = {}) {
  return {std::move(name),
          [request](Context& context, Group& view) { context.windows.open(request, &view); }};
}

// An entry of allWindows(). It opens the window of the player's first building of this kind.
template <class Window>
WindowEntry building(std::string name, int core::Edition::* kind) {
  // `kind` points to a field of Edition and is read only when the window opens, so the building's
  // number comes from this player's edition. The cast to void lets the return leave the loop
  // without giving back the window. If the player has no such building, nothing opens.
  return {std::move(name), [kind](Context& context, Group& view) {
            const player::Player& player = context.player;
            for (const player::Building& building : player.homeBase.buildings)
              if (building.dict_building_id == player.edition.*kind)
                return void(view.add<Window>(context, building.id));
          }};
}
template <class Window>
WindowEntry building(std::string name, int dictId) {
  // For kinds whose number is a constant, the same in all editions. The type of the second
  // argument, a field or a number, picks the overload.
  return {std::move(name), [dictId](Context& context, Group& view) {
            for (const player::Building& building : context.player.homeBase.buildings)
              if (building.dict_building_id == dictId) return void(view.add<Window>(context, building.id));
          }};
}

// The arguments are copied into the entry and follow the context in the window's constructor: the
// entry "buy-units" passes TradeWindow::buy and 5.
template <class Window, class... Arguments>
WindowEntry widget(std::string name, Arguments... arguments) {
  return {std::move(name),
          [arguments...](Context& context, Group& view) { view.add<Window>(context, arguments...); }};
}

WindowEntry message(std::string name, Message kind, kit::MessageParams params = {}) {
  return {std::move(name), [kind, params](Context& context, Group& view) {
            // Gets the app and not the page, so closeAll() can't rely on finding this window among
            // the page's children.
            kit::showMessageWindow(context, view.app(), kind, params);
          }};
}

void openEnemyArmy(Context& context, Group& view) {
  // The request has no fields, so the sample army reaches the window through the player's setting,
  // which must be written before the window opens. It replaces the army that was stored there.
  const api::LastEnemy last{{.id = 27, .level = 2}, {{1, 5}, {1, 5}, {2, 12}, {3, 57}}};
  context.player.setSetting("last_enemy_army", api::textOf(last));
  context.windows.open(open::EnemyArmy{}, &view);
}

void openReadiness(Context& context, Group& view) {
  // Without a row 1 in the dictionary's table there is nothing to ask for, and no window opens.
  if (const auto* wanted = context.player.dict.h_force.find(1))
    view.app().stage().add<base::ReadinessWindow>(context, *wanted);
}

// Changes the player's data so that an offer of this kind is due, and opens the offer.
void openSpecialOffer(Context& context, Group& view, int kind) {
  constexpr int SOON = 3600;
  player::Player& player = context.player;
  const player::Time now = player.now();
  std::optional<player::Offer> offer;
  // All the triggers are set on each call, the unwanted ones to their off values, so that no trace
  // of an offer opened earlier can win in chooseOffer(). For battlesLost, the end of premium
  // becomes 0, the losses become 2 and no general is enabled.
  player.setSetting("last_special_offer", 0);
  player.setSetting("premium_end", kind == player::Offer::premiumEnds ? now + SOON : 0);
  player.setSetting("online_loses_in_row", kind == player::Offer::battlesLost ? 2 : 0);
  player.generals.generals_enabled.clear();
  // Adds only one general, the first that isn't visible: after that the list is no longer empty,
  // and the second condition fails for the rest.
  if (kind == player::Offer::generalLeaves)
    for (const store::dict::General& general : player.dict.generals)
      if (!general.isvisible && player.generals.generals_enabled.empty())
        std::ignore =
            player.generals.generals_enabled.add({.general_id = general.id, .time_end = now + SOON});
  // Kinds from premiumEnds on have to be found by chooseOffer() from the state prepared above.
  // Lower kinds are rows of the dictionary: the first row of that type is added as an offer that
  // has just begun and runs for an hour, and is then read back as the current one.
  if (kind >= player::Offer::premiumEnds) {
    offer = player.offers.chooseOffer();
  } else {
    const auto& all = player.dict.special_offer;
    const auto regular = std::ranges::find(all, kind, &store::dict::SpecialOffer::type);
    // A dictionary without an offer of this type opens no window, but the settings above have
    // already changed.
    if (regular == all.end()) return;
    std::ignore = player.offers.special_offers.add(
        {.offer_id = regular->id, .time_start = now, .time_end = now + SOON});
    offer = player.offers.getCurrentSpecialOffer();
  }
  if (offer) context.windows.open(open::SpecialOffer{.offer = *offer}, &view);
}
WindowEntry specialOffer(int kind) {
  return {"offer-" + std::to_string(kind),
          [kind](Context& context, Group& view) { openSpecialOffer(context, view, kind); }};
}

void openTicket(Context& context, Group& view) {
  view.add<shop::PromoTicketWindow>(context, player::Promo{.number = "KESTREL2026",
                                                           .target_dict_id = 1,
                                                           .prize_dict_id = 3,
                                                           .prize_number = 5,
                                                           .date = context.player.now(),
                                                           .time = 7 * core::DAY})
      .show();
}

// While the window is open, the player has 300 more units. A new player's warehouses can't hold so many.
void openExcess(Context& context, Group& view) {
  auto& units = context.player.army.units;
  // The new units copy the kind of the first one, so there has to be at least one.
  if (units.empty()) return;
  std::vector<int> extra;
  for (int i = 0; i < 300; ++i)
    extra.push_back(units.add({.dict_unit_id = units.begin()->dict_unit_id, .status = player::Unit::ready}));
  // The callback runs after this function has returned, so it owns a copy of the list of ids; the
  // units belong to the player and are held by reference. Removing by id takes away just the 300
  // added units, even if the player's other units have changed meanwhile.
  view.add<base::ExcessWindow>(context).onRemove([&units, extra] {
    for (const int id : extra) units.remove(id);
  });
}

void openGift(Context& context, Group& view) {
  const auto& gifts = context.player.tuning.gifts;
  // Needs at least three kinds of gift in the tuning, each with at least one id.
  const api::CheckPresents::Present present{.goods = {gifts[0].ids[0], gifts[1].ids[0], gifts[2].ids[0]},
                                            .sender = {"Commander Alexandra", 40}};
  view.add<social::ReceivedGiftWindow>(context, present).show();
}

void openClanGrowth(Context& context, Group& view) {
  api::ClanGrowth clan{.flag = 3, .line = 1, .points = {4, 7, 2}};
  // The two levels differ in every amount, for example 100 against 150 in the last pair, so a
  // mix-up of current and next level is visible.
  clan.level = {2, 10, {{{1, 2}, {2, 3}, {3, 100}}}};
  clan.next = {3, 15, {{{1, 3}, {2, 4}, {3, 150}}}};
  view.add<clans::GrowthWindow>(context, clan, store::Goods{store::Goods::steel, 100});
}

// The numbers agree with each other and should be changed together. Of 15 and 4 units at the
// start, 6 and 1 are lost, which leaves the 9 and 3 survivors and makes 7 losses; 14 and 3 kills
// make 17. `isWon` changes only `won`, so a defeat shows the same figures.
battle::Outcome someOutcome(bool isWon) {
  battle::Outcome outcome{.won = isWon,
                          .battleTime = 312,
                          .reached = {core::Objective::victory, core::Objective::fastVictory},
                          .newlyReached = {core::Objective::victory, core::Objective::fastVictory},
                          .survivors = {{1, 9}, {5, 3}}};
  outcome.tally = {.start = {{1, 15}, {5, 4}},
                   .losses = {{1, 6}, {5, 1}},
                   .kills = {{2, 14}, {12, 3}},
                   .armyLosses = 7,
                   .killCount = 17,
                   .unitsLost = 7};
  return outcome;
}

void openDuelResult(Context& context, Group& view, online::DuelResult::Kind kind) {
  using enum online::DuelResult::Kind;
  // The comparisons count as 1 or 0, so from 11 stars a won duel leads to 12 and a lost one to 10;
  // a drawn or open duel stays at 11.
  const online::DuelResult result{.kind = kind,
                                  .starsBefore = 11,
                                  .stars = 11 + (kind == won) - (kind == lost),
                                  .losses = {3, 12, 1},
                                  .kills = {5, 20, 2}};
  // A result with a prize needs a turn to spend, so the player gets one before the window opens.
  if (result.hasPrize()) context.player.setSetting("prize_turns", 1);
  online::showDuelResult(context, view.app(),
                         {.opponent = {.id = 5, .name = "Old Badger", .wins = 20, .avatar = 4}}, result);
}

void openPrizeWheel(Context& context, Group& view) {
  context.player.setSetting("prize_turns", 2);
  context.windows.open(open::BattlePrize{}, &view);
}

void showWatched(Context& context, Group& view, bool isRewarded) {
  // The answer comes through a callback, perhaps after the page has been closed. The Ref lets it
  // check whether the page still exists; a plain reference could point to a removed node.
  context.windows.open(shop::WatchAdvert{
      isRewarded, [&context, page = engine::Ref<Group>(view)](bool isWatched) {
        if (page) page->add<kit::Hint>(context, isWatched ? "Seen to its end" : "None is ready", 2500);
      }});
}

void openPromoCodes(Context& context, Group& view) {
  auto& window = view.app().stage().add<kit::Popup>(
      context, kit::PopupStyle{.frame = "gui/basescene/popup-914x711", .title = "PROMO CODES"});
  context.windows.open(shop::OpenPromoCodes{}, &window.body());
}

// Owns the Translator of a translation window, because the window only refers to it.
struct TranslatorOwner : Group {
  TranslatorOwner(engine::Parent parent, Context& context)
      : Group(parent), translator(app(), context, "es") {}
  social::Translator translator;
};
// Each call adds a new owner to the page. The reference is valid until that owner is removed,
// which closeAll() does together with the other children that entries have added.
social::Translator& translator(Context& context, Group& view) {
  return view.add<TranslatorOwner>(context).translator;
}

const api::Friend COMRADE{.id = 2, .name = "Commander Alexandra Konstantinopolskaya", .avatar = 7};

WindowEntry invite(std::string name, bool isOwn, bool isRewarded) {
  return {std::move(name), [isOwn, isRewarded](Context& context, Group& view) {
            social::showInvite(context, view.app(), {1, isOwn, isRewarded, COMRADE});
          }};
}

template <class Window>
WindowEntry backup(std::string name) {
  return {std::move(name), [](Context& context, Group& view) {
            // These windows need the real network client. If the context has another kind of
            // server, the cast gives null and nothing opens.
            if (auto* client = dynamic_cast<net::Client*>(&context.server))
              view.app().stage().add<Window>(context, *client);
          }};
}

const social::Addresses PAGES{.support = "https://example.org/help",
                              .review = "https://example.org/review",
                              .vk = "https://example.org/vk",
                              .fb = "https://example.org/fb"};

const std::vector<WindowEntry>& allWindows() {
  using core::Edition;
  // Built on the first call and not changed afterwards, so the page can refer to entries by their
  // index. The order is that of the buttons. Names should differ, because a key event opens the
  // first match, and a second entry of that name could be reached only by its button.
  static const std::vector<WindowEntry> all{
      building<base::HQWindow>("headquarters", &Edition::hqId),
      building<base::FactoryWindow>("factory", &Edition::tankFactoryId),
      building<base::LaboratoryWindow>("laboratory", &Edition::labId),
      building<base::OilWindow>("oil", core::OIL_RIG),
      building<base::RailwayWindow>("railway", core::RAILWAY_STATION),
      building<base::WarehouseWindow>("warehouse", core::WAREHOUSE),
      building<base::UpgradeCompletedWindow>("upgraded", core::OIL_RIG),
      widget<base::ConstructionMenu>("new-building"),
      widget<base::ArmyPanel>("army"),
      {"excess", openExcess},
      widget<base::HQLimitsWindow>("limits", 0),
      widget<base::UnitInfoWindow>("unit-info", 5),
      widget<base::TradeWindow>("buy-units", base::TradeWindow::buy, 5),
      widget<base::TradeWindow>("sell-units", base::TradeWindow::sell, 5),
      {"readiness", openReadiness},
      byRequest("medals", open::Shop{open::Shop::medals}),
      byRequest("resources", open::Shop{open::Shop::resources}),
      byRequest("no-money", open::NoMoney{.missing = 100}),
      byRequest<open::TanksOffer>("tanks-offer"),
      byRequest<open::PremiumBonuses>("premium-bonuses"),
      byRequest<open::Premium>("premium"),
      byRequest<shop::OpenFreePremium>("free-premium"),
      byRequest("more-prizes", open::MorePrizes{.prize = {store::Goods::gadget, 10, 1}}),
      byRequest<open::HQPack>("second-hq"),
      byRequest<open::SecondHQ>("hq-offer"),
      specialOffer(1),
      specialOffer(2),
      specialOffer(3),
      specialOffer(4),
      specialOffer(5),
      specialOffer(6),
      specialOffer(7),
      specialOffer(8),
      specialOffer(101),
      specialOffer(102),
      specialOffer(103),
      byRequest<open::UnitsShop>("units-shop"),
      byRequest<open::RailwayOffer>("railway-offer"),
      byRequest<shop::OpenMedalsShop>("medals-shop"),
      byRequest<shop::OpenPacksShop>("packs-shop"),
      byRequest<progress::OpenGadgetBoxes>("gadget-boxes"),
      byRequest<open::Boost>("boost"),
      {"promo-ticket", openTicket},
      {"promo-codes", openPromoCodes},
      byRequest<open::Generals>("generals"),
      byRequest<progress::OpenGadgets>("gadgets"),
      byRequest<progress::OpenGadgetShop>("gadget-shop"),
      byRequest("general-levelup", open::Promotion{1}),
      byRequest<open::BigQuests>("big-quests"),
      byRequest<open::DueEvent>("event"),
      {"clan-levelup", openClanGrowth},
      byRequest("win-bonus", open::OnlineWinBonus{50}),
      byRequest("pieces", open::BuildingParts{core::GIFT_BUILDING, 1}),
      byRequest("building-gift", open::BuildingGift{core::GIFT_BUILDING, 1, "Thank you for your help!"}),
      byRequest<open::SendGift>("buy-gift"),
      {"get-gift", openGift},
      {"battle-prize", openPrizeWheel},
      {"award", [](Context& context, Group& view) { openAward(context, view, open::Award::netplay); }},
      byRequest("online", open::OnlineWindow{open::OnlineWindow::game}),
      byRequest("clans", open::OnlineWindow{open::OnlineWindow::clans}),
      byRequest<open::AskForLogo>("clan-logo"),
      {"race", openRace},
      byRequest("cup", open::OnlineWindow{open::OnlineWindow::cup}),
      {"recruitment", openRecruitment},
      {"royal", openRoyalBattle},
      {"best", openBattleOfTheBest},
      byRequest<open::Challenges>("duels"),
      byRequest<open::Nickname>("nickname"),
      byRequest<base::ChooseAvatar>("avatar"),
      byRequest<open::Settings>("settings"),
      widget<social::FriendsWindow>("friends"),
      widget<social::InviteWindow>("invite"),
      invite("invited", false, false),
      invite("friend-medals", true, true),
      invite("friend", true, false),
      backup<social::SaveWindow>("save"),
      backup<social::RestoreWindow>("restore"),
      byRequest<open::Rate>("rate"),
      widget<social::FeedbackWindow>("feedback", PAGES, false),
      widget<social::FeedbackWindow>("feedback-short", PAGES, true),
      byRequest<open::Share>("share"),
      {"translate-request",
       [](Context& context, Group& view) {
         view.app().stage().add<social::HelpRequestWindow>(context, translator(context, view));
       }},
      {"translate",
       [](Context& context, Group& view) {
         view.app().stage().add<social::TranslateWindow>(
             context, translator(context, view),
             api::GetPhrase::Answer{{1}, 1, "The enemy has taken the railway station. Win it back!"});
       }},
      {"judge",
       [](Context& context, Group& view) {
         // The sample translation is in Spanish to match the "es" that TranslatorOwner gives to
         // its Translator.
         view.app().stage().add<social::JudgeWindow>(
             context, translator(context, view),
             api::GetAnswer::Answer{1, 1, "The enemy has taken the railway station. Win it back!",
                                    "El enemigo ha tomado la estación. ¡Recupérala!"});
       }},
      widget<social::PollWindow>(
          "poll",
          api::CheckPoll::Poll{1,
                               "Which part of the game do you play most?",
                               {{"Campaign"}, {"Battles against other players"}, {"Clans"}, {"My base"}},
                               2}),
      {"enemy-army", openEnemyArmy},
      {"victory",
       [](Context& context, Group& view) {
         campaign::showVictory(context, view.app(), {}, someOutcome(true),
                               {.medals = 2, .steel = 120, .soldiers = 30});
       }},
      {"defeat", [](Context& context,
                    Group& view) { campaign::showDefeat(context, view.app(), {}, someOutcome(false)); }},
      {"disconnect", [](Context& context, Group& view) { campaign::showDisconnect(context, view.app()); }},
      {"duel-won", [](Context& c, Group& view) { openDuelResult(c, view, online::DuelResult::won); }},
      {"duel-lost", [](Context& c, Group& view) { openDuelResult(c, view, online::DuelResult::lost); }},
      {"duel-drawn", [](Context& c, Group& view) { openDuelResult(c, view, online::DuelResult::drawn); }},
      {"duel-open", [](Context& c, Group& view) { openDuelResult(c, view, online::DuelResult::open); }},
      {"advert-reward", [](Context& c, Group& view) { showWatched(c, view, true); }},
      {"advert", [](Context& c, Group& view) { showWatched(c, view, false); }},
      byRequest<open::Banner>("banner"),
      byRequest<shop::OpenFreeCoins>("free-coins"),
      byRequest<social::SignIn>("sign-in"),
      byRequest<social::CopyProfile>("my-photo"),
      message("message-empty", Message::no_units),
      message("message-banned", Message::banned),
      message("message-strike", Message::banned_for_a_time),
      message("message-update", Message::update_required),
      message("message-quest", Message::confirm_quest, {.current_quest_name = "First steps"}),
      message("message-login", Message::wrong_login),
      message("message-player", Message::no_such_player),
      message("message-saved", Message::saved),
      message("message-full", Message::no_space),
      message("message-soldiers", Message::more_soldiers),
      message("message-network", Message::disconnect),
  };
  return all;
}

void settle(player::Player& player) {
  std::ignore = home::placeFirstBuildings(player);
  // The entries "factory" and "warehouse" open nothing without these buildings. They are added
  // only if the player has none after the first buildings were placed, so opening the page again
  // makes no duplicates.
  for (const int kind : {player.edition.tankFactoryId, core::WAREHOUSE})
    if (!player.homeBase.buildings.find(&player::Building::dict_building_id, kind))
      std::ignore = player.homeBase.buildings.add({.dict_building_id = kind});
  giveTestFunds(player);
}

}

std::vector<std::string> windowNames() {
  std::vector<std::string> names;
  for (const WindowEntry& window : allWindows()) names.push_back(window.name);
  return names;
}

WindowPage::WindowPage(engine::Parent parent, Context& context, const OpenWindows&)
    : EditorPage(parent, context) {
  settle(context.player);
  constexpr float LEFT = 90, TOP = 70, ACROSS = 162, DOWN = 52;
  constexpr float WIDE = 1366;  // a screen of this width has room for all buttons
  // The grid is laid out for a width of at least 1366 and then scaled down to the screen: 1024
  // gives a scale of about 0.75, while 1600 keeps a scale of 1. At 1366 a row has 8 buttons, from
  // x = 90 to 1224, because the next, at 1386, is past the limit of 1296. A wider stage gets more
  // columns.
  const float width = std::max(WIDE, app().stage().width);
  controls.scale(app().stage().width / width);
  Vec at{LEFT, TOP};
  for (std::size_t i = 0; i < allWindows().size(); ++i) {
    addSquare(controls, at, {154, 44}, BUTTON_PLATE, allWindows()[i].name, [this, i] { open(i); });
    at.x += ACROSS;
    if (at.x > width - 70) at = {LEFT, at.y + DOWN};
  }
  // The key is compared with an entry's whole name. Its release is reported as handled too, but
  // only the press opens the window; otherwise one key would open it twice.
  app().input.onKey(*this, [this](std::string_view key, bool isDown) {
    for (std::size_t i = 0; i < allWindows().size(); ++i)
      if (allWindows()[i].name == key) {
        if (isDown) open(i);
        return true;
      }
    return false;
  });
  // Has to stay the last step: closeAll() takes each child beyond this number for an opened
  // window. A permanent child added later would be removed with the first window.
  ownChildren = count();
}

void WindowPage::open(std::size_t number) {
  closeAll();
  allWindows()[number].open(context, *this);
}

// Windows can be in two places. On the page, everything above `ownChildren` goes, from the last
// child down. On the stage only modal windows go, because the stage also holds nodes that must
// stay. Removing a window runs its onRemove callback, which is how the units from openExcess()
// disappear again.
void WindowPage::closeAll() {
  while (count() > ownChildren) child(count() - 1).remove();
  engine::Stage& top = app().stage();
  // Goes from the last child to the first, because a removal shifts the children behind it: going
  // upwards, the loop would skip the one that moves into the free place.
  for (int i = top.count() - 1; i >= 0; --i)
    if (dynamic_cast<kit::Modal*>(&top.child(i))) top.child(i).remove();
}

}
