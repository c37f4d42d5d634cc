#include "online/zone_signs.h"

#include <algorithm>
#include <cmath>

#include "kit/icon.h"
#include "kit/press.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace online {

using battle::Side, battlefield::toVec, engine::Picture, engine::rgb, engine::Vec;

namespace {
// From the flagpole to the picture of the unit that the zone gives next.
constexpr Vec TO_NEXT_UNIT{-58, -100};
constexpr Vec ZONE_SIZE{323, 163};
constexpr float POLE_FOOT = 0.9f, LOWERED_FLAG_Y = -42, FLAG_WAY = 70;
constexpr float GREEN_HUE = -75;  // turns the red flag green
constexpr double WAVE_MS = 900;
const engine::TextStyle CLOCK{.size = 20, .colour = rgb(0xFEC221), .align = engine::Align::left};
}

ZoneSigns::ZoneSigns(engine::Parent parent, kit::Context& context, battlefield::Field& field,
                     const battle::Zones& zones, std::function<void(int)> called)
    : Group(parent),
      context(context),
      field(field),
      zones(zones),
      called(std::move(called)),
      pole(field.pictures().picture("gui/netplay/flagpole")),
      buoy(field.pictures().picture("gui/netplay/buoy")),
      white(field.pictures().picture("gui/netplay/flag-white")),
      flag(field.pictures().sheet("gui/netplay/flag")),
      star(field.pictures().picture("gui/netplay/flag-star")) {
  for (const battle::Zone& zone : zones.all()) {
    Sign& sign = signs[std::size_t(zone.number - 1)];
    const Vec at = toVec(zone.centrePoint);
    const auto area = [&](const char* name) {
      auto& picture = field.onGround().add<Picture>(std::string("gui/netplay/zone-") + name, ZONE_SIZE);
      picture.place(at);
      picture.wipe = {engine::Wipe::radial, 0, 90};
      return &picture;
    };
    sign.grey = area("grey");
    sign.grey->wipe.shown = 1;
    sign.green = area("green");
    sign.red = area("red");

    sign.next = &add<Group>();
    sign.next->place(at + TO_NEXT_UNIT);
    sign.next->add<Picture>("gui/distribution/btn-def", Vec{72, 73});
    sign.portrait = &sign.next->add<Group>();
    sign.clock = &add<Group>();
    sign.clock->place(at + TO_NEXT_UNIT + Vec{0, 48});
    // A dark plate, because some maps are white.
    sign.clock->add<engine::Box>(Vec{82, 28}, rgb(0x10170B, 0.7f), 8.f).x = -4;
    sign.clock->add<Picture>("gui/basescene/clock-icon-blue", Vec{22, 22}).x = -28;
    sign.time = &sign.clock->add<kit::Label>("", CLOCK);
    sign.time->x = -13;
  }
  // Hasty players tap the picture of a unit that isn't ready yet. This mustn't send the selected units there.
  field.input.intercept = [this](const battlefield::PickedTarget& target) {
    const Vec at = toVec(core::centre(target.cell));
    return !target.unit && std::ranges::any_of(this->zones.all(), [&](const battle::Zone& zone) {
      const Group& picture = *signs[std::size_t(zone.number - 1)].next;
      return zone.owner == Side::own && picture.visible &&
             std::hypot(at.x - picture.x, at.y - picture.y) < 40;
    });
  };
  field.drawStanding = [this](battlefield::SpriteLayer& layer) { drawFlags(layer); };
  refresh(0);
  eachFrame([this](engine::Ms elapsed) { refresh(elapsed); });
}

void ZoneSigns::addPortrait(Group& to, int unit, float width) {
  const auto& row = context.player.dict.units[unit];
  const auto mode = row.family() == core::Family::infantry ? kit::IconMode::pin : kit::IconMode::plain;
  to.add<Picture>(kit::unitPicture(row, mode), Vec{width, 0});
}

