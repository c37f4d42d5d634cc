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
using api::CupState;

namespace {

constexpr float STRIP = 92, BETWEEN = 10;
constexpr int FINAL = int(std::size(api::STAGES)) - 1;

// The columns for two stages and the winner.
std::array<Pane, 3> stageColumns(Group& stages) {
  constexpr float CELLS[] = {292, BETWEEN, 292, BETWEEN, 0};
  Pane rest = columns(stages);
  rest.bottom(STRIP, BETWEEN);
  const auto cells = rest.cells(CELLS);
  return {cells[0], cells[2], cells[4]};
}

void addGround(const Pane& column, const std::string& kind) {
  column.add<Picture>("gui/kit/card-bg" + kind, column.size());
}

// Returns the room below the title.
Pane addColumn(Pane rest, const std::string& kind, std::string title, Colour colour) {
  addGround(rest, kind);
  rest = rest.inside(17, 30);
  rest.top(26).write(std::move(title), 27, colour);
  return rest;
}

Pane addBand(Group& strip, const std::string& kind = "") {
  const Pane band(strip, {2 * SIDE + COLUMN, STRIP});
  band.add<Picture>("gui/kit/row-bg" + kind, band.size());
  return band;
}

void addLines(Pane rest, std::string first, Colour colour, std::string second = {}, Colour below = CREAM) {
  rest = rest.inside(40, 12);
  if (!second.empty()) rest.bottom(32).write(std::move(second), 25, below);
  rest.write(std::move(first), 32, colour);
}

std::string localTime(const kit::Context& context, std::int64_t time, const std::string& between) {
  // `time` can be minutes off, like the device's clock; 18:00 must not become 17:59. Stages begin at midnight (UTC).
  constexpr std::int64_t QUARTER = 15 * 60;
  const core::DateText local =
      core::formatDate((time + QUARTER / 2) / QUARTER * QUARTER, context.player.zone);
  return context.texts.date(local.date) + between + local.time.substr(0, 2) + ':' + local.time.substr(3, 2);
}

}

// --- applying

RecruitmentPage::RecruitmentPage(Parent parent, kit::Context& context, online::OnlineWindow& window)
    : Page(parent), context(context), window(window) {
  addTitle(*this, context.texts["cup_tournament"], "gui/popups/cup");
  Pane rest(*this, {620, 470}, {0, 20});
  addGround(rest, "");
  rest = rest.inside(30, 16);
  rest.top(34);
  kit::blink(rest.top(70, 20).write(context.texts["recruitment"], 44, GOLD), 1200);
  const Pane sign = rest.top(158), date = rest.top(42);
  kit::shake(sign.add<Picture>("gui/kit/laurels", Vec{190, 160}), 1500, {0, 1});
  sign.add<Picture>("gui/popups/cup", Vec{0, 96});
  if (const std::int64_t start = context.player.getSetting("tournament_start"); start > 0)
    date.write(context.texts.withColon("beginning") + ' ' +
                   localTime(context, start, ' ' + context.texts["at"] + ' '),
               30, CREAM);
  auto& button = addFightButton(rest, context, context.texts["apply_for_participation"], {});
  button.listener = [this, &button] { apply(button); };
}

void RecruitmentPage::apply(kit::Button& button) {
  button.setActive(false);
  context.server.ask(
      *this, api::JoinTournament{}, [this, &button](const api::Result<api::JoinTournament>& answer) {
        if (answer && answer->isYes()) {
          context.player.setSetting("tournament_participation", CupState::takesPart);
          if (const std::int64_t left = context.player.getSetting("tournament_start") - context.player.now();
              left > 0) {
            context.inbox.reminders.insert(kit::Reminder::cup);
            context.server.remind(left, context.texts["tournament_begin"]);
          }
          return window.renew(online::Tab::cup);
        }
        button.setActive(true);
        if (answer)
          kit::showNotice(context, app(),
                          {.title = context.texts["cup_tournament"], .text = context.texts["cup_full"]});
        else
          kit::showMessageWindow(context, app(), kit::Message::disconnect);
      });
}

// --- fighting

online::Page& CupPage::make(Group& body, kit::Context& context, online::OnlineWindow& window) {
  const player::Player& player = context.player;
  if (player.getSetting("tournament_active") == CupState::open &&
      player.getSetting("tournament_participation") == CupState::invited)
    return body.add<RecruitmentPage>(context, window);
  return body.add<CupPage>(context, window);
}

