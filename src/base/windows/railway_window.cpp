#include "base/windows/railway_window.h"

#include <algorithm>

#include "base/open_base.h"
#include "base/windows/amount_slider.h"
#include "base/windows/labels.h"
#include "core/lessons.h"
#include "kit/icon.h"
#include "kit/open_windows.h"
#include "kit/price_button.h"
#include "player/home_base.h"
#include "player/player.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace base {

using namespace engine;
using kit::Pane;

namespace {

std::string trackGain(const kit::Context& context, int building) {
  const player::Building& row = *context.player.homeBase.buildings.find(building);
  if (row.isUpgrading()) return context.texts["upgrade_info_research_need"];
  const auto& levels = context.player.dict.railway;
  const int now = levels.level(row.level).resource_total_count,
            next = std::max(levels.level(row.level + 1).resource_total_count, 1);
  const int part = 100 - 100 * now / next;  // rounded up
  return core::fill(core::fill(context.texts["increase_train_desc"], "##1", "20"), "##2",
                    context.texts.percent(part));
}

}

RailwayWindow::RailwayWindow(Parent parent, kit::Context& context, int building)
    : BuildingWindow(parent, context, building, trackGain),
      economy(player, app().bus),
      tracks(&room().add<Group>()) {
  rebuild();
  listen<store::SettingChanged>([this](const store::SettingChanged& changed) {
    if (changed.is("track_count") || changed.is("track1_arrival") || changed.is("track2_arrival")) rebuild();
  });
  listen<home::TrainArrived>([this](const home::TrainArrived&) { rebuild(); });
  onNewLevel([this] { rebuild(); });
  if (player.getSetting("balance") >= 50 && !player.getSetting("rzd_upgrade_show") &&
      guideToUpgrade(core::lesson::UPGRADE_STATION, context.texts["upgrade_station"]))
    player.setSetting("rzd_upgrade_show", 1);
}

void RailwayWindow::rebuild() {
  tracks->clear();
  Pane rest(*tracks, ROOM, ROOM * 0.5f);
  for (int track = 1; track <= 2; ++track) {
    Pane half = rest.left(ROOM.x / 2).inside(6, 4);
    half.frame();
    half.top(48, 28).write(context.texts.numbered("track", track), 25, rgb(0xDCC381));
    if (track <= economy.trackCount())
      drawTrack(half, track);
    else
      drawLocked(half);
  }
}

void RailwayWindow::drawTrack(Pane half, int track) {
  const int total = player.dict.railway.level(row().level).resource_total_count;
  const std::int64_t left = player.getSetting(home::TRACKS[track - 1].arrival) - player.now();
  Pane head = half.top(92);
  head.right(150).write(context.texts.withColon("total") + ' ' + std::to_string(total), 23);
  Group& train = head.add<Group>();
  train.scale(0.92f);
  train.add<Picture>("buildings/railwaystation/vag2").place({110, -46});
  train.add<Picture>("buildings/railwaystation/loco2").place({24, -6});
  addLoad(half.top(64, 20).inside(20), track, total, left <= 0);

  Pane horns = half.bottom(40), foot = half.bottom(76);
  if (left <= 0) {
    foot.add<kit::Button>(
        context, kit::plateButton(context.texts["get"], kit::ButtonColour::green, kit::ButtonSize::wide),
        [this] { std::ignore = economy.unloadTrains(); });
    return;
  }
  half.left(half.width() / 2 - 22, 8)
      .write(context.texts.withColon("arrival_in"), 22, rgb(0xE8E2C4), Align::right);
  showClock(half.write("", 30, rgb(0xFFC322), Align::left), [this, track] {
    const auto rest =
        std::max<std::int64_t>(player.getSetting(home::TRACKS[track - 1].arrival) - player.now(), 0);
    return core::clockText(rest);
  });
  Group& place = foot.add<Group>();
  auto& faster = place.add<kit::PriceButton>(
      context,
      kit::PriceStyle{.size = {320, 79},
                      .words = context.texts["accelerate"],
                      .colour = kit::ButtonColour::blue,
                      .checksMoney = false},
      store::Price{1, store::Currency::horns},
      [this, track, &place] { app().bus.send(SpeedUp{SpeedUp::train, track, place.toScreen()}); });
  // When the trains leave, `faster` replaces the buttons that unload them, on both tracks. A tap on the second of
  // these buttons must not press `faster`.
  if (left + 1 >= player.dict.railway.level(row().level).arrival_time)
    ignoreEarlyTaps(faster, kit::TIME_TO_NOTICE);
  drawHorns(horns.add<Group>());
}

void RailwayWindow::addLoad(Pane row, int track, int total, bool isLocked) {
  constexpr float CELLS[] = {36, 44, 0, 44, 36};
  const auto [soldiers, soldierCount, bar, steelCount, steel] = row.cells(CELLS);
  soldiers.add<kit::Icon>(context, store::Currency::soldiers, 0.5f);
  steel.add<kit::Icon>(context, store::Currency::steel, 0.5f);
  const auto show = [&men = soldierCount.write("", 26), &ore = steelCount.write("", 26), total](int amount) {
    const auto cargo = home::Economy::split(total, home::Economy::perMille(total, amount));
    men.setText(cargo.soldiers);
    ore.setText(cargo.steel);
  };
  // Steel and soldiers get at least a fifth each.
  const int now = economy.trainLoad(track).steel, least = total / 5;
  show(now);
  auto& slider = bar.add<AmountSlider>(context,
                                       AmountSlider::Style{.from = least,
                                                           .to = total - least,
                                                           .value = std::clamp(now, least, total - least),
                                                           .length = 150,
                                                           .isLocked = isLocked},
                                       show);
  slider.released = [this, track, total](int amount) {
    player.setSetting(home::TRACKS[track - 1].percent, home::Economy::perMille(total, amount));
  };
}

void RailwayWindow::drawLocked(Pane half) {
  half.bottom(40);
  Pane foot = half.bottom(76);
  half.top(108).add<Picture>("gui/kit/lock");
  half.inside(40).text(context.texts["twice_resources_no_brackets"], {.size = 25});
  if (context.windows.has<kit::open::RailwayOffer>())
    foot.add<kit::Button>(
        context, kit::plateButton(context.texts["unlock"], kit::ButtonColour::orange, kit::ButtonSize::wide),
        [this] { context.windows.open(kit::open::RailwayOffer{}); });
}

}
