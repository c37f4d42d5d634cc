#include "online/game_page.h"

#include "api/server.h"
#include "base/news.h"
#include "core/units.h"
#include "kit/animations.h"
#include "kit/colours.h"
#include "kit/icon.h"
#include "kit/windows.h"
#include "player/player.h"
#include "player/records.h"
#include "player/wallet.h"
#include "store/goods.h"

namespace online {

using namespace engine;
using kit::TextShadow;

namespace {

using kit::GOLD, kit::IVORY;

constexpr float SIDE = 216, COLUMN = 420;  // middle and width of the two columns
constexpr float TOP = -264, BOTTOM = 226;  // of the columns; the button for the battle is below
constexpr float PLAYER = 104;              // height of the player's panel

// Saves the first list of each kind that the player has seen.
void keepFirst(player::Player& player, api::Period period, const std::vector<api::TopPlace>& places) {
  constexpr store::NumberKey SEEN[] = {"last_daily_top_updating", "last_month_top_updating",
                                       "last_total_top_updating"};
  const store::NumberKey& seen = SEEN[std::size_t(period)];
  if (places.empty() || player.getSetting(seen) != 0) return;
  player::Records& records = player.records;
  store::Table<player::Rating>* const tables[] = {&records.top_daily, &records.top_month, &records.top_total};
  std::vector<player::Rating> rows;
  for (const api::TopPlace& one : places)
    rows.push_back({.name = one.name,
                    .avatar = std::to_string(one.avatar),
                    .wins = one.wins,
                    .is_premium = one.isPremium});
  std::ignore = player.transaction([&] {  // if it fails, the next list is saved
    return tables[std::size_t(period)]->addAll(std::move(rows)) && player.setSetting(seen, player.now());
  });
}

}

GamePage::GamePage(Parent parent, kit::Context& context, OnlineWindow& window, engine::Owner& lobby)
    : Page(parent), context(context), window(window), lobby(lobby) {
  addTitle();
  addPlayer();
  const float listTop = TOP + PLAYER + 44;
  auto& title = add<TextShadow>(context.texts["victory_tasks"], TextStyle{.size = 28, .colour = GOLD});
  title.place({-SIDE, TOP + PLAYER + 20});
  title.fit(COLUMN);
  quests = &add<QuestList>(context, Vec{COLUMN, BOTTOM - listTop},
                           [this](const QuestList::Quest& quest) { take(quest); });
  quests->place({-SIDE, (listTop + BOTTOM) / 2});
  top = &add<Leaderboard>(context, Vec{COLUMN, BOTTOM - TOP}, [this](int period) { showPlace(period); });
  top->place({SIDE, (TOP + BOTTOM) / 2});
  addWayToBattle();
  listen<store::SettingChanged>([this](const store::SettingChanged& changed) {
    if (changed.name == "username" && std::exchange(isLoaded, false)) chosen();
  });
}

void GamePage::addTitle() {
  constexpr float Y = -303;
  const auto write = [&](std::string text, Vec at, float width) -> TextShadow& {
    auto& line = add<TextShadow>(std::move(text), TextStyle{.size = 32, .colour = IVORY});
    line.place(at);
    line.fit(width);
    return line;
  };
  write(context.texts["on_line"], {-250, Y}, 170);
  online = &write("", {-112, Y}, 80);
  online->setColor(GOLD);
  add<Picture>("gui/kit/divider", Vec{4, 40}).place({-40, Y});
  write(context.texts["top_50"] + " – " + context.texts["gamers"], {150, Y}, 320);
}

void GamePage::addPlayer() {
  player = &add<Group>();
  player->place({-SIDE, TOP + PLAYER / 2});
  player->add<Picture>("gui/kit/plate", Vec{COLUMN, PLAYER});
  spinner = player->add<kit::Spinner>(context);
}

void GamePage::showPlayer(const api::GetMyRating::Answer& who) {
  standings = who.standings;
  player->clear();
  player->add<Picture>("gui/kit/plate", Vec{COLUMN, PLAYER});
  auto& face = player->add<Group>();
  face.x = -152;
  face.add<Picture>("gui/hq/avatar", Vec{92, 92});
  face.add<kit::Avatar>(std::to_string(who.avatar), 76);
  auto& title =
      player->add<TextShadow>(who.name, TextStyle{.size = 30, .colour = IVORY, .align = Align::left});
  title.place({-96, -20});
  const bool isNameable = context.windows.has<kit::open::Nickname>();
  title.fit(isNameable ? 146 : 186);
  if (isNameable) {
    auto& pen = player->add<Picture>("gui/popups/edit-btn", Vec{40, 42});
    pen.place({76, -21});
    for (Node* handle : {static_cast<Node*>(&pen), static_cast<Node*>(&face)})
      kit::onPress(context, *handle, [this] { context.windows.open(kit::open::Nickname{}); });
  }
  auto& count = player->add<TextShadow>(context.texts.headed("wins_count"),
                                        TextStyle{.size = 22, .colour = GOLD, .align = Align::left});
  count.place({-96, 20});
  count.fit(110);
  player->add<kit::Cup>(context, kit::CupStyle{.kind = "gold"}).place({36, 19});
  wins = &player->add<TextShadow>("", TextStyle{.size = 26, .colour = IVORY, .align = Align::left});
  wins->place({58, 19});
  place = &player->add<TextShadow>("", TextStyle{.size = 58, .colour = GOLD});
  place->x = 154;
  place->fit(96);
  kit::fadeIn(*player, 200);
  showPlace(period);
}

void GamePage::showPlace(int chosen) {
  period = chosen;
  if (!place) return;
  const auto& standing = standings[std::size_t(period)];
  place->setText(standing.rating, kit::TextAnimation::bounce);
  wins->setText(standing.wins);
}

// The possible prizes, between the buttons that lead to them.
void GamePage::addWayToBattle() {
  constexpr float Y = 278;
  const bool hasDuels = context.windows.has<kit::open::Duels>();
  if (hasDuels) {
    auto& duels = add<kit::Button>(context, kit::plateButton(context.texts["duels"], kit::ButtonColour::blue),
                                   [this] { context.windows.open(kit::open::Duels{}); });
    duels.place({-300, Y});
    base::markChallenges(context, duels, {108, -28});
  }

  constexpr int TANK = core::unit::TIGER;
  float x = hasDuels ? -120 : -340;
  const float step = hasDuels ? 86 : 130;
  for (int i = 0; i < 3; ++i, x += step) {
    auto& prize = add<Group>();
    prize.place({x, Y});
    auto& light = prize.add<Picture>("gui/kit/glow", Vec{110, 110});
    kit::pulse(light, {.time = 1200, .range = 0.06f});
    if (i == 1) {
      auto& tank = prize.add<kit::Icon>(context, kit::Icon::unit, TANK);
      kit::fitInto(tank, {96, 78});
    } else {
      auto& icon =
          prize.add<kit::Icon>(context, i == 0 ? store::Currency::badges : store::Currency::soldiers);
      kit::fitInto(icon, {76, 70});
    }
  }

  kit::ButtonStyle style =
      kit::plateButton(context.texts["start_game"], kit::ButtonColour::green, kit::ButtonSize::wide);
  style.labelSize = 34;
  auto& button = add<kit::Button>(context, style, [this] { this->window.fight({}); });
  button.place({SIDE + COLUMN / 2 - button.size().x / 2, Y});
}

void GamePage::chosen() {
  constexpr Ms FRESH = 180'000;  // ms for which answers stay valid
  if (app().now() - askedAt > FRESH) isLoaded = false;
  if (std::exchange(isLoaded, true) && !std::exchange(isIncomplete, false)) return;
  askedAt = app().now();
  using namespace api;
  context.server.ask(*this, GetOnlinePlayers{}, [this](const Result<GetOnlinePlayers>& players) {
    if (players) online->setText(players->online, kit::TextAnimation::fadein);
  });
  context.server.ask(*this, GetMyRating{}, [this](const Result<GetMyRating>& who) {
    isLoaded = isLoaded && who;  // otherwise the next visit asks again
    if (who)
      showPlayer(*who);
    else if (spinner)
      spinner->giveUp(COLUMN - 40);
  });
  loadQuests();
  for (const Period period : {Period::day, Period::month, Period::total})
    context.server.ask(*this, GetRating{period}, [this, period](const Result<GetRating>& places) {
      if (!places) {
        isIncomplete = true;
        return top->fail(period);
      }
      keepFirst(context.player, period, *places);
      top->show(period, *places);
    });
}

void GamePage::take(const QuestList::Quest& quest) {
  quests->wait();
  // The lobby owns the request: the player gets the reward even if the window closes before the answer comes.
  context.server.ask(
      lobby, api::GetQuestReward{quest.id},
      [&player = context.player, window = Ref(*this)](const api::Result<api::GetQuestReward>& reward) {
        if (reward) credit(player, *reward);
        if (window) window->loadQuests();
      });
}

bool GamePage::credit(player::Player& player, const api::GetQuestReward::Answer& reward) {
  if (!reward.isYes() || reward.count < 1) return false;
  return bool(player.wallet.settle(
      {{}, {{store::Goods::unit, reward.count * (player.isPremium() ? 2 : 1), reward.unit}}}));
}

void GamePage::loadQuests() {
  context.server.ask(*this, api::GetMyQuests{}, [this](const api::Result<api::GetMyQuests>& list) {
    isIncomplete = isIncomplete || !list;
    list ? quests->show(*list) : quests->fail();
  });
}

}
