#include "online/duels_window.h"

#include "api/server.h"
#include "kit/colours.h"
#include "kit/emblems.h"
#include "kit/icon.h"
#include "kit/message_box.h"
#include "kit/overlays.h"
#include "online/open_army.h"
#include "player/generals.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace online {

using namespace engine;

namespace {

// `CHALLENGE`: a row with its button below the name.
constexpr Vec PANEL{412, 400}, ROW{396, 108}, CHALLENGE{396, 132};
constexpr Ms EVERY = 10'000;
using kit::CREAM, kit::GOLD;

}

DuelsWindow::DuelsWindow(Parent parent, kit::Context& context)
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
  auto& button =
      body().add<kit::Button>(context, kit::plateButton(context.texts["search"]), [this] { search(); });
  button.place({292, 272});
  load();
  every(EVERY, [this](int) { load(); });
}

// A challenge lasts three minutes, so new ones may come and old ones end while the window is open.
void DuelsWindow::load() {
  context.server.ask(*this, api::GetDuels{}, [this](const api::Result<api::GetDuels>& duels) {
    const std::string told = api::textOf(duels ? *duels : api::GetDuels::Answer());
    if (told == shown || (!duels && !shown.empty())) return;
    shown = told;
    fill(*history, duels ? duels->history : std::vector<api::GetDuels::Duel>(), false);
    fill(*active, duels ? duels->active : std::vector<api::GetDuels::Duel>(), true);
    if (!duels) kit::showMessageWindow(context, app(), kit::Message::disconnect);
  });
}

ScrollView& DuelsWindow::addPanel(float x, const char* title, const char* icon) {
  Group& panel = body().add<Group>();
  panel.x = x;
  panel.add<Box>(PANEL + Vec{8, 60}, Colour{0, 0, 0, 0.28f}, 10).y = -8;
  kit::fitInto(panel.add<Picture>(icon), {34, 34}, {-176, -216});
  kit::write(panel, context.texts[title], 26, {10, -216}, GOLD, 320);
  auto& list = panel.add<ScrollView>(PANEL);
  list.y = 14;
  list.content().add<kit::Spinner>(context).place({PANEL.x / 2, 160});
  return list;
}

void DuelsWindow::fill(ScrollView& list, const std::vector<api::GetDuels::Duel>& duels, bool isOpen) {
  Group& rows = list.content();
  rows.clear();
  const Vec size = isOpen ? CHALLENGE : ROW;
  const float name = isOpen ? -42 : -20, rankLine = isOpen ? -10 : 20, room = isOpen ? 280 : 200;
  if (duels.empty())
    kit::write(rows, context.texts["none_so_far"], 23, {PANEL.x / 2, 160}, CREAM, PANEL.x - 40);
  float y = size.y / 2 + 4;
  for (const api::GetDuels::Duel& duel : duels) {
    const api::GetDuels::Enemy& enemy = duel.enemy;
    Group& row = rows.add<Group>();
    row.place({PANEL.x / 2, y});
    y += size.y + 6;
    row.add<Picture>(isOpen             ? "gui/duels/blk3"
                     : duel.result == 1 ? "gui/duels/blk1"
                                        : "gui/duels/blk2",
                     size);
    if (context.player.dict.generals.find(enemy.general)) {
      auto& portrait = row.add<kit::Icon>(context, kit::Icon::general, enemy.general);
      kit::fitInto(portrait, {84, 84}, {-146, 0});
    }
    if (enemy.clanFlag > 0) row.add<kit::ClanLogo>(context, enemy.clanFlag, 38).place({-112, 28});
    kit::write(row, enemy.name, 25, {-92, name}, {}, room, Align::left);
    const player::Generals::Rank rank = context.player.generals.getMilitaryRank(enemy.stars);
    auto& strap = row.add<Picture>("gui/popup-win-new/pogony/" + rank.pic);
    kit::fitInto(strap, {22, 46}, {-70, rankLine});
    strap.rotation = 90;
    kit::write(row, rank.row->name, 19, {-42, rankLine}, CREAM, room - 50, Align::left);
    Group& place = row.add<Group>();
    place.place({isOpen ? 48.f : 150.f, isOpen ? 34.f : 0.f});
    if (isOpen) place.scale(0.8f);
    auto& button =
        place.add<kit::Button>(context,
                               isOpen ? kit::plateButton(context.texts["accept_challenge"],
                                                         kit::ButtonColour::orange, kit::ButtonSize::wide)
                                      : kit::ButtonStyle{.onImg = {"gui/kit/btn-round-blue", 79, 80}},
                               [this, id = duel.target] { challenge(id); });
    if (!isOpen) button.add<Picture>("gui/kit/pointer-right", Vec{30, 34});
  }
  list.length = y;
}

void DuelsWindow::search() {
  if (closing() || !name->finish()) return;
  context.server.ask(*this, api::FindPlayer{name->value()},
                     [this](const api::Result<api::FindPlayer>& found) {
                       if (found && found->player > 0) return challenge(found->player);
                       kit::showMessageWindow(
                           context, app(), found ? kit::Message::user_not_found2 : kit::Message::disconnect);
                     });
}

void DuelsWindow::challenge(std::int64_t player) {
  if (closing()) return;
  closed = [&scenes = app().scenes, player] { scenes.go(OpenArmy{.targetId = player}); };
  hide();
}

}
