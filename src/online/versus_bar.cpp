#include "online/versus_bar.h"

#include <utility>

#include "battle/constants.h"
#include "kit/sounds.h"

namespace online {

using battle::Side, engine::Picture, engine::rgb, engine::Vec;

namespace {
constexpr float HALF_LENGTH = 251, TIMER_X = 307;
constexpr int DRAW_COUNTDOWN = 120;  // seconds
}

VersusBar::Half VersusBar::half(const char* colour, float direction) {
  const auto fill = [&](const char* name) {
    auto& picture =
        add<Picture>(std::string("gui/netplay/bar-fill-") + name, Vec{HALF_LENGTH * direction, 12});
    picture.place({HALF_LENGTH / 2 * direction, -1});
    picture.wipe = {engine::Wipe::linear, 0, direction > 0 ? 0.f : 180.f};
    return &picture;
  };
  Half half{};
  half.fill = fill(colour);
  half.draw = fill("blue");
  half.box = &add<Group>();
  half.box->place({TIMER_X * direction, 0});
  half.box->add<Picture>(std::string("gui/netplay/timer-bg-") + colour, Vec{101, 45});
  half.time = &half.box->add<kit::Label>("", engine::TextStyle{.size = 26});
  return half;
}

VersusBar::VersusBar(engine::Parent parent, kit::Context& context, const battle::Zones& zones)
    : Group(parent), context(context), zones(zones) {
  place({app().stage().width / 2, 36});
  add<Picture>("gui/netplay/bar-bottom-fill", Vec{514, 34});
  enemy = half("red", -1);
  own = half("green", 1);
  add<Picture>("gui/netplay/bar-glass-add", Vec{510, 27});
  const auto sheet = app().pictures.sheet("particles/vs");
  for (Half* half : {&enemy, &own}) {
    half->glint =
        &add<engine::Sprite>(engine::Sequence{.name = "run",
                                              .frames = engine::frameRange(1, int(sheet->frames.size())),
                                              .time = 1000,
                                              .sheet = sheet});
    half->glint->look.blend = engine::Blend::add;
    half->glint->scale(0.25f);
    half->glint->play();
  }
  add<Picture>("gui/netplay/vs-small", Vec{37, 47});
  drawBox = &add<Group>();
  drawBox->y = 40;
  drawBox->add<Picture>("gui/netplay/timer-bg-blue", Vec{101, 45});
  drawTime = &drawBox->add<kit::Label>("", engine::TextStyle{.size = 26});
  refresh();
  eachFrame([this](engine::Ms) { refresh(); });
}

void VersusBar::show(Half& half, float direction, Picture* fill, float part, float hue) {
  for (Picture* one : {half.fill, half.draw}) one->wipe.shown = one == fill ? part : 0;
  half.box->visible = fill == half.fill;
  half.glint->visible = fill != nullptr;
  half.glint->x = HALF_LENGTH * part * direction;
  half.glint->look.hue = hue;
}

void VersusBar::setTime(kit::Label& label, int seconds) {
  if (shown == seconds) return;
  shown = seconds;
  label.setText(core::formatTime(seconds, ":").text);
}

void VersusBar::refresh() {
  const int toDraw = zones.secondsToDraw().value_or(DRAW_COUNTDOWN);
  const bool isDraw = toDraw < DRAW_COUNTDOWN;
  const Side holder = isDraw ? Side::none : zones.holder();
  const float part = isDraw ? 1 - float(toDraw) / float(DRAW_COUNTDOWN)
                            : 1 - float(zones.holdLeft()) / float(battle::ZONE_HOLDING_TIME);
  show(enemy, -1, isDraw ? enemy.draw : holder == Side::enemy ? enemy.fill : nullptr, part, 0);
  show(own, 1, isDraw ? own.draw : holder == Side::own ? own.fill : nullptr, part, isDraw ? 0 : -75);
  const bool isNew = std::exchange(drawBox->visible, isDraw) != isDraw;
  if (isNew) shown = -1;
  constexpr int AGAIN = 45;  // seconds before the draw: in a fight, players often miss the first message
  if (isDraw && (isNew || (toDraw == AGAIN && shown != AGAIN)))
    tell("button-1", context.texts["draw_is_near"]);
  if (isDraw)
    setTime(*drawTime, toDraw);
  else if (holder != Side::none)
    setTime(*(holder == Side::own ? own : enemy).time, zones.holdLeft());
}

void VersusBar::tell(Side taken) {
  const bool isOurs = taken == Side::own;
  tell(isOurs ? "zone-won" : "zone-lost",
       context.texts[isOurs ? "you_captured_the_base" : "enemy_captured_the_base"] + " (" +
           std::to_string(zones.owned(taken)) + "/5)");
}

void VersusBar::tell(const char* sound, const std::string& words) {
  context.sounds.play(sound);
  if (news) news->remove();
  news = &add<Group>();
  news->y = drawBox->visible ? 84 : 44;
  auto& text = news->add<kit::Label>(words, engine::TextStyle{.size = 26, .align = engine::Align::left});
  text.fit(560);
  const float width = text.width * text.xScale + 40;
  // A dark plate, because some maps are white.
  news->add<engine::Box>(Vec{width + 30, 40}, rgb(0x10170B, 0.7f), 10.f).toBack();
  news->add<Picture>("gui/basescene/info-icon", Vec{30, 31}).x = 15 - width / 2;
  text.x = 40 - width / 2;
  news->to({.alpha = 0}, {.time = 500, .delay = 5000}, [this] {
    news->remove();
    news = nullptr;
  });
}

}
