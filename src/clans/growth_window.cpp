#include "clans/growth_window.h"

#include <algorithm>

#include "api/clans.h"
#include "api/server.h"
#include "kit/open_windows.h"
#include "player/player.h"
#include "player/wallet.h"
#include "progress/gadget_card.h"

namespace clans {

using namespace engine;
using kit::CREAM, kit::GOLD, kit::Pane, kit::write, progress::addPremiumStrip;

GrowthWindow::GrowthWindow(Parent parent, kit::Context& context, const api::ClanGrowth& growth,
                           const store::Goods& prize)
    : Popup(parent, context,
            {.frame = "gui/building/building-popup", .title = context.texts["clan_upgrade_header"]}),
      clan(growth),
      left(growthPoints(context.player)) {
  constexpr float LEFT = -302;
  // Logos from this number on are flags. The others are coats of arms: multiply blending hides their white
  // background.
  constexpr int FLAGS = 20;
  const int flag = clan.flag;
  Group& coat = body().add<Group>();
  coat.place({LEFT, -142});
  coat.add<Picture>(flag < FLAGS ? "gui/clans/clan-logo-def" : "gui/clans/clan-logoflag-def", Vec{176, 178});
  auto& sign = coat.add<Picture>("gui/translate/flags/coat/" + std::to_string(flag), Vec{122, 122});
  sign.mask = {.picture = "gui/hq/avatar-mask"};
  if (flag < FLAGS) sign.look.blend = Blend::multiply;
  coat.add<Picture>("gui/basescene/upgrade-arrow", Vec{54, 54}).place({78, -64});
  write(body(), context.texts["your_prize"], 24, {LEFT, -32}, CREAM, 230);
  kit::fitInto(body().add<kit::Card>(context, prize), {190, 184}, {LEFT, 80});

  content = &body().add<Group>();
  rebuild();
  listen<store::SettingChanged>([this](const store::SettingChanged& changed) {
    if (!changed.is("premium_end") || closing()) return;
    left = std::max(left, growthPoints(this->context.player) - int(chosenLines.size()));
    rebuild();
  });
}

void GrowthWindow::rebuild() {
  content->clear();
  Pane rest(*content, {590, 394}, {130, -39});
  rest.top(46).write(context.texts["upgrades_available"] + ' ' + std::to_string(left), 30, GOLD);
  rest.top(36).write(context.texts["clan_bars"], 22, CREAM);
  for (int line = 1; line <= 3; ++line) drawLine(rest.top(96, 8), line);
  addPremiumStrip(*content, context, {}).y = 242;
}

int GrowthWindow::pointsOf(int line) const {
  return clan.points[std::size_t(line - 1)] + int(std::ranges::count(chosenLines, line));
}

void GrowthWindow::drawLine(Pane row, int line) {
  const std::string name = LINES[std::size_t(line - 1)];
  const int percent = (100 * pointsOf(line) + clan.level.neededPoints - 1) / clan.level.neededPoints;
  row.darken(0.3f, 10);
  row.left(105).add<Picture>("gui/clans/clan-spec-" + name, Vec{76, 76});
  auto& button = row.right(100, 8).add<kit::Button>(
      context,
      kit::ButtonStyle{.image = {left > 0 ? "gui/kit/btn-round-green" : "gui/kit/btn-round-grey", 70, 72},
                       .tapPause = 0},
      [this, line] { give(line); });
  auto& plus = button.add<Picture>("gui/kit/plus", Vec{40, 40});
  plus.y = -2;
  if (left <= 0) plus.look.saturation = 0;
  row = row.inside(0, 10);
  Pane words = row.top(36);
  words.right(90).write(context.texts.percent(percent), 26, GOLD, Align::right);
  words.left(words.write(context.texts.withColon(name), 26, CREAM, Align::left).width + 10);
  words.write(context.texts.list("clan_prizes")[std::size_t(line - 1)], 21, CREAM, Align::left);
  row.inside(0, 7).bar(percent / 100.);
}

void GrowthWindow::give(int line) {
  if (closing() || left <= 0) return;
  chosenLines.push_back(line);
  --left;
  rebuild();
  if (left == 0) hide();
}

// The clan gets the points when the player has given all of them or closes the window. What is left then goes to the
// fullest line.
void GrowthWindow::hide() {
  if (closing()) return;
  const int fullest = std::ranges::max({1, 2, 3}, {}, [this](int line) { return pointsOf(line); });
  chosenLines.insert(chosenLines.end(), std::size_t(left), fullest);
  closed = [&context = context, lines = chosenLines] { context.server.send(api::AddClanPoints{lines}); };
  Popup::hide();
}

static void showGrowth(kit::Context& context, Group& view, const api::ClanGrowth& clan,
                       const store::Goods& prize) {
  player::Player& player = context.player;
  const std::int64_t victories = player.getSetting("upclan");  // without a prize yet
  if (!victories) return;
  if (!player.wallet.credit({prize}, [&] { return player.setSetting("upclan", victories - 1); })) return;
  auto& window = view.add<GrowthWindow>(context, clan, prize);
  if (victories > 1)
    window.onRemove([&context, place = Ref<Group>(view)] {
      if (place)
        place->after(0, [&context, place] { context.windows.open(kit::open::ClanSpoils{}, place.get()); });
    });
}

void addGrowth(kit::Context& context) {
  context.windows.add<kit::open::ClanSpoils>([&context](Group& view, const kit::open::ClanSpoils&) -> Node* {
    context.server.ask(view, api::GetClanInfo{context.player.getSetting("clan_id")},
                       [&context, &view](const api::Result<api::GetClanInfo>& clan) {
                         const auto prize = clan ? clanPrize(context.player, *clan) : std::nullopt;
                         if (prize)
                           context.windows.whenFree(view, [&context, &view, clan = *clan, prize = *prize] {
                             showGrowth(context, view, clan, prize);
                           });
                       });
    return nullptr;
  });
}

}
