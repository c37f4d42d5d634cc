#include "base/windows/railway_window.h"

#include <algorithm>
#include <cmath>

#include "base/scene/amount_slider.h"
#include "base/scene/building_view.h"
#include "core/lessons.h"
#include "kit/icon.h"
#include "kit/price_button.h"
#include "player/home_base.h"
#include "player/player.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace base {

using namespace engine;

namespace {

struct Keys {
  store::NumberKey arrival, percent;
};
constexpr Keys KEYS[] = {{"track1_arrival", "track1_percent"}, {"track2_arrival", "track2_percent"}};

std::string trackGain(const kit::Context& context, int building) {
  const player::Building& row = *context.player.homeBase.buildings.find(building);
  if (row.status == player::Building::upgrading) return context.texts["upgrade_info_research_need"];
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
  draw();
  listen<home::TrainsChanged>([this](const home::TrainsChanged&) { draw(); });
  listen<home::TrainArrived>([this](const home::TrainArrived&) { draw(); });
  if (player.getSetting("balance") >= 50 && !player.getSetting("rzd_upgrade_show") &&
      guideToUpgrade(core::lesson::UPGRADE_STATION, context.texts["upgrade_station"]))
    player.setSetting("rzd_upgrade_show", 1);
}

void RailwayWindow::draw() {
  tracks->clear();
  for (int track = 1; track <= 2; ++track) {
    Group& half = tracks->add<Group>();
    half.place({ROOM.x * (track == 1 ? 0.25f : 0.75f), ROOM.y / 2});
    auto& ground = half.add<Box>(Vec{ROOM.x / 2 - 12, ROOM.y - 8}, Colour{0, 0, 0, 0.28f}, 10);
    ground.stroke = {rgb(0x8E8A55, 0.5f), 1.5f};
    kit::write(half, context.texts.numbered("track", track), 25, {0, -184}, rgb(0xDCC381), 300);
    track <= economy.trackCount() ? drawTrack(half, track) : drawLocked(half);
  }
}

void RailwayWindow::drawTrack(Group& half, int track) {
  const Keys& keys = KEYS[track - 1];
  Group& train = half.add<Group>();
  train.place({-112, -92});
  train.scale(0.92f);
  train.add<Picture>("buildings/railwaystation/vag2").place({150, -40});
  train.add<Picture>("buildings/railwaystation/loco2").place({64, 0});

  const int total = player.dict.railway.level(row().level).resource_total_count;
  kit::write(half, context.texts.headed("total") + ' ' + std::to_string(total), 23, {118, -86}, {}, 130);

  Group& load = half.add<Group>();
  load.y = -8;
  load.add<kit::Icon>(context, store::Currency::soldiers, 0.5f).place({-174, 0});
  load.add<kit::Icon>(context, store::Currency::steel, 0.5f).place({172, 0});
  auto& soldiers = kit::write(load, "", 26, {-134, 0}, {}, 44);
  auto& steel = kit::write(load, "", 26, {134, 0}, {}, 44);
  const auto show = [&soldiers, &steel](home::Economy::Cargo cargo) {
    soldiers.setText(cargo.soldiers);
    steel.setText(cargo.steel);
  };
  const home::Economy::Cargo now = economy.calcTrainLoad(track);
  show(now);
  const std::int64_t left = player.getSetting(keys.arrival) - player.now();
  const int least = total / 5;  // each gets at least a fifth
  auto& slider =
      load.add<AmountSlider>(context,
                             AmountSlider::Style{.from = least,
                                                 .to = total - least,
                                                 .value = std::clamp(now.steel, least, total - least),
                                                 .length = 150,
                                                 .isLocked = left <= 0},
                             [show, total](int amount) { show({amount, total - amount}); });
  slider.released = [this, keys, total](int amount) {
    const double share = double(amount) * 1000 / std::max(total, 1);
    player.setSetting(keys.percent, std::int64_t(amount > total / 2 ? std::floor(share) : std::ceil(share)));
  };

  if (left <= 0) {
    auto& take = half.add<kit::Button>(context,
                                       kit::ButtonStyle{.onImg = {"gui/kit/btn-wide-green", 320, 79},
                                                        .onLabel = context.texts["get"],
                                                        .labelSize = 30,
                                                        .yShift = -5},
                                       [this] { economy.unloadTrains(); });
    take.y = 132;
    return;
  }
  kit::write(half, context.texts.headed("arrival_in"), 22, {-30, 68}, rgb(0xE8E2C4), 200, Align::right);
  auto& clock = kit::write(half, "", 30, {-14, 68}, rgb(0xFFC322), 150, Align::left);
  const auto tick = [this, &clock, keys] {
    const auto rest = std::max<std::int64_t>(player.getSetting(keys.arrival) - player.now(), 0);
    clock.setText(core::formatTime(rest, ":", rest >= 3600).text);
  };
  tick();
  clock.listen<core::SecondTicker>([tick](const core::SecondTicker&) { tick(); });
  auto& faster = half.add<kit::PriceButton>(
      context,
      kit::PriceStyle{.size = {320, 79},
                      .words = context.texts["accelerate"],
                      .colour = kit::ButtonColour::blue,
                      .takes = false},
      store::Price{1, store::Currency::horns}, [this, track, &half] {
        const Vec at = half.toScreen({0, 132});
        app().bus.send(BoostProcess{BoostProcess::will, BoostProcess::train, track, at});
      });
  faster.y = 132;
  // The train has just left. One button unloads both trains, so a tap may still be meant for the other
  // train's cargo.
  if (left + 1 >= player.dict.railway.level(row().level).arrival_time) waitsForNewTaps(faster);
  drawHorns(half).y = 188;
}

void RailwayWindow::drawLocked(Group& half) {
  half.add<Picture>("gui/kit/lock").y = -70;
  half.add<kit::RichText>(context.texts["twice_resources_no_brackets"],
                          kit::RichStyle{.size = 25, .width = 340, .height = 110})
      .y = 26;
  if (!context.windows.has<kit::open::RailwayOffer>()) return;
  auto& buy = half.add<kit::Button>(context,
                                    kit::ButtonStyle{.onImg = {"gui/kit/btn-wide-orange", 320, 79},
                                                     .onLabel = context.texts["unlock"],
                                                     .labelSize = 28,
                                                     .yShift = -5},
                                    [this] { context.windows.open(kit::open::RailwayOffer{}); });
  buy.y = 132;
}

}