CupPage::CupPage(Parent parent, kit::Context& context, online::OnlineWindow& window)
    : Page(parent), context(context), window(window) {
  addTitle(*this, context.texts["cup_tournament"], "gui/popups/cup");
  stages = &add<Group>();
  const auto [left, centre, winner] = stageColumns(*stages);  // shown until the server sends the cup's stages
  for (const Pane& stage : {left, centre}) addGround(stage, "-small");
  addGround(winner, "-bw");
  const player::Player& player = context.player;
  if (player.getSetting("tournament_active") == CupState::open &&
      player.getSetting("tournament_participation") == CupState::takesPart)
    left.inside(25).text(context.texts["cup_applied"], {.size = 25, .height = 200, .colour = CREAM});
  strip = &columns(*this).bottom(STRIP).add<Group>();
  showWaiting();
  // The state of the cup may arrive while the page is open.
  listen<store::SettingChanged>([this](const store::SettingChanged& changed) {
    // The player can apply for the next cup now, so RecruitmentPage replaces this page.
    if (changed.is("tournament_participation") && changed.value == CupState::invited)
      return void(this->window.after(0, [&window = this->window] { window.renew(online::Tab::cup); }));
    if (!changed.is("tournament_active") || isShown) return;
    showWaiting();
    load();
  });
}

