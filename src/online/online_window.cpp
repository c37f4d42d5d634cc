#include "online/online_window.h"

#include "api/server.h"
#include "core/lessons.h"
#include "kit/loading_screen.h"
#include "kit/open_windows.h"
#include "kit/overlays.h"
#include "kit/tutor.h"
#include "player/lessons.h"
#include "player/player.h"

namespace online {

using namespace engine;

OnlineWindow::OnlineWindow(Parent parent, kit::Context& context, const Pages& pages, Tab first)
    : Window(parent, context, {.kind = kit::WindowKind::big_empty}), pages(pages), current(first) {
  tabs = &body().add<TabColumn>(context, [this](Tab tab) { choose(tab); });
  tabs->x = 30 - frame().x / 2;
  tabs->y = 14;
  tabs->toBack();  // the frame covers their edge
  tabs->countdownEnded = [this] { renewAll(); };
  // On narrow screens, the frame and the tabs move right, because the tabs need room on the left.
  const float out = TabColumn::WIDTH - 4 + frame().x / 2, half = app().stage().width / 2;
  body().x = std::clamp(out - half, 0.f, std::max(0.f, half - frame().x / 2));

  const auto is = [&](Tab tab) { return bool(pages[std::size_t(tab)]); };
  for (const Tab tab : {Tab::clans, Tab::cup}) tabs->setActive(tab, is(tab));
  // Disabled until the server says that these wars are on.
  for (const Tab tab : {Tab::clanWar, Tab::leadersWar}) tabs->setActive(tab, false);
  updateTabs();
  if (!is(first)) current = Tab::game;
  choose(std::exchange(current, Tab(TABS)));
  context.server.updateMyData([self = Ref<OnlineWindow>(*this)](api::Outcome) {
    if (self) self->updateTabs();
  });
  askAboutEvents();
  listen<store::SettingChanged>([this](const store::SettingChanged& changed) {
    if (!changed.is("clan_id") || changed.value == changed.old) return;
    askAboutEvents();  // which battles are possible depends on the player's clan
    renew(Tab::leadersWar);
  });
  listen<kit::NoServerAnswer>([this](const kit::NoServerAnswer&) {
    constexpr Ms RETRY_AFTER = 8000;
    if (retry.active()) return;
    retry = after(RETRY_AFTER, [this] {
      retry = {};
      if (current < Tab(TABS) && built[std::size_t(current)]) built[std::size_t(current)]->load();
      askAboutEvents();
    });
  });
  onWindow([this](kit::WindowEvent event) {
    if (event == kit::WindowEvent::showingEnded) teach();
  });
}

void OnlineWindow::choose(Tab tab) {
  if (tab == current) return;
  current = tab;
  tabs->choose(tab);
  for (Page* page : built)
    if (page) page->visible = false;
  Page*& page = built[std::size_t(tab)];
  if (!page) page = &pages[std::size_t(tab)](body(), *this);
  page->visible = true;
  page->load();
}

void OnlineWindow::renew(Tab tab) {
  if (Page* old = std::exchange(built[std::size_t(tab)], nullptr)) old->remove();
  if (tab == Tab::cup) markCup();
  if (tab == current) choose(std::exchange(current, Tab(TABS)));
}

// Asks the server about the wars and the cup, and updates their tabs.
void OnlineWindow::askAboutEvents() {
  using namespace api;
  const player::Player& player = context.player;
  const std::int64_t clan = player.getSetting("clan_id");
  const auto is = [this](Tab tab) { return bool(pages[std::size_t(tab)]); };
  if (is(Tab::clanWar)) {
    context.server.ask(*this, GetClanPrizes{clan > 0 ? std::optional(clan) : std::nullopt},
                       [this](const Result<GetClanPrizes>& race) {
                         tabs->setActive(Tab::clanWar, race && !race->prizes.empty() && !race->clans.empty());
                       });
    context.server.ask(*this, GetCurrentWarInfo{}, [this](const Result<GetCurrentWarInfo>& war) {
      tabs->countDown(Tab::clanWar, war && war->isRunning ? war->end : 0);
      if (war && !war->isRunning && war->start == 1) renewAll();  // from the cache; the war has begun since
    });
  }
  if (is(Tab::cup)) {
    const std::int64_t state = player.getSetting("tournament_active");
    markCup();
    if (state > CupState::open)
      context.server.ask(*this, GetTournamentInfo{}, [this](const Result<GetTournamentInfo>& cup) {
        tabs->countDown(Tab::cup, cup ? cup->roundEnd : 0);
      });
    else
      tabs->countDown(Tab::cup, player.getSetting("tournament_start") - player.now());
  }
  if (clan > 0)
    context.server.ask(*this, GetClanFullInfo{clan}, [this](const Result<GetClanFullInfo>& own) {
      if (own) markClans(*own);
    });
  else
    tabs->mark(Tab::clans, false);
  if (is(Tab::leadersWar))
    context.server.ask(
        *this, GetClansListRoyal{clan}, [this, clan, &player](const Result<GetClansListRoyal>& battles) {
          // A cached answer may still list fights for the posts in a clan when a clan war has begun.
          const std::int64_t war = player.getSetting("clan_war_start");
          const bool isFought = battles && !battles->empty() && (war <= 0 || war > player.now());
          // Players join a clan because of "clan_members_only", so it appears only while clans fight for posts.
          const bool needsClan =
              clan <= 0 && player.getSetting("battle_type") == api::USUAL_WAR && war > player.now();
          tabs->setActive(Tab::leadersWar, isFought, needsClan ? "clan_members_only" : "coming_soon");
          tabs->countDown(Tab::leadersWar, isFought ? player.getSetting("clan_war_end") - player.now() : 0);
        });
}

// Updates the tabs of the cup and of the battle of the best players from the saved settings.
void OnlineWindow::updateTabs() {
  if (pages[std::size_t(Tab::cup)]) markCup();
  const player::Player& player = context.player;
  const bool isBest =
      pages[std::size_t(Tab::best)] && player.getSetting("battle_type") == api::BATTLE_OF_THE_BEST;
  tabs->setActive(Tab::best, isBest);
  tabs->countDown(Tab::best, isBest ? player.getSetting("clan_war_end") - player.now() : 0);
}

// When a countdown has ended, the server's earlier answers are outdated. Asks the server again.
void OnlineWindow::renewAll() {
  if (std::exchange(isRenewing, true)) return;
  constexpr Ms CLOCK_TOLERANCE = 2000;  // ms, in case the server's clock is behind
  after(CLOCK_TOLERANCE, [this] {
    isRenewing = false;
    using namespace api;
    context.server
        .invalidate<GetCurrentWarInfo, GetClanPrizes, GetClansListRoyal, GetTopTenInfo, GetTournamentInfo>();
    context.server.updateMyData([self = Ref<OnlineWindow>(*this)](Outcome outcome) {
      constexpr Ms PAUSE = 6000;
      if (!self) return;
      if (outcome == Outcome::failed)  // a laptop that has just woken up may have no connection yet
        return void(self->after(PAUSE, [&window = *self] { window.renewAll(); }));
      self->updateTabs();
      self->askAboutEvents();
      const bool isOver =
          self->current == Tab::clanWar || self->current == Tab::leadersWar || self->current == Tab::best;
      // If a war's page is open, opens the clans' page. There, the player sees the time of the next war.
      if (isOver && self->pages[std::size_t(Tab::clans)]) self->choose(Tab::clans);
      for (const Tab tab : {Tab::clanWar, Tab::cup, Tab::leadersWar, Tab::best}) self->renew(tab);
      self->awardsMayWait();
    });
  });
}

void OnlineWindow::markClans(const api::GetClanFullInfo::Answer& own) {
  tabs->mark(Tab::clans, own.awaits(context.player.getSetting("id")));
}

void OnlineWindow::markCup() {
  const player::Player& player = context.player;
  const bool isInvited = player.getSetting("tournament_active") == api::CupState::open &&
                         player.getSetting("tournament_participation") == api::CupState::invited;
  tabs->mark(Tab::cup, isInvited || player.getSetting("opponent_id") > 0);
}

// On the first visit, a lesson points to the button for a battle. On a later visit, another lesson points to
// the pen beside the player's name, if they haven't chosen a name yet.
void OnlineWindow::teach() {
  player::Player& player = context.player;
  player.addSettingValue("netplay_wnd_counter", 1);
  const std::int64_t visits = player.getSetting("netplay_wnd_counter");
  const bool isNameless =
      player.getSetting("lock_username") == 0 && player.getText("username") == context.texts["commander"];
  if (visits == 1)
    say(core::lesson::LOBBY);
  else if (isNameless && (visits == 2 || visits % 3 == 0) && !player.lessons.isPassed(core::lesson::NAME))
    say(core::lesson::NAME);
}

// During both lessons, the player can press the button for a battle and the pen.
void OnlineWindow::say(int lesson) {
  constexpr Ms LOOK_AGAIN = 300;
  if (current != Tab::game || isLeaving) return;
  const Page& page = *built[std::size_t(Tab::game)];
  const Node* control = lesson == core::lesson::NAME ? page.pen.get() : page.start;
  if (!control)
    return void(after(LOOK_AGAIN, [this, lesson] { say(lesson); }));  // the server hasn't answered yet
  kit::Target target(*control);
  target.isAlternative = [&page](Vec at) {
    return page.start->boundsOnScreen().contains(at) || (page.pen && page.pen->boundsOnScreen().contains(at));
  };
  const auto free = [this, &page, lesson] {
    std::vector areas{body().boundsOnScreen(), page.start->boundsOnScreen()};
    // The start button counts twice. Otherwise the officer would cover part of it, to hide less of the window.
    if (lesson == core::lesson::NAME) areas.push_back(areas.back());
    return areas;
  };
  context.tutor.say(*this, {.lesson = lesson,
                            .target = std::move(target),
                            .keptVisible = free,
                            .size = 0.1f,
                            .began = [this, lesson] { context.player.lessons.pass(lesson); }});
}

void OnlineWindow::chooseArmy(OpenArmy army) {
  if (std::exchange(isLeaving, true)) return;
  // Hides the change from the base to the next scene. The loading screen belongs to the stage, because this
  // window is removed with the base.
  auto& loader = app().stage().add<kit::LoadingScreen>(context);
  loader.show();
  loader.run({}, [&loader, army] {
    loader.app().scenes.go(army);
    loader.after(200, [&loader] { loader.hide(true); });
  });
}

}
