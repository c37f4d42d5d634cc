#include "battlefield/controls.h"

#include <algorithm>
#include <cmath>

#include "battle/referee.h"
#include "kit/press.h"
#include "kit/sounds.h"

namespace battlefield {

using engine::rgb, engine::Vec;

engine::Insets controlInsets(const engine::Stage& stage) {
  return {.left = stage.safe.left * 0.75f, .right = stage.safe.right * 0.75f};
}

void onQuickPress(kit::Context& context, engine::Node& control, std::function<void()> action) {
  control.onTap([](const engine::Tap&) { return true; });
  control.onTouch([&context, &control, action = std::move(action)](const engine::Touch& touch) {
    if (touch.phase != engine::Touch::ended || !control.hit(control.toLocal(touch.start))) return true;
    context.sounds.click();
    control.stop();
    control.scale(0.9f);
    control.to({.scale = 1}, {.time = 180, .ease = engine::ease::outBack});
    action();
    return true;
  });
}

engine::Group& addBackButton(kit::Context& context, engine::Group& controls, std::function<void()> pressed) {
  auto& back = controls.add<RoundButton>(57.f);
  back.place({61 + controlInsets(controls.app().stage()).left, 73});
  back.add<engine::Picture>("gui/missions/back-btn", Vec{112, 114});
  onQuickPress(context, back, pressed);
  kit::backKeyPresses(context, back, std::move(pressed));
  return back;
}

void addZoomButtons(kit::Context& context, engine::Group& controls, Camera& camera,
                    std::vector<float> scales) {
  camera.setZoom(scales.front());
  for (const bool isIn : {true, false}) {
    auto& button = controls.add<engine::Group>();
    // Leaves room for two columns of squads' buttons.
    button.place({controls.app().stage().width - 270, isIn ? 250.f : 380.f});
    button.add<engine::Picture>(isIn ? "zoom-in-btn" : "zoom-out-btn", Vec{124, 125});
    onQuickPress(context, button, [&camera, scales, isIn] {
      const float now = camera.zoom();
      float next = now;
      for (const float scale : scales)
        if (isIn ? scale > now && (next == now || scale < next)
                 : scale < now && (next == now || scale > next))
          next = scale;
      camera.setZoom(next);
    });
  }
}

void addLine(engine::Group& group, const std::string& words) {
  auto& text = group.add<kit::Label>(words, engine::TextStyle{.size = 26, .colour = rgb(0xF8E7AD)});
  text.fit(group.app().stage().width - 420);
  group.add<engine::Box>(Vec{text.bounds().width + 40, 46}, rgb(0x10170B, 0.7f), 10.f);
  text.toFront();
}

MissionTimer::MissionTimer(engine::Parent parent, kit::Context& context, const battle::Battle& battle)
    : Group(parent), battle(battle) {
  place({app().stage().width / 2, 0});
  auto& plate = add<engine::Picture>("gui/battle/top-text-bg", Vec{479, 122});
  plate.anchor = {0.5f, 0};
  plate.y = -44;  // the plate's upper part lies beyond the screen's edge
  const bool hold = battle.setup().mission.clock == core::MissionClock::holdOut;
  auto& title = add<kit::Label>(context.texts.withColon(hold ? "time_to_hold_out" : "time_to_win"),
                                engine::TextStyle{.size = 18, .align = engine::Align::right});
  title.place({-26, 30});
  title.fit(150);
  for (const float shadow : {2.f, 0.f}) {
    for (const char* name : {"gui/battle/timer-icon", "gui/battle/timer-arrow"}) {
      auto& picture = add<engine::Picture>(name);
      picture.place({0, 30 + shadow});
      if (shadow > 0) picture.look.tint = {0, 0, 0, 0.7f};
      if (std::string_view(name).ends_with("arrow"))
        picture.eachFrame([this, &picture](engine::Ms) {
          picture.rotation = float(std::fmod(this->battle.time() * 0.072, 360));
        });
    }
  }
  label = &add<kit::Label>(
      "", engine::TextStyle{.size = 39, .colour = rgb(0xFFC322), .align = engine::Align::left});
  label->place({28, 30});
  refresh();
  eachFrame([this](engine::Ms) { refresh(); });
}

void MissionTimer::refresh() {
  const int left = int(std::max(0.0, battle.referee().timeLeft().value_or(battle.setup().mission.timeLimit)));
  if (left == shownTime) return;
  shownTime = left;
  label->setText(std::to_string(left / 60) + ':' + core::twoDigits(left % 60));
}

PauseButton::PauseButton(engine::Parent parent, kit::Context& context, std::function<void(bool)> changed)
    : RoundButton(parent, 49) {
  pause = &add<engine::Picture>("gui/battle/pause-btn1", Vec{94, 96});
  go = &add<engine::Picture>("gui/battle/pause-btn2", Vec{94, 96});
  go->visible = false;
  onQuickPress(context, *this, [this, changed = std::move(changed)] {
    set(!isPaused);
    changed(isPaused);
    kit::ignoreRepeatedTaps(app());  // a double tap counts as one
  });
}

void PauseButton::set(bool is) {
  isPaused = is;
  pause->visible = !is;
  go->visible = is;
}

}
