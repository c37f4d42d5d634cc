/*
 * Lets the player spread the points of a promotion over a general's skills. Chosen skills are
 * gathered in a list and merely drawn as if learned; they are handed to the player's data in the
 * callback that hide() sets. Each choice goes through learn(), which redraws and closes the window
 * as soon as the points are used up.
 */
#include "progress/levelup_window.h"

#include <algorithm>

#include "core/skills.h"
#include "kit/colours.h"
#include "player/generals.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace progress {

using namespace engine;

namespace {

constexpr int MOST = 20;  // most points that a general can learn in one skill

}

LevelupWindow::LevelupWindow(Parent parent, kit::Context& context, int general)
    : Popup(parent, context,
            {.frame = "gui/building/building-popup", .title = context.texts["general_levelup"]}),
      player(context.player),
      general(general),
      points(player.generals.levelupPoints(general)) {
  player.generals.levelupGadget(general);
  content = &body().add<Group>();
  draw();
  // Premium bought while the window is open can raise the points. The larger number is kept, so
  // points never fall below what has been given out: with 1 of 3 chosen, a rise to 5 leaves 4.
  listen<store::SettingChanged>([this](const store::SettingChanged& changed) {
    if (changed.name != "premium_end" || closing()) return;
    points = std::max(points, this->player.generals.levelupPoints(this->general));
    draw();
  });
}

void LevelupWindow::draw() {
  content->clear();
  const player::General* row = player.generals.generals.find(general);
  if (!row) return;
  const store::dict::General& meta = player.dict.generals[row->dict_general_id];
  constexpr float LEFT = -302;
  addPortrait(*content, context, meta, row->level, {LEFT, -142}, 0.98f);
  content->add<Picture>("gui/basescene/upgrade-arrow", Vec{54, 54}).place({LEFT + 78, -206});
  write(*content, meta.name.text, 24, {LEFT, -32}, {}, 230);
  if (const int gadget = player.generals.levelupGadget(general)) {
    content->add<GadgetCard>(context, gadget, player.dict.gadgets[gadget].count, GadgetCard::square)
        .place({LEFT, 82});
    content->child(content->count() - 1).scale(0.74f);
  } else {
    content->add<Picture>("gui/kit/card-bg-small", Vec{176, 180}).place({LEFT, 82});
    write(*content, context.texts["empty"], 24, {LEFT, 82}, rgb(0xA7A48C), 150);
  }

  const int left = points - int(learned.size());
  write(*content, context.texts["upgrades_available"] + ' ' + std::to_string(left), 30, {130, -212}, GOLD,
        560);
  float y = -170;
  for (Skill skill : skillsOf(player, meta, row)) {
    // Adds the choices that aren't stored yet, so 4 learned points and two taps show 6. Gadget
    // points are set to 0 to leave them out.
    skill.learned += int(std::ranges::count(learned, skill.number));
    skill.worn = 0;
    content->add<Box>(Vec{590, 96}, Colour{0, 0, 0, 0.3f}, 10).place({130, y + 44});
    addSkill(*content, context, skill, {-150, y + 14}, 470);
    // A full skill is closed even while points remain, and its grey button ignores presses.
    const bool isOpen = left > 0 && skill.learned < MOST;
    auto& button = content->add<kit::Button>(
        context,
        kit::ButtonStyle{.onImg = {isOpen ? "gui/kit/btn-round-green" : "gui/kit/btn-round-grey", 70, 72},
                         .lock = 0},
        [this, isOpen, number = skill.number] {
          if (isOpen) learn(number);
        });
    button.place({375, y + (isOpen ? 36 : 44)});
    if (isOpen)
      write(*content, percentText(context.texts, core::SKILLS[std::size_t(skill.number - 1)].rate), 20,
            {375, y + 80}, kit::GREEN, 80);
    auto& plus = button.add<Picture>("gui/kit/plus", Vec{40, 40});
    plus.y = -2;
    if (!isOpen) plus.look.saturation = 0;
    y += 106;
  }
  if (left > 0) write(*content, context.texts["upgrades_left"], 24, {130, y + 10}, CREAM, 590);
  addPremiumStrip(*content, context, "+ " + context.texts["gadget"]).y = 242;
}

void LevelupWindow::learn(int skill) {
  // Keeps the list from growing beyond the points, and ignores presses while the window closes.
  if (closing() || int(learned.size()) >= points) return;
  learned.push_back(skill);
  draw();
  if (int(learned.size()) == points) hide();
}

void LevelupWindow::hide(bool) {
  if (closing()) return;
  // Copies the choices, so the callback doesn't depend on the window; the player is held by
  // reference and must still exist. The full number of points goes along, because the list is
  // shorter when the player closes early.
  closed = [&player = player, general = general, learned = learned, points = points] {
    player.generals.applyLevelup(general, learned, points);
  };
  Popup::hide();
}

}
