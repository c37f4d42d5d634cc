/*
 * Offers the points of a promotion one tap at a time and shows the general's skills as they would
 * become. drawSkill() wires the buttons to learn(), which notes the choice, redraws, and calls
 * hide() after the last point. Until the closing callback calls promote(), the choices exist just
 * in this window.
 */
#include "progress/promotion_window.h"

#include <algorithm>

#include "core/skills.h"
#include "kit/colours.h"
#include "player/generals.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace progress {

using namespace engine;
using kit::Pane;

PromotionWindow::PromotionWindow(Parent parent, kit::Context& context, int general)
    : Popup(parent, context,
            {.frame = "gui/building/building-popup", .title = context.texts["general_levelup"]}),
      player(context.player),
      general(general),
      points(player.generals.promotionPoints(general)) {
  player.generals.drawPromotionGadget(general);
  content = &body().add<Group>();
  rebuild();
  listen<store::SettingChanged>([this](const store::SettingChanged& changed) {
    if (!changed.is("premium_end") || closing()) return;
    // The general needs this->, because the constructor has a parameter of the same name that the
    // lambda doesn't capture. The maximum keeps the points from shrinking below those already
    // chosen.
    points = std::max(points, this->player.generals.promotionPoints(this->general));
    rebuild();
  });
}

void PromotionWindow::rebuild() {
  content->clear();
  const player::General* row = player.generals.generals.find(general);
  if (!row) return;
  // The general takes 246 and a gap of 14 out of 850, which leaves 590 for the skills.
  Pane rest(*content, {850, 412}, {0, -29});
  drawGeneral(rest.left(246, 14), *row);
  const int left = points - int(learned.size());
  rest.top(46, 15).write(context.texts["upgrades_available"] + ' ' + std::to_string(left), 30, GOLD);
  for (Skill skill : skillsOf(player, player.dict.generals[row->dict_general_id], row)) {
    // Shows the choices on top of the stored points. A skill stored one below MOST_POINTS closes
    // after one tap, even with points to spare.
    skill.learned += int(std::ranges::count(learned, skill.number));
    skill.fromGadgets = 0;
    drawSkill(rest.top(96, 10), skill, left > 0 && skill.learned < player::Generals::MOST_POINTS);
  }
  if (left > 0) rest.write(context.texts["upgrades_left"], 24, CREAM);
  addPremiumStrip(*content, context, "+ " + context.texts["gadget"]).y = 242;
}

void PromotionWindow::drawGeneral(Pane rest, const player::General& row) {
  const store::dict::General& dictGeneral = player.dict.generals[row.dict_general_id];
  addPortrait(rest.top(184, 2), context, dictGeneral, row.level, 0.98f);
  content->add<Picture>("gui/basescene/upgrade-arrow", Vec{54, 54}).place({-224, -206});
  rest.top(34).write(dictGeneral.name.text, 24);
  if (const int gadget = player.generals.drawPromotionGadget(general)) {
    rest.add<GadgetCard>(context, gadget, player.dict.gadgets[gadget].count, GadgetCard::square).scale(0.74f);
  } else {
    rest.add<Picture>("gui/kit/card-bg-small", Vec{176, 180});
    rest.inside(48).write(context.texts["empty"], 24, rgb(0xA7A48C));
  }
}

void PromotionWindow::drawSkill(Pane row, const Skill& skill, bool isOpen) {
  row.darken(0.3f, 10);
  // Cut off before the margin and the skill, which share the rest: 590 less 100, a gap of 5 and a
  // margin of 15 leaves 470.
  Pane side = row.right(100, 5);
  row.left(15);
  addSkill(row.inside(0, 22), context, skill);
  if (isOpen)
    side.bottom(24).write(context.texts.skillBonus(skill.number, core::skill(skill.number).rate), 20,
                          kit::GREEN);
  auto& button = side.add<kit::Button>(
      context,
      kit::ButtonStyle{.image = {isOpen ? "gui/kit/btn-round-green" : "gui/kit/btn-round-grey", 70, 72},
                       .tapPause = 0},
      [this, isOpen, number = skill.number] {
        if (isOpen) learn(number);
      });
  auto& plus = button.add<Picture>("gui/kit/plus", Vec{40, 40});
  plus.y = -2;
  if (!isOpen) plus.look.saturation = 0;
}

void PromotionWindow::learn(int skill) {
  // Stops a press that comes after the last point, when the window is already closing.
  if (closing() || int(learned.size()) >= points) return;
  learned.push_back(skill);
  rebuild();
  if (int(learned.size()) == points) hide();
}

void PromotionWindow::hide() {
  // A second call would set the callback again, so it ends here.
  if (closing()) return;
  closed = [&player = player, general = general, learned = learned, points = points] {
    std::ignore = player.generals.promote(general, learned, points);  // if it fails, it stays due
  };
  Popup::hide();
}

}
