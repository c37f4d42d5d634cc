#include "online/game_page.h"

#include "api/server.h"
#include "base/news.h"
#include "core/units.h"
#include "kit/animations.h"
#include "kit/colours.h"
#include "kit/icon.h"
#include "kit/open_windows.h"
#include "kit/pane.h"
#include "online/lobby.h"
#include "player/player.h"
#include "player/records.h"
#include "store/goods.h"

namespace online {

using namespace engine;
using kit::Pane;

namespace {

using kit::GOLD, kit::IVORY;

constexpr float SIDE = 216, COLUMN = 420;  // the two columns are at -SIDE and SIDE, and COLUMN wide
// The upper and lower edge of both columns. The battle button is below them.
constexpr float TOP = -264, BOTTOM = 226;
constexpr float PLAYER_HEIGHT = 104;  // of the player's panel

// Saves each of the three leaderboards once, when the server sends it for the first time.
void keepFirst(player::Player& player, api::Period period, const std::vector<api::TopPlace>& places) {
  constexpr store::NumberKey SAVED_AT[] = {"last_daily_top_updating", "last_month_top_updating",
                                           "last_total_top_updating"};
  const store::NumberKey& savedAt = SAVED_AT[std::size_t(period)];
  if (places.empty() || player.getSetting(savedAt) != 0) return;
  player::Records& records = player.records;
  store::Table<player::LeaderboardRow>* const tables[] = {&records.top_daily, &records.top_month,
                                                          &records.top_total};
  std::vector<player::LeaderboardRow> rows;
  for (const api::TopPlace& one : places)
    rows.push_back({.name = one.name,
                    .avatar = std::to_string(one.avatar),
                    .wins = one.wins,
                    .is_premium = one.isPremium});
  std::ignore = player.transaction([&] {  // if this fails, the list is saved when it comes again
    return tables[std::size_t(period)]->addAll(std::move(rows)) && player.setSetting(savedAt, player.now());
  });
}

}

GamePage::GamePage(Parent parent, kit::Context& context, OnlineWindow& window, Lobby& lobby)
    : Page(parent), context(context), window(window), lobby(lobby) {
  addTitle();
  addPlayer();
  const float listTop = TOP + PLAYER_HEIGHT + 44;
  kit::write(*this, context.texts["victory_tasks"], 28, {-SIDE, TOP + PLAYER_HEIGHT + 20}, GOLD, COLUMN);
  quests = &add<QuestList>(context, Vec{COLUMN, BOTTOM - listTop},
                           [this](const QuestList::Quest& quest) { take(quest); });
  quests->place({-SIDE, (listTop + BOTTOM) / 2});
  leaderboard =
      &add<Leaderboard>(context, Vec{COLUMN, BOTTOM - TOP}, [this](int period) { showStanding(period); });
  leaderboard->place({SIDE, (TOP + BOTTOM) / 2});
  addWayToBattle();
  listen<store::SettingChanged>([this](const store::SettingChanged& changed) {
    if (!changed.isText("username")) return;
    needsAnswers = true;
    load();
  });
}

void GamePage::addTitle() {
  Pane rest(*this, {650, 40}, {-10, -303});
  rest.left(170, 13).write(context.texts["on_line"], 32, IVORY);
  playersOnline = &rest.left(80, 30).write("", 32, GOLD);
  rest.left(4, 28).add<Picture>("gui/kit/divider", Vec{4, 40});
  rest.write(context.texts["top_50"] + " – " + context.texts["gamers"], 32, IVORY);
}

void GamePage::addPlayer() {
  playerPanel = &add<Group>();
  playerPanel->place({-SIDE, TOP + PLAYER_HEIGHT / 2});
  playerPanel->add<Picture>("gui/kit/plate", Vec{COLUMN, PLAYER_HEIGHT});
  spinner = playerPanel->add<kit::Spinner>(context);
}

void GamePage::showPlayer(const api::GetMyRating::Answer& who) {
  standings = who.standings;
  playerPanel->clear();
  Pane rest(*playerPanel, {COLUMN, PLAYER_HEIGHT});
  rest.add<Picture>("gui/kit/plate", rest.size());
  rest = rest.inside(8, 12);
  auto& face = rest.left(100, 6).add<Group>();
  face.add<Picture>("gui/hq/avatar", Vec{92, 92});
  face.add<kit::Avatar>(std::to_string(who.avatar), 76);
  rating = &rest.right(96, 6).write("", 58, GOLD);

  Pane name = rest.top(40);
  if (context.windows.has<kit::open::Nickname>()) {
    pen = name.right(40, 2).add<Picture>("gui/popups/edit-btn", Vec{40, 42});
    for (Node* handle : {&*pen, static_cast<Node*>(&face)})
      kit::onPress(context, *handle, [this] { context.windows.open(kit::open::Nickname{}); });
  }
  name.write(who.name, 30, IVORY, Align::left);
  rest.left(110).write(context.texts.withColon("wins_count"), 22, GOLD, Align::left);
  rest.left(44).add<kit::Trophy>(context, kit::TrophyStyle{.kind = "gold"});
  wins = &rest.write("", 26, IVORY, Align::left);
  kit::fadeIn(*playerPanel, 200);
  showStanding(period);
}

void GamePage::showStanding(int chosen) {
  period = chosen;
  if (!rating) return;
  const auto& standing = standings[std::size_t(period)];
  rating->setText(standing.rating, kit::TextAnimation::bounce);
  wins->setText(standing.wins);
}

// Adds the buttons for a battle and for challenges, and between them pictures of some prizes.
void GamePage::addWayToBattle() {
  constexpr float Y = 278;
  const bool hasChallenges = context.windows.has<kit::open::Challenges>();
  if (hasChallenges) {
    auto& challenges =
        add<kit::Button>(context, kit::plateButton(context.texts["duels"], kit::ButtonColour::blue),
                         [this] { context.windows.open(kit::open::Challenges{}); });
    challenges.place({-300, Y});
    base::markChallenges(context, challenges, {108, -28});
  }

  const float step = hasChallenges ? 86 : 130;
  Pane prizes(*this, {3 * step, 110}, {(hasChallenges ? -120 : -340) + step, Y});
  for (int i = 0; i < 3; ++i) {
    const Pane prize = prizes.left(step);
    kit::pulse(prize.add<Picture>("gui/kit/glow", Vec{110, 110}), {.time = 1200, .range = 0.06f});
    if (i == 1)
      prize.inside(0, 16).fit<kit::Icon>(context, kit::Icon::unit, core::unit::TIGER);
    else
      prize.inside(5, 20).fit<kit::Icon>(context,
                                         i == 0 ? store::Currency::badges : store::Currency::soldiers);
  }

  kit::ButtonStyle style =
      kit::plateButton(context.texts["start_game"], kit::ButtonColour::green, kit::ButtonSize::wide);
  style.labelSize = 34;
  auto& button = add<kit::Button>(context, style, [this] { this->window.chooseArmy({}); });
  button.place({SIDE + COLUMN / 2 - button.size().x / 2, Y});
  start = &button;
}

void GamePage::load() {
  constexpr Ms VALID_FOR = 180'000;  // ms; then the page asks again
  if (!needsAnswers && app().now() - askedAt <= VALID_FOR) return;
  needsAnswers = false;
  askedAt = app().now();
  using namespace api;
  context.server.ask(*this, GetOnlinePlayers{}, [this](const Result<GetOnlinePlayers>& players) {
    if (players) playersOnline->setText(players->online, kit::TextAnimation::fadein);
  });
  context.server.ask(*this, GetMyRating{}, [this](const Result<GetMyRating>& who) {
    if (who) return showPlayer(*who);
    needsAnswers = true;
    if (spinner) spinner->giveUp(COLUMN - 40);
  });
  loadQuests();
  for (const Period period : {Period::day, Period::month, Period::total})
    context.server.ask(*this, GetRating{period}, [this, period](const Result<GetRating>& places) {
      if (!places) {
        needsAnswers = true;
        return leaderboard->fail(period);
      }
      keepFirst(context.player, period, *places);
      leaderboard->show(period, *places);
    });
}

void GamePage::take(const QuestList::Quest& quest) {
  quests->wait();
  lobby.takeQuestReward(quest.id, [window = Ref(*this)] {
    if (window) window->loadQuests();
  });
}

void GamePage::loadQuests() {
  context.server.ask(*this, api::GetMyQuests{}, [this](const api::Result<api::GetMyQuests>& list) {
    if (list) return quests->show(*list);
    needsAnswers = true;
    quests->fail();
  });
}

}
