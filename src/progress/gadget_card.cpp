#include "progress/gadget_card.h"

#include "core/skills.h"
#include "kit/animations.h"
#include "kit/button.h"
#include "kit/countdown.h"
#include "kit/icon.h"
#include "kit/open_windows.h"
#include "player/player.h"
#include "progress/skill_bar.h"
#include "store/dictionary.h"

namespace progress {

using namespace engine;
using kit::Pane;

namespace {

constexpr float READABLE = 0.95f;  // smallest scale at which a card's back can be read
constexpr Vec SQUARE{251, 253}, TALL{262, 330};

std::string frame(kit::Metal metal) { return "gui/commanders/gad-" + std::string(kit::metalName(metal)); }
std::string tallFrame(kit::Metal metal) {
  constexpr const char* WORDS[] = {"standart", "silver", "golden"};
  return "gui/gadgets/block-" + std::string(WORDS[int(metal)]) + '2';
}

}

Colour colourOf(kit::Metal metal) {
  return metal == kit::Metal::gold     ? rgb(0xFFE580)
         : metal == kit::Metal::silver ? rgb(0xACF9D2)
                                       : rgb(0xFFB985);
}

GadgetCard::GadgetCard(Parent parent, kit::Context& context, int dictGadgetId, int count, Shape shape)
    : Group(parent),
      context(context),
      gadget(context.player.dict.gadgets[dictGadgetId]),
      shape(shape),
      face(&add<Group>()) {
  if (shape == tall)
    addTallFront(count);
  else
    face->add<kit::Card>(
        context, kit::Card::Props{.kind = kit::Card::Props::gadget, .dict_id = gadget.id, .num = count});
  if (gadget.influence.empty() || gadget.unit_influence) return;
  Group& info = face->add<Group>();
  info.place(shape == tall ? Vec{86, -88} : Vec{88, -90});
  info.add<Box>(Vec{64, 64}, Colour{0, 0, 0, 0}).touchWhenHidden = true;
  info.add<Picture>("gui/basescene/info-icon", Vec{42, 0});
  info.onTap([this](const Tap&) {
    turn();
    return true;
  });
}

void GadgetCard::addTallFront(int count) {
  const kit::Metal metal = kit::metalOf(gadget);
  Pane rest(*face, TALL);
  rest.add<Picture>(tallFrame(metal), TALL);
  rest.top(78).inside(29, 0).text(gadget.name.text,
                                  {.size = 25, .height = 40, .lineHeight = 22.5f, .colour = colourOf(metal)});
  rest.bottom(104);  // room for the button
  rest.inside(36, -5).fit<kit::Icon>(context, kit::Icon::gadget, gadget.id);
  face->add<Picture>(frame(metal) + "-count", Vec{76, 57}).place({-76, -84});
  write(*face, std::to_string(count), 32, {-76, -87}, colourOf(metal), 50);
}

void GadgetCard::addButton(std::function<void(Group&)> draw) {
  button = std::move(draw);
  Group& place = face->add<Group>();
  place.y = 106;
  button(place);
}

void GadgetCard::turn() {
  context.sounds.click();
  if (!back) addBack();
  // The back of a small card overlaps the cards beside it, so the turned card must be in front of them.
  if (xScale < READABLE) {
    if (face->visible)
      toFront();
    else
      toBack();
  }
  if (face->visible)
    kit::flip(*face, *back);
  else
    kit::flip(*back, *face);
}

void GadgetCard::addBack() {
  back = &add<Group>();
  back->visible = false;
  // Enlarges the back of small cards, because its text couldn't be read otherwise.
  Group& sheet = back->add<Group>();
  if (xScale < READABLE) {
    sheet.scale(READABLE / xScale);
    parent()->toFront();
  }
  const kit::Metal metal = kit::metalOf(gadget);
  const bool isTall = shape == tall;
  Pane rest(sheet, isTall ? TALL : SQUARE);
  rest.add<Picture>(isTall ? tallFrame(metal) : frame(metal), rest.size());
  rest = rest.inside(25, 17);
  Pane head = rest.top(46);
  head.left(48).add<Picture>("gui/nii/info-icon-big", Vec{36, 0});
  head.write(context.texts["gadget_effect"], 28, colourOf(metal));
  if (isTall) rest.bottom(75);  // room for the button
  rest.darken(0.6f, 10);
  rest = rest.inside(7, 4);
  for (const store::dict::Influence& influence : gadget.influence) {
    const double value = influence.points * core::skill(influence.skill).rate;
    std::string number = context.texts.skillBonus(influence.skill, value);
    if (value == 0) number.erase(0, 1);
    Pane line = rest.top(55);
    line.right(66, 6).write(number, 24, value > 0 ? rgb(0xB1E64C) : rgb(0xE54E4E), Align::right);
    line.text(context.texts["skill_name_" + std::to_string(influence.skill)],
              {.size = 22, .height = 50, .lineHeight = 21, .align = Align::left, .colour = CREAM});
  }
  if (button) {
    Group& place = sheet.add<Group>();
    place.y = 106;
    button(place);
  }
  back->onTap([this](const Tap&) {
    turn();
    return true;
  });
}

// --- skills

void addSkill(Pane place, kit::Context& context, const Skill& skill) {
  const double rate = core::skill(skill.number).rate;
  const Pane bar = place.bottom(22);
  place.right(90, 6).write(context.texts.skillBonus(skill.number, skill.bonus()), 26, GOLD, Align::right);
  place.write(context.texts["skill_name_" + std::to_string(skill.number)], 21, CREAM, Align::left);
  bar.add<SkillBar>(context, SkillBar::wide, skill.own * rate, skill.learned * rate, skill.fromGadgets * rate,
                    skill.number, bar.size());
}

void addPortrait(const Pane& place, kit::Context& context, const store::dict::General& dictGeneral, int level,
                 float scale) {
  kit::Card::Props props{.kind = kit::Card::Props::general, .dict_id = dictGeneral.id};
  if (level > 0) props.num = level;
  place.add<kit::Card>(context, props).scale(scale);
}

Group& addPremiumStrip(Group& where, kit::Context& context, const std::string& andMore) {
  using core::DAY;
  const player::Player& player = context.player;
  const bool isPremium = player.isPremium();
  Group& strip = where.add<Group>();
  Pane row(strip, {850, 106});
  row.darken(0.35f, 10);
  row.left(118).add<Picture>(isPremium ? "gui/nii/info-icon-big" : "gui/premium/x3",
                             Vec{isPremium ? 56.f : 86.f, 0});
  std::vector<core::Placeholder> values;
  if (isPremium) {
    const player::Time left = player.getSetting("premium_end") - player.now();
    values.push_back({"##1", kit::daysText(context.texts, (left + DAY - 1) / DAY)});
  } else {
    values.push_back({"##1", context.texts["premium"]});
    values.push_back({"##2", context.texts["premium_desc_rate"]});
    values.push_back({"##3", andMore});
  }
  row.right(274).add<kit::Button>(context, kit::plateButton(context.texts[isPremium ? "extend" : "buy"]),
                                  [&context] { context.windows.open(kit::open::Premium{}); });
  row.text(context.texts[isPremium ? "renewal_premium_short" : "premium_desc_upgrades"],
           {.size = 26, .align = Align::left, .colour = CREAM}, values);
  return strip;
}

}
