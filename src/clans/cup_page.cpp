#include "clans/cup_page.h"

#include "api/server.h"
#include "clans/page_widgets.h"
#include "kit/animations.h"
#include "kit/icon.h"
#include "kit/message_box.h"
#include "online/versus_card.h"
#include "player/generals.h"
#include "player/player.h"

namespace clans {

using namespace engine;

namespace {

constexpr float STAGE = 292, WINNER = 250, STRIP = 92, BETWEEN = 10;
constexpr float EDGE = -SIDE - COLUMN / 2, STAGES_BOTTOM = BOTTOM - STRIP - BETWEEN;
constexpr int LAST = int(std::size(api::STAGES)) - 1;
enum Participation { invited = 1, takesPart = 2, isOut = 3 };

std::string localTime(const kit::Context& context, std::int64_t time, const std::string& between) {
  constexpr std::int64_t MINUTE = 60;  // clocks differ by seconds
  const core::DateText local = core::formatDate((time + MINUTE / 2) / MINUTE * MINUTE, context.player.zone);
  return context.texts.date(local.date) + between + local.time.substr(0, 2) + ':' + local.time.substr(3, 2);
}

}

// --- applying

RecruitmentPage::RecruitmentPage(Parent parent, kit::Context& context, online::OnlineWindow& window)
    : Page(parent) {
  addTitle(*this, context.texts["cup_tournament"], "gui/popups/cup");
  add<Picture>("gui/kit/card-bg", Vec{620, 470}).y = 20;
  auto& title = write(*this, context.texts["recruitment"], 44, {0, -130}, GOLD, 540);
  kit::blink(title, 1200);
  auto& laurels = add<Picture>("gui/kit/laurels", Vec{190, 160});
  laurels.y = 4;
  kit::shake(laurels, 1500, {0, 1});
  add<Picture>("gui/popups/cup", Vec{0, 96}).y = 2;

  const player::Player& player = context.player;
  if (const std::int64_t start = player.getSetting("tournament_start"); start > 0)
    write(
        *this,
        context.texts.headed("beginning") + ' ' + localTime(context, start, ' ' + context.texts["at"] + ' '),
        30, {0, 104}, CREAM, 560);
  auto& button = addFightButton(*this, context, context.texts["apply_for_participation"], {0, 182}, {});
  button.listener = [this, &context, &window, &button] {
    button.setActive(false);
    context.server.ask(*this, api::JoinTournament{},
                       [&context, &window, &button](const api::Result<api::JoinTournament>& answer) {
                         if (answer && answer->isYes()) {
                           context.player.setSetting("tournament_participation", takesPart);
                           if (const std::int64_t left =
                                   context.player.getSetting("tournament_start") - context.player.now();
                               left > 0) {
                             context.vars.insert("tournament_start_notif");
                             context.server.remind(left, context.texts["tournament_begin"]);
                           }
                           return window.renew(online::Tab::cup);
                         }
                         button.setActive(true);
                         if (answer)
                           kit::showNotice(
                               context, window.app(),
                               {.title = context.texts["cup_tournament"], .text = context.texts["cup_full"]});
                         else
                           kit::showMessageWindow(context, window.app(), kit::Message::disconnect);
                       });
  };
}

// --- fighting

online::Page& CupPage::make(Group& body, kit::Context& context, online::OnlineWindow& window,
                            std::function<void()> news) {
  const player::Player& player = context.player;
  if (player.getSetting("tournament_active") == 1 && player.getSetting("tournament_participation") == invited)
    return body.add<RecruitmentPage>(context, window);
  return body.add<CupPage>(context, window, std::move(news));
}

CupPage::CupPage(Parent parent, kit::Context& context, online::OnlineWindow& window,
                 std::function<void()> news)
    : Page(parent), context(context), window(window), news(std::move(news)) {
  addTitle(*this, context.texts["cup_tournament"], "gui/popups/cup");
  stages = &add<Group>();
  // Empty until the pairs are drawn.
  addColumn(*stages, "-small", EDGE + STAGE / 2, STAGE);
  addColumn(*stages, "-small", EDGE + STAGE * 1.5f + BETWEEN, STAGE);
  addColumn(*stages, "-bw", -EDGE - WINNER / 2, WINNER);
  const player::Player& player = context.player;
  if (player.getSetting("tournament_active") == 1 &&
      player.getSetting("tournament_participation") == takesPart)
    stages
        ->add<kit::RichText>(context.texts["cup_applied"],
                             kit::RichStyle{.size = 25, .width = STAGE - 50, .height = 200, .colour = CREAM})
        .place({EDGE + STAGE / 2, (TOP + STAGES_BOTTOM) / 2});
  strip = &add<Group>();
  strip->y = BOTTOM - STRIP / 2;
  addWait(*strip);
  // The server tells how the cup stands, perhaps only now.
  listen<store::SettingChanged>([this](const store::SettingChanged& changed) {
    if (changed.name == "tournament_participation" && changed.value == invited)  // to the next cup
      return void(this->window.after(0, [&window = this->window] { window.renew(online::Tab::cup); }));
    if (changed.name != "tournament_active" || isShown) return;
    addWait(*strip);
    chosen();
  });
}

void CupPage::chosen() {
  if (context.player.getSetting("tournament_active") <= 1) return;  // there is nothing to see yet
  if (!spinner && !isShown) spinner = add<kit::Spinner>(context, kit::Spinner::yellow);
  context.server.ask(*this, api::GetTournamentInfo{}, [this](const api::Result<api::GetTournamentInfo>& cup) {
    const player::Player& player = context.player;
    // A kept answer may tell of the stage before, or of last week's cup.
    if (cup && !isAskedAnew &&
        (cup->id != player.getSetting("tournament_id") || cup->target != player.getSetting("opponent_id"))) {
      isAskedAnew = true;
      context.server.forget<api::GetTournamentInfo>();
      return chosen();
    }
    if (cup && cup->left && cup->centre) {
      show(*cup);
      news();
    } else if (spinner) {
      spinner->giveUp(500);
      strip->clear();
    }
  });
}

void CupPage::show(const api::GetTournamentInfo::Answer& cup) {
  if (spinner) spinner->remove();
  isShown = true;
  stages->clear();
  addStage(*stages, *cup.left, EDGE + STAGE / 2);
  addStage(*stages, *cup.centre, EDGE + STAGE * 1.5f + BETWEEN);
  addWinner(*stages, *cup.centre);
  kit::fadeIn(*stages, 250);
  strip->clear();
  addStrip(*strip, cup);
}

void CupPage::addColumn(Group& to, const std::string& kind, float x, float width) {
  to.add<Picture>("gui/kit/card-bg" + kind, Vec{width, STAGES_BOTTOM - TOP})
      .place({x, (TOP + STAGES_BOTTOM) / 2});
}

void CupPage::addStage(Group& to, const api::Stage& stage, float x) {
  addColumn(to, "-small", x, STAGE);
  write(to, stage.name, 27, {x, TOP + 43}, GOLD, STAGE - 40);
  constexpr float HIGHEST = 84;
  const float room = STAGES_BOTTOM - TOP - 94;  // between the title and the frame
  // Where a stage has half as many pairs, each stands beside the two from which its players come.
  const float step = room / float(std::max<std::size_t>(stage.pairs.size(), 1));
  float y = TOP + 56 + step / 2;
  for (const api::Pair& pair : stage.pairs) {
    addPair(to, pair, {x, y}, std::min(HIGHEST, step - 4));
    y += step;
  }
}

void CupPage::addPair(Group& to, const api::Pair& pair, Vec at, float height) {
  const std::int64_t id = context.player.getSetting("id");
  const bool isHis = pair.player1 == id || pair.player2 == id;
  Group& place = to.add<Group>();
  place.place(at);
  place.add<Box>(Vec{STAGE - 34, height},
                 !isHis              ? FIELD
                 : !pair.winner      ? rgb(0x5A4A12, 0.8f)
                 : pair.winner == id ? rgb(0x3F5212, 0.8f)
                                     : rgb(0x5A2A1A, 0.8f),
                 8);
  const float line = height / 2;
  addPlayer(place, pair, false, {0, -line / 2}, line);
  addPlayer(place, pair, true, {0, line / 2}, line);
}

void CupPage::addPlayer(Group& to, const api::Pair& pair, bool isSecond, Vec at, float line) {
  const auto& card = isSecond ? pair.card2 : pair.card1;
  const std::int64_t id = isSecond ? pair.player2 : pair.player1;
  constexpr float EDGE = STAGE / 2 - 30;
  const float size = std::min(line, 36.f), letters = std::clamp(line * 0.9f, 20.f, 23.f);
  if (!card) {
    write(to, "?", letters, at - Vec{EDGE - 8, 0}, GREY, 30);
    return;
  }
  to.add<kit::Avatar>(std::to_string(card->photo), size).place(at - Vec{EDGE - 8, 0});
  float x = 36 - EDGE;
  if (card->stars)
    if (const auto rank = context.player.generals.getMilitaryRank(*card->stars); rank.row) {
      to.add<Picture>("gui/popup-win-new/pogony/" + rank.row->pic, Vec{0, size - 2}).place({x + 2, at.y});
      x += 18;
    }
  const bool isOwn = id == context.player.getSetting("id");
  const Colour colour = !isOwn || !pair.winner ? rgb(0xF0E0A7)
                        : pair.winner == id    ? rgb(0xD0ED6A)
                                               : rgb(0xF07459);
  write(to, card->name, letters, {x, at.y - 1}, colour, EDGE - 24 - x, Align::left);
  if (!pair.winner)
    write(to, card->hour, 19, {EDGE - 8, at.y}, SAND, 40);
  else
    to.add<Picture>(pair.winner == id ? "gui/kit/check" : "gui/kit/cross", Vec{0, std::min(size, 24.f)})
        .place({EDGE - 4, at.y});
}

void CupPage::addWinner(Group& to, const api::Stage& stage) {
  const float x = -EDGE - WINNER / 2;
  const api::Pair* last = stage.number() == LAST && !stage.pairs.empty() ? &stage.pairs.front() : nullptr;
  const auto* card = !last || !last->winner          ? nullptr
                     : last->winner == last->player1 ? &last->card1
                     : last->winner == last->player2 ? &last->card2
                                                     : nullptr;
  const bool isKnown = card && *card;
  addColumn(to, isKnown ? "-sel" : "-bw", x, WINNER);
  write(to, context.texts["winner"], 28, {x, TOP + 40}, isKnown ? GOLD : GREY, WINNER - 40);
  online::Combatant who;
  if (isKnown) {
    const api::PlayerCard& his = **card;
    who = {.name = his.name,
           .flag = his.flag,
           .avatar = his.photo,
           .wins = his.wins,
           .stars = his.stars.value_or(-1),
           .clanLogo = his.clanLogo,
           .rewards = his.rewards};
    auto& rays = to.add<Picture>("gui/kit/rays", Vec{250, 250});
    rays.place({x, 0});
    rays.to({.rotation = 3600}, {400'000, 0, ease::linear});
  }
  auto& shield = to.add<Group>();
  shield.place({x, 4});
  shield.scale(0.63f);
  if (isKnown) {
    shield.add<online::VersusCard>(context, who, true);
    kit::pulse(shield, {.time = 1200, .range = 0.015f});
    return;
  }
  shield.add<Picture>("gui/loading/vs-upgrade/shield1", Vec{330, 380}).look.saturation = 0;
  write(shield, "?", 190, {0, 0}, GREY, 200);
  kit::shake(shield, 1300, {0, 2});
}

const api::PlayerCard* CupPage::opponentIn(const api::GetTournamentInfo::Answer& cup) {
  if (!cup.target) return nullptr;
  for (const auto* stage : {&cup.left, &cup.centre}) {
    if (!*stage) return nullptr;
    for (const api::Pair& pair : (*stage)->pairs) {
      if (pair.winner) continue;
      if (pair.player1 == cup.target && pair.card1) return &*pair.card1;
      if (pair.player2 == cup.target && pair.card2) return &*pair.card2;
    }
  }
  return nullptr;
}

// Between two stages nobody has an opponent: neither who has won the last one nor who has lost it.
bool CupPage::hasWon(const api::GetTournamentInfo::Answer& cup, std::int64_t player) {
  bool isAhead = false;
  for (const auto* stage : {&cup.left, &cup.centre})  // the later one decides
    for (const api::Pair& pair : *stage ? (*stage)->pairs : std::vector<api::Pair>())
      if (pair.player1 == player || pair.player2 == player) {
        const auto& own = pair.player1 == player ? pair.card1 : pair.card2;
        isAhead = pair.winner == player || (!pair.winner && own && !own->hour.empty());
      }
  return isAhead;
}

// Whoever was away for a day hasn't seen it happen.
std::string CupPage::whyOut(const api::GetTournamentInfo::Answer& cup) const {
  const std::int64_t id = context.player.getSetting("id");
  for (const auto* stage : {&cup.left, &cup.centre})
    for (const api::Pair& pair : *stage ? (*stage)->pairs : std::vector<api::Pair>()) {
      const auto& winner = pair.winner == pair.player1 ? pair.card1 : pair.card2;
      if ((pair.player1 == id || pair.player2 == id) && pair.winner && pair.winner != id && winner)
        return core::fill(core::fill(context.texts["cup_lost"], "##2", (*stage)->name), "##1", winner->name);
    }
  return {};
}

// What the player has to know now.
void CupPage::addStrip(Group& to, const api::GetTournamentInfo::Answer& cup) {
  constexpr float WIDTH = -2 * EDGE;
  const player::Player& player = context.player;
  const std::int64_t state = player.getSetting("tournament_participation");
  const api::PlayerCard* opponent = opponentIn(cup);
  const bool isResting = state == takesPart && !cup.target,
             hasWon = isResting && CupPage::hasWon(cup, player.getSetting("id"));
  to.add<Picture>(hasWon           ? "gui/kit/row-bg-sel"
                  : state == isOut ? "gui/kit/row-bg-bw"
                                   : "gui/kit/row-bg",
                  Vec{WIDTH, STRIP});
  if (hasWon) {
    const bool isMore = player.getSetting("tournament_active") < 5;
    write(to, context.texts["victory_is_yours"], 34, {0, isMore ? -16.f : 0.f}, rgb(0xCEEE54), WIDTH - 80);
    if (isMore) write(to, context.texts["expect_next_stage"], 25, {0, 20}, CREAM, WIDTH - 80);
  } else if (isResting) {
    write(to, context.texts["counting_results"], 30, {0, 0}, CREAM, WIDTH - 80);
  } else if (state == isOut) {
    const std::string why = whyOut(cup);
    write(to, context.texts["dropped_out"], 32, {50, why.empty() ? 0.f : -16.f}, rgb(0xF07459), WIDTH - 260);
    write(to, why, 23, {50, 20}, CREAM, WIDTH - 260);
    to.add<Picture>("gui/popups/sad-soldier", Vec{0, 88}).x = 70 - WIDTH / 2;
  } else if (state == takesPart && opponent) {
    write(to, context.texts["next_opponent"], 25, {24 - WIDTH / 2, -13}, CREAM, 200, Align::left);
    const auto left = [this, end = player.now() + cup.roundEnd] {
      return context.texts.headed("time_left") + ' ' +
             kit::timeLeft(context.texts, end - context.player.now());
    };
    auto& clock = write(to, left(), 21, {24 - WIDTH / 2, 16}, SAND, 200, Align::left);
    clock.every(1000, [&clock, left](int) { clock.setText(left()); });
    auto& arrow = to.add<Picture>("gui/kit/arrow-right", Vec{30, 30});
    arrow.x = 250 - WIDTH / 2;
    kit::shake(arrow, 1000, {2, 0});
    to.add<kit::Avatar>(std::to_string(opponent->photo), 66).x = 310 - WIDTH / 2;
    float x = 356 - WIDTH / 2;
    const player::Generals::Rank rank =
        opponent->stars ? player.generals.getMilitaryRank(*opponent->stars) : player::Generals::Rank{};
    if (rank.row) {
      to.add<Picture>("gui/popup-win-new/pogony/" + rank.row->pic, Vec{0, 54}).x = x + 8;
      x += 34;
      write(to, rank.row->name, 20, {x, 19}, SAND, 190, Align::left);
    }
    write(to, opponent->name, 28, {x, rank.row ? -12.f : 0.f}, GOLD, 190, Align::left);
    to.add<kit::Button>(context, kit::plateButton(context.texts["to_battle"]), [this, target = cup.target] {
        window.fight({.war = online::OpenArmy::cup, .targetId = target});
      }).x = WIDTH / 2 - 136;
  } else {
    write(to, context.texts["not_in_tournament"], 30, {0, -16}, CREAM, WIDTH - 80);
    if (cup.next > 0)  // an older server doesn't tell
      write(to,
            core::fill(context.texts["next_tournament"], "##1",
                       localTime(context, player.now() + cup.next, ", ")),
            25, {0, 20}, SAND, WIDTH - 80);
  }
}

void CupPage::addWait(Group& to) {
  constexpr float WIDTH = -2 * EDGE;
  const player::Player& player = context.player;
  to.clear();
  to.add<Picture>("gui/kit/row-bg", Vec{WIDTH, STRIP});
  const std::int64_t left = player.getSetting("tournament_start") - player.now();
  const std::int64_t state = player.getSetting("tournament_active");  // 0: the server has never told
  const bool isAhead = left > 0 && state == 1;
  write(to,
        context.texts[isAhead ? "tournament_will_start"
                      : state ? "counting_results"
                              : "network_problems"],
        30, {isAhead ? -80.f : 0.f, 0}, CREAM, WIDTH - 320);
  if (!isAhead) return;
  auto& timer = to.add<kit::Timer>(
      context, [this, &to] { after(0, [this, &to] { addWait(to); }); }, core::HOUR, kit::Timer::inHours);
  timer.x = WIDTH / 2 - 150;
  timer.start(left);
}

}