void ZoneSigns::refresh(engine::Ms elapsed) {
  time += elapsed;
  for (const battle::Zone& zone : zones.all()) {
    Sign& sign = signs[std::size_t(zone.number - 1)];
    const float raised = zone.flagHeight();
    sign.grey->alpha = 1 - raised;
    sign.green->wipe.shown = zone.shownFlag() == Side::own ? raised : 0;
    sign.red->wipe.shown = zone.shownFlag() == Side::enemy ? raised : 0;

    const bool isReady = zones.isReady(zone.number, Side::own);
    if (isReady && !sign.pin) showPin(sign, zone);
    if (sign.pin) sign.pin->place(pinPlace(zone));
    if (!isReady && sign.pin) {
      sign.pin->touchWhenHidden = false;
      sign.pin->to({.alpha = 0}, {300}, [pin = sign.pin] { pin->remove(); });
      sign.pin = nullptr;
    }
    sign.next->visible = zone.unitKind && !isReady;
    if (sign.unit != zone.unitKind) {
      sign.portrait->clear();
      addPortrait(*sign.portrait, sign.unit = zone.unitKind, 54);
    }
    const auto seconds = zones.secondsToUnit(zone.number);
    sign.clock->visible = seconds.has_value();
    if (seconds && *seconds != sign.seconds) {
      sign.seconds = *seconds;
      sign.time->setText(core::formatTime(*seconds, ":").text);
    }
  }
}

// Moves the pin away from the buttons at the screen's edges, because the buttons would cover the pin.
Vec ZoneSigns::pinPlace(const battle::Zone& zone) const {
  constexpr Vec TO_THE_HEAD{0, -64};
  constexpr float PIN_RADIUS = 50, COVERED_LEFT = 180;  // `COVERED_LEFT`: right edge of the action buttons
  Vec at = toVec(zone.centrePoint) + TO_NEXT_UNIT + Vec{0, 60};
  const engine::Rect view = field.camera().view();
  if (!view.contains(at + TO_THE_HEAD)) return at;
  const float zoom = field.camera().zoom();
  const float left = view.left + (COVERED_LEFT + app().stage().safe.left) / zoom + PIN_RADIUS;
  return {std::max(left, std::min(at.x, view.right() - field.coveredRight / zoom - PIN_RADIUS)),
          std::min(at.y, view.bottom() - field.coveredBottom / zoom)};
}

void ZoneSigns::showPin(Sign& sign, const battle::Zone& zone) {
  sign.pin = &add<Group>();
  auto& shadow = sign.pin->add<Picture>("basescene/pin-shadow", Vec{80, 29});
  auto& body = sign.pin->add<Group>();
  auto& picture = body.add<Picture>("basescene/res-sol", Vec{97, 108});
  picture.anchor = {0.5f, 1};
  auto& portrait = body.add<Group>();
  portrait.y = -64;
  addPortrait(portrait, zone.unitKind, 66);
  const bool isShip = context.player.dict.units[zone.unitKind].family() >= core::Family::transportShip;
  body.add<kit::Label>(isShip ? "1" : "3", engine::TextStyle{.size = 24, .colour = rgb(0xF8E7AD)})
      .place({32, -36});
  sign.pin->every(1600, [&body, &shadow](int) {
    body.to({.y = 0}, {.time = 800, .ease = engine::ease::inQuart},
            [&body] { body.to({.y = -30}, {.time = 800, .ease = engine::ease::outQuart}); });
    shadow.to({.scale = 1}, {.time = 800, .ease = engine::ease::inQuart},
              [&shadow] { shadow.to({.scale = 0.5f}, {.time = 800, .ease = engine::ease::outQuart}); });
  });
  body.y = -30;
  shadow.scale(0.5f);
  kit::onPress(context, *sign.pin, [this, number = zone.number] { called(number); }, kit::Press::push);
}

void ZoneSigns::drawFlags(battlefield::SpriteLayer& layer) const {
  for (const battle::Zone& zone : zones.all()) {
    const Vec foot = toVec(zone.centrePoint);
    layer.draw({.image = zones.isAtSea(zone.number) ? &buoy : &pole,
                .at = foot,
                .anchor = {0.5f, POLE_FOOT},
                .depth = foot.y});
    const bool isWhite = zone.motion == battle::Zone::still && zone.flag == Side::none;
    if (isWhite) {
      layer.draw(
          {.image = &white, .at = foot + Vec{12, LOWERED_FLAG_Y - FLAG_WAY + 12}, .depth = foot.y + 0.5f});
      continue;
    }
    if (zone.motion == battle::Zone::down) continue;
    static const engine::Look GREEN_FLAG{.hue = GREEN_HUE};
    const int frame = 1 + int(time / WAVE_MS * flag.frames()) % flag.frames();
    const bool isOurs = zone.shownFlag() == Side::own;
    const Vec at = foot + Vec{25, LOWERED_FLAG_Y - FLAG_WAY * zone.flagHeight()};
    layer.draw({.image = &flag,
                .frame = frame,
                .at = at,
                .look = isOurs ? &GREEN_FLAG : nullptr,
                .depth = foot.y + 0.5f});
    if (isOurs) layer.draw({.image = &star, .at = at, .depth = foot.y + 0.6f});
  }
}

}
