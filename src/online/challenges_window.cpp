/*
 * Shows past duels and open challenges side by side, and leads from either list or from the search
 * field to the army scene. load() asks the server repeatedly and redraws both lists through fill()
 * and drawRow() only when the answer has changed. A button in a row and a successful search both
 * end in challenge(), which closes the window first and changes the scene afterwards.
 */
#include "online/challenges_window.h"

#include "api/server.h"
#include "kit/card.h"
#include "kit/colours.h"
#include "kit/emblems.h"
#include "kit/icon.h"
#include "kit/message_box.h"
#include "kit/overlays.h"
#include "kit/pane.h"
#include "online/open_army.h"
#include "player/generals.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace online {

using namespace engine;
using kit::Pane;

namespace {

constexpr Vec PANEL_SIZE{420, 460};
constexpr Ms REFRESH_INTERVAL = 10'000;
using kit::CREAM, kit::GOLD;

}

// The panels are built before the constructor's body runs, but after the Popup base. So addPanel()
// may use body() and the context, but not `name` or `button`, which aren't set yet.
ChallengesWindow::ChallengesWindow(Parent parent, kit::Context& context)
    : Popup(parent, context, {.frame = "gui/basescene/popup-914x711", .title = context.texts["duels"]}),
      history(&addPanel(-214, "duels_history", "gui/basescene/clock-icon-blue")),
      active(&addPanel(214, "your_challenges", "gui/kit/excl")) {
  body()
      .add<kit::RichText>(
          context.texts["send_challenge"],
          kit::RichStyle{.size = 23, .width = 170, .height = 70, .align = Align::left, .colour = CREAM})
      .place({-316, 272});
  name = &body().add<kit::InputBox>(
      context,
      kit::InputStyle{.placeholder = context.texts["invite_placeholder"], .limit = 40, .width = 360});
  name->place({-30, 272});
  name->submitted = [this] { search(); };
  button = &body().add<kit::Button>(context, kit::plateButton(context.texts["search"]), [this] { search(); });
  button->place({292, 272});
  load();
  every(REFRESH_INTERVAL, [this](int) { load(); });
}

// Called every 10 s while the window is open, because the list shows who is waiting for the player now. A
// challenger waits for three minutes at most.
void ChallengesWindow::load() {
  context.server.ask(*this, api::GetDuels{}, [this](const api::Result<api::GetDuels>& duels) {
    const std::string told = api::textOf(duels ? *duels : api::GetDuels::Answer());
    // An unchanged answer is ignored, since a redraw would rebuild every row and move the lists. A
    // failure counts only before the first answer: it empties the lists and shows the message
    // once. Later failures keep the old lists and stay silent.
    if (told == shown || (!duels && !shown.empty())) return;
    shown = told;
    fill(*history, duels ? duels->history : std::vector<api::GetDuels::Duel>(), false);
    fill(*active, duels ? duels->active : std::vector<api::GetDuels::Duel>(), true);
    if (!duels) kit::showMessageWindow(context, app(), kit::Message::disconnect);
  });
}

ScrollView& ChallengesWindow::addPanel(float x, const char* title, const char* icon) {
  Pane panel(body(), PANEL_SIZE, {x, -8});
  panel.darken(0.28f, 10);
  // Each cut takes its strip off the pane and leaves the rest, so the order of the cuts decides
  // the layout.
  Pane head = panel.top(44).inside(16, 5);
  head.left(34).fit<Picture>(icon);
  head.write(context.texts[title], 26, GOLD);
  panel = panel.inside(4, 8);
  auto& list = panel.add<ScrollView>(panel.size());
  // Turns until the first fill() clears the list.
  Pane(list).top(320).add<kit::Spinner>(context);
  return list;
}

