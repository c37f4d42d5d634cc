#include "progress/gadget_card.h"

#include "core/skills.h"
#include "kit/animations.h"
#include "kit/button.h"
#include "kit/countdown.h"
#include "kit/icon.h"
#include "kit/windows.h"
#include "player/player.h"
#include "progress/skill_bar.h"
#include "store/dictionary.h"

namespace progress {

using namespace engine;

namespace {

constexpr float READABLE = 0.95f;  // scale from which a card's back can be read
constexpr Vec SQUARE{251, 253}, TALL{262, 330};

std::string frame(kit::Metal metal) { return "gui/commanders/gad-" + std::string(kit::name(metal)); }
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
  info.onTap([this](const Tap&) { return turn(), true; });
}

void GadgetCard::addTallFront(int count) {
  const kit::Metal metal = kit::metalOf(gadget);
  face->add<Picture>(tallFrame(metal), TALL);
  TextStyle style{.size = 25, .colour = colourOf(metal), .lineHeight = 0.9f};
  style.size = kit::fittingSize(app(), gadget.name.text, style, {204, 40});
  face->add<kit::TextShadow>(kit::wrap(app(), gadget.name.text, style, 204), style).y = -126;
  auto& icon = face->add<kit::Icon>(context, kit::Icon::gadget, gadget.id);
  kit::fitInto(icon, {190, 158}, {0, -18});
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
  // The readable side is larger than the place, so it comes to the front.
  if (xScale < READABLE) face->visible ? toFront() : toBack();
  face->visible ? kit::flip(*face, *back) : kit::flip(*back, *face);
}

void GadgetCard::addBack() {
  back = &add<Group>();
  back->visible = false;
  // On small cards the picture can still be recognised, but the text on this side couldn't be read.
  Group& sheet = back->add<Group>();
  if (xScale < READABLE) sheet.scale(READABLE / xScale), parent()->toFront();
  const kit::Metal metal = kit::metalOf(gadget);
  const bool isTall = shape == tall;
  sheet.add<Picture>(isTall ? tallFrame(metal) : frame(metal), isTall ? TALL : SQUARE);
  const float top = isTall ? -124.f : -86.f, pitch = isTall ? 54.f : 56.f;
  sheet.add<Box>(Vec{212, isTall ? 166.f : 176.f}, Colour{0, 0, 0, 0.6f}, 10).y = top + (isTall ? 114 : 108);
  sheet.add<Picture>("gui/nii/info-icon-big", Vec{36, 0}).place({-82, top});
  write(sheet, context.texts["gadget_effect"], 28, {16, top}, colourOf(metal), 150);
  float y = top + (isTall ? 58.f : 52.f);
  for (const store::dict::Influence& influence : gadget.influence) {
    const double value = influence.points * core::SKILLS[std::size_t(influence.skill - 1)].rate;
    const std::string words = context.texts["skill_name_" + std::to_string(influence.skill)];
    constexpr float LEFT = -99, WIDTH = 132;
    TextStyle style{.size = 22, .colour = CREAM, .align = Align::left, .lineHeight = 0.95f};
    style.size = kit::fittingSize(app(), words, style, {WIDTH, 50});
    sheet.add<kit::TextShadow>(kit::wrap(app(), words, style, WIDTH), style).place({LEFT, y});
    std::string text = percentText(context.texts, value);
    if (value == 0) text.erase(0, 1);
    write(sheet, text, 24, {100, y}, value > 0 ? rgb(0xB1E64C) : rgb(0xE54E4E), 66, Align::right);
    y += pitch;
  }
  if (button) {
    Group& place = sheet.add<Group>();
    place.y = 106;
    button(place);
  }
  back->onTap([this](const Tap&) { return turn(), true; });
}

// --- skills

Group& addSkill(Group& where, kit::Context& context, const Skill& skill, Vec at, float width) {
  Group& row = where.add<Group>();
  row.place(at);
  write(row, context.texts["skill_name_" + std::to_string(skill.number)], 21, {0, 12}, CREAM, width - 96,
        Align::left);
  write(row, percentText(context.texts, skill.percent()), 26, {width, 11}, GOLD, 90, Align::right);
  const double rate = core::SKILLS[std::size_t(skill.number - 1)].rate;
  row.add<SkillBar>(context, SkillBar::wide, skill.own * rate, skill.learned * rate, skill.worn * rate,
                    skill.number, Vec{width, 22})
      .place({width / 2, 38});
  return row;
}

Group& addPortrait(Group& where, kit::Context& context, const store::dict::General& meta, int level, Vec at,
                   float scale) {
  kit::Card::Props props{.kind = kit::Card::Props::general, .dict_id = meta.id};
  if (level > 0) props.num = level;
  auto& card = where.add<kit::Card>(context, props);
  card.place(at);
  card.scale(scale);
  return card;
}

Group& addPremiumStrip(Group& where, kit::Context& context, const std::string& andMore) {
  using core::DAY;
  const player::Player& player = context.player;
  const bool isPremium = player.isPremium();
  Group& strip = where.add<Group>();
  strip.add<Box>(Vec{850, 106}, Colour{0, 0, 0, 0.35f}, 10);
  strip.add<Picture>(isPremium ? "gui/nii/info-icon-big" : "gui/premium/x3", Vec{isPremium ? 56.f : 86.f, 0})
      .x = -366;
  std::vector<core::Placeholder> values;
  if (isPremium) {
    const player::Time left = player.getSetting("premium_end") - player.now();
    values.push_back({"##1", kit::dayCount(context.texts, (left + DAY - 1) / DAY)});
  } else {
    values.push_back({"##1", context.texts["premium"]});
    values.push_back({"##2", context.texts["premium_desc_rate"]});
    values.push_back({"##3", andMore});
  }
  strip
      .add<kit::RichText>(
          context.texts[isPremium ? "renewal_premium_short" : "premium_desc_upgrades"],
          kit::RichStyle{.size = 26, .width = 440, .height = 90, .align = Align::left, .colour = CREAM},
          std::span(std::as_const(values)))
      .x = -86;
  strip
      .add<kit::Button>(
          context, kit::plateButton(context.texts[isPremium ? "extend" : "buy"], kit::ButtonColour::green),
          [&context] { context.windows.open(kit::open::Premium{}); })
      .x = 288;
  return strip;
}

}
