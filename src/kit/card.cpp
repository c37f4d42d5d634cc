#include "kit/card.h"

#include "core/constants.h"
#include "kit/animations.h"
#include "player/player.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace kit {

using namespace engine;

Card::Props Card::propsOf(const store::Goods& goods) {
  Card::Props props;
  props.num = goods.number;
  props.dict_id = goods.id;
  switch (goods.kind) {
    case store::Goods::unit:
      props.kind = Card::Props::unit;
      break;
    case store::Goods::gadget:
      props.kind = Card::Props::gadget;
      break;
    case store::Goods::general:
      props.kind = Card::Props::general;
      break;
    case store::Goods::building:
    case store::Goods::buildingParts:
      props.kind = Card::Props::building;
      break;
    case store::Goods::balance:
    case store::Goods::steel:
    case store::Goods::soldiers:
    case store::Goods::badges:
    case store::Goods::horns:
    case store::Goods::gold:
      props.kind = Card::Props::resource;
      props.currency = store::Currency(goods.kind);
      break;
    case store::Goods::reward:
      props.kind = Card::Props::reward;
      break;
    default:
      props.kind = Card::Props::other;
      props.goods = goods.kind;
  }
  return props;
}

Card::Card(Parent parent, Context& context, const store::Goods& goods)
    : Card(parent, context, propsOf(goods)) {}

Card::Card(Parent parent, Context& context, Props props) : Group(parent), props(props) {
  switch (props.kind) {
    case Props::resource:
      drawResource();
      break;
    case Props::unit:
      drawUnit(context);
      break;
    case Props::gadget:
      drawGadget(context);
      break;
    case Props::building:
      drawBuilding(context);
      break;
    case Props::general:
      drawGeneral(context);
      break;
    case Props::reward:
      drawReward(context);
      break;
    case Props::other:
      drawOther(context);
      break;
  }
}

void Card::drawResource() {
  const bool isLow = props.currency == store::Currency::steel || props.currency == store::Currency::soldiers;
  add<Picture>(lookOf(props.currency).card, Vec{272, isLow ? 254.f : 236.f});
  if (props.num.value_or(0) <= 0) return;
  if (constexpr int ENDLESS = 1'000'000; *props.num >= ENDLESS) {
    add<Picture>("gui/store/speedup-unlim", Vec{200, 72}).y = 70;
    return;
  }
  const bool isRight = props.currency == store::Currency::soldiers;
  amount = &add<Label>(std::to_string(*props.num),
                       TextStyle{.size = 65, .align = isRight ? Align::right : Align::left});
  amount->place({isRight ? 112.f : -112.f, isLow ? 84.f : -78.f});
  amount->fit(224);
}

void Card::drawUnit(Context& context) {
  const auto* row = context.player.dict.units.find(props.dict_id);
  if (!row) return;
  add<Picture>(row->country == 1 ? "gui/award/unit-sov-tech-def" : "gui/award/unit-nem-tech-def",
               Vec{173, 216});
  const Vec size =
      unitPictureSize(*row, IconMode::big) * (row->family() == core::Family::infantry ? 0.5f : 0.44f);
  add<Picture>(unitPicture(*row, IconMode::big), size)
      .place({row->family() == core::Family::infantry ? -4.f : 2.f, -20});
  add<Picture>("gui/basescene/count", Vec{45, 48}).place({64, -82});
  add<Label>(props.num ? std::to_string(*props.num) : "", TextStyle{.size = 26}).place({64, -84});

  auto& title = add<Label>(row->name.text, TextStyle{.size = 27, .lineHeight = 0.95f});
  title.fit({132, 36});
  title.y = 71;
}

void Card::drawGadget(Context& context) {
  const auto* row = context.player.dict.gadgets.find(props.dict_id);
  if (!row) return;
  const std::string metal = "gui/commanders/gad-" + std::string(metalName(metalOf(*row)));
  add<Picture>(metal, Vec{251, 253});
  const bool isOfUnit = row->unit_influence != 0;
  auto& icon = add<Icon>(context, Icon::gadget, props.dict_id);
  icon.scale(isOfUnit ? 0.8f : 0.82f);
  icon.y = -14;

  const Colour colour = isOfUnit                         ? rgb(0xF8E681)
                        : metalOf(*row) == Metal::gold   ? rgb(0xF3DC88)
                        : metalOf(*row) == Metal::silver ? rgb(0x9AF3D2)
                                                         : rgb(0xF6AF85);
  const std::string words = isOfUnit ? context.texts.withColon("double_unit_power") + ' ' +
                                           context.player.dict.units[row->unit_influence].name.text
                                     : row->name.text;
  auto& title = add<Label>(words, TextStyle{.size = 32, .colour = colour, .lineHeight = 0.9f});
  title.fit({194, 48});
  title.y = 77;

  if (!props.num) return;
  add<Picture>(metal + "-count", Vec{84, 63}).place({-92, -96});
  add<Label>(std::to_string(*props.num), TextStyle{.size = 37}).place({-92, -98});
}