void ChallengesWindow::fill(ScrollView& list, const std::vector<api::GetDuels::Duel>& duels, bool isOpen) {
  list.content().clear();
  Pane rows(list);
  rows.top(4);
  if (duels.empty()) rows.top(320).inside(20).write(context.texts["none_so_far"], 23, CREAM);
  for (const api::GetDuels::Duel& duel : duels) {
    Pane row = rows.top(isOpen ? 132 : 108, 6).inside(8);
    row.add<Picture>(isOpen             ? "gui/duels/blk3"
                     : duel.result == 1 ? "gui/duels/blk1"
                                        : "gui/duels/blk2",
                     row.size());
    drawRow(row.inside(10, 10), duel, isOpen);
  }
  list.returnToEnd();  // fewer players wait than before
}

void ChallengesWindow::drawRow(Pane row, const api::GetDuels::Duel& duel, bool isOpen) {
  const api::GetDuels::Enemy& enemy = duel.enemy;
  const Pane portrait = row.left(84, 12);
  if (context.player.dict.generals.find(enemy.general))
    portrait.fit<kit::Card>(context,
                            kit::Card::Props{.kind = kit::Card::Props::general, .dict_id = enemy.general});
  if (enemy.clanFlag > 0) {
    auto& logo = portrait.add<kit::ClanLogo>(context, enemy.clanFlag, 38);
    logo.place({logo.x + 34, logo.y + 28});
  }

  Group& place = (isOpen ? row.bottom(50) : row.right(76)).add<Group>();
  if (isOpen) place.scale(0.7f);
  // The handler copies the id and the name, because `duel` is gone when the player presses the
  // button.
  auto& button =
      place.add<kit::Button>(context,
                             isOpen ? kit::plateButton(context.texts["accept_challenge"],
                                                       kit::ButtonColour::orange, kit::ButtonSize::wide)
                                    : kit::ButtonStyle{.image = {"gui/kit/btn-round-blue", 79, 80}},
                             [this, id = duel.enemyId, name = enemy.name] { challenge(id, name); });
  if (!isOpen) button.add<Picture>("gui/kit/pointer-right", Vec{30, 34});

  const float line = isOpen ? 32 : 40;
  // An inset of half the height less one line leaves two lines around the middle: 64 for an open
  // challenge, 80 for a past duel.
  row = row.inside(0, row.height() / 2 - line);
  row.top(line).write(enemy.name, 25, {}, Align::left);
  const player::Generals::Rank rank = context.player.generals.getMilitaryRank(enemy.stars);
  auto& strap = row.left(46, 4).add<Picture>("gui/popup-win-new/pogony/" + rank.pic);
  // The strap is fitted upright into 22 by 46 and then turned, so it lies as wide as the strip of
  // 46 that was cut for it.
  kit::fitInto(strap, {22, 46}, {strap.x, strap.y});
  strap.rotation = 90;
  row.write(rank.row->name, 19, CREAM, Align::left);
}

void ChallengesWindow::search() {
  // The input field can submit as well, so a hidden button also means that a search is still
  // running and a second one must not start.
  if (closing() || !button->visible || !name->finish()) return;
  button->visible = false;
  auto& clock = body().add<kit::Spinner>(context, kit::Spinner::yellow);
  clock.place({button->x, button->y});
  context.server.ask(*this, api::FindPlayer{name->value()},
                     [this, &clock](const api::Result<api::FindPlayer>& found) {
                       clock.remove();
                       // The button comes back before the result is looked at, so the player can
                       // try again after a failure. An answer without a positive id means that
                       // nobody has this name.
                       button->visible = true;
                       if (found && found->player > 0) return challenge(found->player, name->value());
                       kit::showMessageWindow(
                           context, app(), found ? kit::Message::no_such_player : kit::Message::disconnect);
                     });
}

void ChallengesWindow::challenge(std::int64_t player, const std::string& opponent) {
  // An answer or a press that comes while the window is closing must not replace the chosen
  // opponent.
  if (closing()) return;
  // Holds the scenes and copies of the arguments, but not the window itself, so it doesn't depend
  // on the window when it runs. It must be set before hide().
  closed = [&scenes = app().scenes, player, opponent] {
    scenes.go(OpenArmy{.targetId = player, .opponent = opponent});
  };
  hide();
}

}
