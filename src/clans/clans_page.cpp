#include "clans/clans_page.h"

#include "api/server.h"
#include "clans/page_widgets.h"
#include "core/tuning.h"
#include "kit/animations.h"
#include "kit/message_box.h"
#include "kit/press.h"

namespace clans {

using namespace engine;

namespace {

constexpr Ms PAGE_PERIOD = 10'000;
constexpr float BAND = 158, SEAM = 8;  // height of the page's top row, and the gap below it

}

ClansPage::ClansPage(Parent parent, kit::Context& context, online::OnlineWindow& window, Founding& founder)
    : Page(parent), context(context), window(window) {
  addTitle();
  Pane right = columns(*this), across = Pane(right).top(BAND), left = right.left(COLUMN, COLUMN_GAP),
       lower = right;
  board = &left.top(BAND, SEAM).add<WarBoard>(context, Vec{COLUMN, BAND}, [this] {
    this->window.chooseArmy({.kind = api::BattleKind::clanWar});
  });
  chat = &left.add<Chat>(context, left.size());
  ratings = &right.add<ClanLeaderboard>(context, right.size(), [this](api::ClanPlace clan) {
    // In the ratings of the week, `clan` has only this week's wins. But `board` shows the wins of all time.
    const auto ever = std::ranges::find(latestRatings->total, clan.clan, &api::ClanPlace::clan);
    if (ever != latestRatings->total.end()) clan.wins = ever->wins;
    open(clan);
  });
  card = &across.add<ClanCard>(context, across.size());
  lower.top(BAND, SEAM);
  members = &lower.add<MembersList>(context, lower.size(), [this] { loadMembers(); });
  founding = &right.add<FoundingForm>(
      context, founder, right.size(), [this] { show(list); },
      [this, price = founder.price()](const std::string& name, std::function<void()> yes) {
        kit::askToPay(this->context, app(),
                      {.title = this->context.texts["create_clan"],
                       .goods = '@' + name + '@',
                       .price = price,
                       .agreed = [page = Ref<ClansPage>(*this), yes = std::move(yes)] {
                         if (page) page->confirmLeaving(yes);
                       }});
      });
  show(list);
  chat->open(0);
  every(PAGE_PERIOD, [this](int) { poll(); });
  listen<store::SettingChanged>([this](const store::SettingChanged& changed) {
    if (changed.is("clan_id") || changed.is("clan_id_temp") || changed.isText("username")) reload();
  });
}

void ClansPage::addTitle() {
  const auto addButton = [&](const char* sign, Vec size, float x, std::function<void()> pressed) {
    Group& button = add<Group>();
    button.place({x, TITLE});
    button.add<Picture>("gui/kit/btn-round-green", Vec{58, 60});
    button.add<Picture>(sign, size).y = -1;
    kit::onPress(context, button, std::move(pressed), kit::Press::push);
    return &button;
  };
  // The x of the buttons on the left. They cover a star in the window's picture.
  constexpr float CORNER = -SIDE - COLUMN / 2 + 92;
  backButton = addButton("gui/kit/arrow-left", {32, 32}, CORNER, [this] { show(list); });
  searchButton = addButton("gui/popups/vk-search-btn", {40, 41}, CORNER, [this] { search(); });
  newClanButton = addButton("gui/kit/plus", {32, 32}, SIDE + COLUMN / 2 - 92, [this] { show(form); });
  title = &write(*this, "", 30, {-130, TITLE}, CREAM, 400);
  // Counts down to the start of the next war or, during a war, to its end.
  timer = &add<kit::CountdownPlate>(
      context,
      [this] {
        timer->visible = false;
        context.server.invalidate<api::GetCurrentWarInfo, api::GetClanRatings, api::GetClanPrizes>();
        war.reset();
        board->wait();
        ratings->wait();
        show(list);
        after(1000, [this] { loadAll(); });
      },
      0, kit::CountdownPlate::inHours);
  timer->place({152, TITLE});
  timer->visible = false;
}

void ClansPage::show(State newState) {
  state = newState;
  if (state == list) shownClan.reset();
  const bool isClan = state == own || state == other;
  backButton->visible = state != list;
  searchButton->visible = state == list;
  newClanButton->visible = state != form;
  board->visible = state != own;
  ratings->visible = state == list;
  card->visible = members->visible = isClan;
  founding->visible = state == form;
  showWar();
  if (state != form) chat->open(state == own ? userClan() : 0);
}

void ClansPage::showWar() {
  if (state == other && shownClan)
    board->showWins(*shownClan);
  else if (war)
    board->show(*war);
}

void ClansPage::load() {
  // If an answer is still missing, the list needs it when the player goes back there.
  if (state == list || !war || !latestRatings) loadAll();
  loadMembers();
}

void ClansPage::loadAll() {
  loadWar();
  loadOwn();
  loadRatings();
}

// Called regularly, because other players may ask to join the player's clan, or answer the player's own
// request.
void ClansPage::poll() {
  if (!visible) return;
  if (state == own) {
    context.server.invalidate<api::GetClanFullInfo>();
    return loadMembers();
  }
  if (context.player.getSetting("clan_id_temp") > 0) context.server.updateMyData();
}

// Called when the player's clan or their request to join a clan has changed.
void ClansPage::reload() {
  if (reloading.active()) return;
  reloading = after(0, [this] {  // reloads only once if several settings change together
    context.server.invalidate<api::GetClanFullInfo>();
    loadAll();
    if (state == own || state == other) open(api::ClanPlace(*shownClan));
  });
}

void ClansPage::loadWar() {
  context.server.ask(*this, api::GetCurrentWarInfo{},
                     [this](const api::Result<api::GetCurrentWarInfo>& answer) {
                       if (!answer) {
                         if (!war) board->fail();
                         return;
                       }
                       // If the timer ends a little too early, the server still gives the old answer. Then
                       // the timer starts again.
                       const bool isNew = !timer->visible || war->isRunning != answer->isRunning;
                       war = *answer;
                       showWar();
                       this->window.awardsMayWait();
                       if (!isNew) return;
                       title->setText(context.texts[war->isRunning ? "clan_war_end" : "clan_war_begin"]);
                       timer->visible = true;
                       timer->redBelow = war->isRunning ? war->end : 0;
                       timer->start(war->isRunning ? std::max<std::int64_t>(war->end, 1) : war->start);
                     });
}

void ClansPage::loadRatings() {
  context.server.ask(*this, api::GetClanRatings{}, [this](const api::Result<api::GetClanRatings>& answer) {
    if (!answer) return ratings->fail();
    latestRatings = *answer;
    ratings->show(*latestRatings, ownClan);
  });
}

void ClansPage::loadOwn() {
  if (userClan() <= 0) return ownClan.reset();
  context.server.ask(*this, api::GetClanFullInfo{userClan()},
                     [this](const api::Result<api::GetClanFullInfo>& clan) {
                       if (clan) keepOwn(*clan);
                     });
}

// Remembers the player's clan. `ratings` shows it even if the server's ratings don't contain it.
void ClansPage::keepOwn(const api::GetClanFullInfo::Answer& clan) {
  ownClan = api::ClanPlace{.clan = clan.id, .name = clan.name, .flag = clan.growth.flag};
  ownClan->members = int(std::ranges::count_if(
      clan.members, [](const auto& member) { return member.id > 0 && !member.isPending; }));
  if (!clan.members.empty())
    ownClan->leader = {clan.members.front().id, clan.members.front().name, clan.members.front().flag};
  if (latestRatings) ratings->show(*latestRatings, ownClan);
}

void ClansPage::open(const api::ClanPlace& clan) {
  shownClan = clan;
  members->wait();
  const bool isOwn = clan.clan == userClan();
  if (isOwn) {
    context.server.invalidate<api::GetClanFullInfo>();  // there may be new requests to join
    card->showOwn(clan);
  } else {
    card->showOther(clan, [this] { join(); });
    // The button lies where the list showed its first clan. A second tap on that clan mustn't join it.
    kit::ignoreRepeatedTaps(app(), kit::TIME_TO_NOTICE);
    card->allowJoin(context.player.getSetting("clan_id_temp") != clan.clan);
  }
  show(isOwn ? own : other);
  loadMembers();
}

void ClansPage::loadMembers() {
  if (!shownClan) return;
  context.server.ask(*this, api::GetClanFullInfo{shownClan->clan},
                     [this, requestedClan = shownClan->clan](const api::Result<api::GetClanFullInfo>& clan) {
                       if (!shownClan || shownClan->clan != requestedClan)
                         return;                                       // `requestedClan` isn't open any more
                       if (clan.outcome() == api::Outcome::refused) {  // its last member has left
                         context.server.invalidate<api::GetClanRatings>();
                         return this->window.renew(online::Tab::clans);
                       }
                       if (!clan) return members->fail();
                       members->show(*clan);
                       if (state != own) return;
                       const auto id = context.player.getSetting("id");
                       // If the player isn't in their clan's list any more, the stored `clan_id` is outdated.
                       if (!std::ranges::count(clan->members, id, &api::Member::id))
                         context.server.updateMyData();
                       card->showGrowth(*clan);
                       this->window.markClans(*clan);
                       keepOwn(*clan);
                     });
}

void ClansPage::confirmLeaving(std::function<void()> leave) {
  if (userClan() <= 0) return leave();
  const bool isLast = ownClan && ownClan->members == 1;  // a clan without members is deleted
  confirm(*this, context, context.texts[isLast ? "leave_clan_last" : "leave_clan"],
          ownClan ? ownClan->name : "", std::move(leave));
}

void ClansPage::join() {
  confirmLeaving([this] {
    if (shownClan) sendJoin();
  });
}

// Asks the server to let the player join the opened clan. The server refuses if the clan is full.
void ClansPage::sendJoin() {
  card->allowJoin(false);
  context.server.ask(
      *this, api::ChangeClanNew{shownClan->clan}, [this](const api::Result<api::ChangeClanNew>& answer) {
        const bool isYes = answer && answer->isYes();
        card->allowJoin(!isYes);
        if (!answer.isHeard()) return void(kit::showMessageWindow(context, app(), kit::Message::disconnect));
        if (!isYes) {
          loadMembers();  // the list was out of date
          return void(kit::showNotice(
              context, app(),
              {.title = context.texts["information"], .text = context.texts["clan_overflowed"]}));
        }
        context.player.setSetting("join_notification", 0);  // this clan hasn't been reminded yet
        members->wait();
        // The new data tell whether the player is a member now or has to wait until the clan accepts them.
        context.server.updateMyData([self = Ref<ClansPage>(*this)](api::Outcome) {
          if (self) self->reload();
        });
      });
}

void ClansPage::search() {
  auto& box = app().stage().add<kit::Window>(
      context, kit::WindowStyle{.kind = kit::WindowKind::info, .title = context.texts["search_clan"]});
  write(box.body(), context.texts["input_clan_name"], 27, {0, -76}, CREAM, 460);
  auto& name = box.body().add<kit::InputBox>(context, kit::InputStyle{.limit = 20});
  name.y = -14;
  const auto seek = [self = Ref<ClansPage>(*this), &box, &name] {  // the box may outlive the page
    if (self) self->searchFor(box, name);
  };
  box.body().add<kit::Button>(context, kit::plateButton(context.texts["search"]), seek).y = 118;
  name.submitted = seek;
  box.show();
}

void ClansPage::searchFor(kit::Window& box, kit::InputBox& name) {
  if (!name.finish()) return;
  auto& cover = box.body().add<Group>();
  kit::blockTouches(cover.add<Box>(Vec{520, 300}, rgb(0, 0.6f), 10));
  auto& clock = cover.add<kit::Spinner>(context);
  context.server.ask(
      box, api::FindClan{name.value()},
      [self = Ref<ClansPage>(*this), &box, &name, &cover, &clock](const api::Result<api::FindClan>& clan) {
        if (clan && clan->result > 0 && clan->clan) {
          box.hide();
          if (self) self->open(*clan->clan);
          return;
        }
        if (clan) {
          cover.remove();
          return kit::flutter(name, 400, 2);  // the server has answered that no clan has this name
        }
        clock.giveUp(440);
        cover.after(2000, [&cover] { cover.remove(); });
      });
}

}