void Card::drawBuilding(Context& context) {
  if (!context.player.dict.buildings.find(props.dict_id)) return;
  add<Icon>(context, Icon::building, props.dict_id);
  if (props.dict_id != core::FIR && props.dict_id != core::GOLDEN_FIR) return;
  const auto sheet = app().pictures.sheet(props.dict_id == core::FIR ? "particles/elka-flares"
                                                                     : "particles/golden-elka-flares-add");
  add<Sprite>(Sequence{.name = "def", .frames = frameRange(1, 64), .time = 2500, .sheet = sheet}).play();
}

void Card::drawGeneral(Context& context) {
  const auto* row = context.player.dict.generals.find(props.dict_id);
  using store::dict::General;
  const int type = row ? row->type : General::plain;
  add<Picture>(props.isSpecial           ? "gui/store/commander-bg"
               : type == General::golden ? "gui/clanwar-award/commander-gold"
               : type == General::silver ? "gui/clanwar-award/commander-silver"
                                         : "gui/clanwar-award/commander",
               Vec{187, 188});
  add<Avatar>(row ? row->pic : "empty", 138);
  if (!props.num) return;
  add<Picture>("gui/basescene/count", Vec{60, 64}).place({62, 58});
  add<Label>(std::to_string(*props.num), TextStyle{.size = 34}).place({62, 55});
}

// Draws a decoration, such as the one of the cup's champion.
void Card::drawReward(Context& context) {
  const auto* row = context.player.dict.rewards.find(props.dict_id);
  if (!row) return void(add<Picture>("gui/popups/gift-blk-full", Vec{148, 182}));
  add<Picture>("gui/award/unit-sov-tech-def", Vec{148, 185});
  add<Picture>("gui/loading/" + row->pic, Vec{112, 112}).y = -20;
  add<Label>(context.texts["winner"], TextStyle{.size = 23}).place({0, 61});
}

// Draws a prize that has no card type of its own.
void Card::drawOther(Context& context) {
  using store::Goods;
  const auto* research = context.player.dict.research.find(props.dict_id);
  const bool isResearch = props.goods == Goods::research && research;
  add<Picture>("gui/award/unit-sov-tech-def", Vec{148, 185});
  auto& picture = isResearch
                      ? static_cast<Node&>(add<Icon>(context, Icon::research, props.dict_id))
                      : add<Picture>(props.goods == Goods::baseExtension ? "gui/quests/land"
                                     : props.goods == Goods::secondTrack ? "buildings/railwaystation/loco2"
                                                                         : "gui/quests/missions");
  fitInto(picture, {116, 104}, {0, -20});
  const std::string& words = isResearch                            ? research->name.text
                             : props.goods == Goods::baseExtension ? context.texts["hq_param_text_4"]
                             : props.goods == Goods::secondTrack   ? context.texts["second_railway"]
                                                                   : context.texts["missions_kit"];
  auto& title = add<Label>(words, TextStyle{.size = 23, .lineHeight = 0.95f});
  title.fit({126, 40});
  title.y = 61;
  if (props.num.value_or(1) < 2) return;
  add<Picture>("gui/basescene/count", Vec{45, 48}).place({52, -72});
  add<Label>(std::to_string(*props.num), TextStyle{.size = 26}).place({52, -74});
}

void Card::pulseAmount() {
  if (amount) pulse(*amount, {.time = 1500, .range = 0.03f});
}
float Card::evenScale(Props::Kind kind) {
  switch (kind) {
    case Props::resource:
      return 0.6f;
    case Props::unit:
      return 0.95f;
    case Props::gadget:
      return 0.65f;
    case Props::building:
      return 0.7f;
    case Props::general:
      return 0.75f;
    case Props::reward:
    case Props::other:
      return 1.2f;
  }
  return 1;
}

}