void CupPage::load() {
  if (context.player.getSetting("tournament_active") <= CupState::open) return;  // no pairs yet
  if (!spinner && !isShown) spinner = add<kit::Spinner>(context, kit::Spinner::yellow);
  context.server.ask(*this, api::GetTournamentInfo{}, [this](const api::Result<api::GetTournamentInfo>& cup) {
    const player::Player& player = context.player;
    // A cached answer may be of an earlier stage or cup.
    if (cup && !isAskedAnew &&
        (cup->id != player.getSetting("tournament_id") || cup->target != player.getSetting("opponent_id"))) {
      isAskedAnew = true;
      context.server.invalidate<api::GetTournamentInfo>();
      return load();
    }
    if (cup && cup->left && cup->centre) {
      show(*cup);
      this->window.awardsMayWait();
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
  const auto [left, centre, winner] = stageColumns(*stages);
  addStage(left, *cup.left);
  addStage(centre, *cup.centre);
  addWinner(winner, *cup.centre);
  kit::fadeIn(*stages, 250);
  strip->clear();
  addStrip(cup);
}

void CupPage::addStage(Pane rest, const api::CupStage& stage) {
  rest = addColumn(rest, "-small", stage.name, GOLD);
  constexpr float HIGHEST = 84, GAP = 4;
  // Each stage has half as many pairs as the one before, so each pair gets twice the height. Thus a pair
  // stands beside the two pairs that its players come from.
  const float step = (rest.height() - 8) / float(std::max<std::size_t>(stage.pairs.size(), 1));
  for (const api::CupPair& pair : stage.pairs)
    addPair(rest.top(step).inside(0, std::max(GAP, step - HIGHEST) / 2), pair);
}

void CupPage::addPair(Pane rest, const api::CupPair& pair) {
  const std::int64_t id = context.player.getSetting("id");
  const bool isOwn = pair.player1 == id || pair.player2 == id;
  rest.add<Box>(rest.size(),
                !isOwn              ? DARK
                : !pair.winner      ? rgb(0x5A4A12, 0.8f)
                : pair.winner == id ? rgb(0x3F5212, 0.8f)
                                    : rgb(0x5A2A1A, 0.8f),
                8);
  addPlayer(rest.top(rest.height() / 2), pair, false);
  addPlayer(rest, pair, true);
}

void CupPage::addPlayer(Pane line, const api::CupPair& pair, bool isSecond) {
  const auto& card = isSecond ? pair.card2 : pair.card1;
  const std::int64_t id = isSecond ? pair.player2 : pair.player1;
  const float size = std::min(line.height(), 36.f), letters = std::clamp(line.height() * 0.9f, 20.f, 23.f);
  const Pane avatar = line.left(42), state = line.right(37);
  if (!card) return void(avatar.write("?", letters, GREY));
  avatar.add<kit::Avatar>(std::to_string(card->photo), size);
  if (card->stars)
    if (const auto rank = context.player.generals.getMilitaryRank(*card->stars); rank.row)
      line.left(18).add<Picture>("gui/popup-win-new/pogony/" + rank.row->pic, Vec{0, size - 2});
  line.left(7);
  const bool isOwn = id == context.player.getSetting("id");
  line.write(card->name, letters,
             !isOwn || !pair.winner ? rgb(0xF0E0A7)
             : pair.winner == id    ? rgb(0xD0ED6A)
                                    : rgb(0xF07459),
             Align::left);
  if (!pair.winner)
    state.write(card->hour, 19, SAND);
  else
    state.add<Picture>(pair.winner == id ? "gui/kit/check" : "gui/kit/cross", Vec{0, std::min(size, 24.f)});
}

void CupPage::addWinner(Pane rest, const api::CupStage& stage) {
  const api::CupPair* last = stage.number() == FINAL && !stage.pairs.empty() ? &stage.pairs.front() : nullptr;
  const auto* card = !last || !last->winner          ? nullptr
                     : last->winner == last->player1 ? &last->card1
                     : last->winner == last->player2 ? &last->card2
                                                     : nullptr;
  const bool isKnown = card && *card;
  rest = addColumn(rest, isKnown ? "-sel" : "-bw", context.texts["winner"], isKnown ? GOLD : GREY);
  online::Combatant champion;
  if (isKnown) {
    const api::PlayerCard& winner = **card;
    champion = {.name = winner.name,
                .flag = winner.flag,
                .avatar = winner.photo,
                .wins = winner.wins,
                .stars = winner.stars.value_or(-1),
                .clanLogo = winner.clanLogo,
                .rewards = winner.rewards};
    rest.add<Picture>("gui/kit/rays", Vec{250, 250}).to({.rotation = 3600}, {400'000, 0, ease::linear});
  }
  auto& shield = rest.add<Group>();
  shield.scale(0.63f);
  if (isKnown) {
    shield.add<online::VersusCard>(context, champion, true);
    kit::pulse(shield, {.time = 1200, .range = 0.015f});
    return;
  }
  shield.add<Picture>("gui/loading/vs-upgrade/shield1", Vec{330, 380}).look.saturation = 0;
  write(shield, "?", 190, {0, 0}, GREY, 200);
  kit::shake(shield, 1300, {0, 2});
}

std::string CupPage::defeatText(const api::GetTournamentInfo::Answer& cup) const {
  const std::int64_t id = context.player.getSetting("id");
  for (const auto& match : cup.matchesOf(id))
    if (match.winner && match.winner != id && match.other)
      return core::fill(core::fill(context.texts["cup_lost"], "##2", match.stage->name), "##1",
                        match.other->name);
  return {};
}

void CupPage::addStrip(const api::GetTournamentInfo::Answer& cup) {
  const player::Player& player = context.player;
  const core::Texts& texts = context.texts;
  const std::int64_t state = player.getSetting("tournament_participation");
  const api::PlayerCard* opponent = cup.opponent();
  if (state == CupState::takesPart && !cup.target && cup.hasWon(player.getSetting("id"))) {
    const bool isMore = player.getSetting("tournament_active") < CupState::over;
    addLines(addBand(*strip, "-sel"), texts["victory_is_yours"], rgb(0xCEEE54),
             isMore ? texts["expect_next_stage"] : "");
  } else if (state == CupState::takesPart && !cup.target) {
    addLines(addBand(*strip), texts["counting_results"], CREAM);
  } else if (state == CupState::isOut) {
    Pane rest = addBand(*strip, "-bw");
    rest.left(140).add<Picture>("gui/popups/sad-soldier", Vec{0, 88});
    rest.right(40);
    addLines(rest, texts["dropped_out"], rgb(0xF07459), defeatText(cup));
  } else if (state == CupState::takesPart && opponent) {
    addOpponent(addBand(*strip), cup, *opponent);
  } else {
    addLines(addBand(*strip), texts["not_in_tournament"], CREAM,
             cup.next > 0 ? core::fill(texts["next_tournament"], "##1",
                                       localTime(context, player.now() + cup.next, ", "))
                          : "",  // older servers don't send `next`
             SAND);
  }
}

void CupPage::addOpponent(Pane rest, const api::GetTournamentInfo::Answer& cup,
                          const api::PlayerCard& opponent) {
  rest.right(272).add<kit::Button>(
      context, kit::plateButton(context.texts["to_battle"]),
      [this, target = cup.target] { window.chooseArmy({.kind = api::BattleKind::cup, .targetId = target}); });
  rest = rest.inside(0, 17);
  rest.left(24);
  Pane words = rest.left(206);
  words.top(32).write(context.texts["next_opponent"], 25, CREAM, Align::left);
  const auto left = [this, end = context.player.now() + cup.roundEnd] {
    return context.texts.withColon("time_left") + ' ' + core::clockText(end - context.player.now());
  };
  auto& clock = words.write(left(), 21, SAND, Align::left);
  clock.every(1000, [&clock, left](int) { clock.setText(left()); });
  kit::shake(rest.left(40).add<Picture>("gui/kit/arrow-right", Vec{30, 30}), 1000, {2, 0});
  rest.left(80, 6).add<kit::Avatar>(std::to_string(opponent.photo), 66);
  if (opponent.stars)
    if (const auto rank = context.player.generals.getMilitaryRank(*opponent.stars); rank.row) {
      rest.left(16, 18).add<Picture>("gui/popup-win-new/pogony/" + rank.row->pic, Vec{0, 54});
      rest.bottom(26).write(rank.row->name, 20, SAND, Align::left);
    }
  rest.write(opponent.name, 28, GOLD, Align::left);
}

void CupPage::showWaiting() {
  const player::Player& player = context.player;
  strip->clear();
  Pane rest = addBand(*strip).inside(70);
  const std::int64_t left = player.getSetting("tournament_start") - player.now();
  const std::int64_t state = player.getSetting("tournament_active");
  const bool isAhead = left > 0 && state == CupState::open;
  if (isAhead)
    rest.right(160)
        .add<kit::CountdownPlate>(
            context, [this] { after(0, [this] { showWaiting(); }); }, core::HOUR,
            kit::CountdownPlate::inHours)
        .start(left);
  rest.write(context.texts[isAhead                      ? "tournament_will_start"
                           : state != CupState::unknown ? "counting_results"
                                                        : "network_problems"],
             30, CREAM);
}

}
