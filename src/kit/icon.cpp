#include "kit/icon.h"

#include <algorithm>

#include "player/army.h"
#include "player/player.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace kit {

using namespace engine;

Icon::Icon(Parent parent, Context&, store::Currency currency, float scale) : Group(parent) {
  const CurrencyLook& row = lookOf(currency);
  add<Picture>(row.icon, Vec{row.width, row.height});
  this->scale(scale);
}

Icon::Icon(Parent parent, Context& context, Kind kind, int dictID, IconStyle style) : Group(parent) {
  switch (kind) {
    case unit:
      drawUnit(context, dictID, style);
      break;
    case general:
      drawGeneral(context, dictID, style);
      break;
    case gadget:
      drawGadget(context, dictID);
      break;
    case building:
      if (const auto* row = context.player.dict.buildings.find(dictID)) {
        std::string name = row->pic;
        std::erase(name, '/');
        add<Picture>("gui/award-popup/" + name, Vec{245, 215});
      }
      break;
    case research:
      if (const auto* row = context.player.dict.research.find(dictID)) {
        const bool isPin = style.mode == IconMode::pin;
        add<Picture>("icons/research/" + row->pic + (isPin ? "-pin" : ""),
                     isPin ? Vec{55.68f, 55.68f} : Vec{109, 94});
      }
      break;
  }
  scale(style.scale);
}

void fitInto(Node& picture, Vec box, Vec middle) {
  const engine::Rect bounds = picture.bounds();
  if (bounds.width <= 0 || bounds.height <= 0) return;
  const float scale = std::min(box.x / bounds.width, box.y / bounds.height);
  picture.scale(scale);
  picture.place(middle - bounds.centre() * scale);
}

std::string unitPicture(const store::dict::Unit& unit, IconMode mode) {
  const bool isLarge = mode == IconMode::big || mode == IconMode::bigPin;
  const bool isPin =
      unit.family() == core::Family::infantry && (mode == IconMode::pin || mode == IconMode::bigPin);
  return "icons/units/" + std::string(isLarge ? "big/" : "") + unit.pic + (isPin ? "-pin" : "");
}
Vec unitPictureSize(const store::dict::Unit& unit, IconMode mode) {
  const bool isInfantry = unit.family() == core::Family::infantry;
  switch (mode) {
    case IconMode::plain:
      return isInfantry ? Vec{87, 79} : Vec{109, 94};
    case IconMode::pin:
      return isInfantry ? Vec{85, 80} : Vec{109, 94};
    case IconMode::big:
      return isInfantry ? Vec{300, 274} : Vec{376, 323};
    case IconMode::bigPin:
      return isInfantry ? Vec{293, 275} : Vec{376, 323};
  }
  return {};
}

void Icon::drawUnit(Context& context, int dictID, const IconStyle& style) {
  const auto* row = context.player.dict.units.find(dictID);
  if (!row) return;
  const bool isInfantry = row->family() == core::Family::infantry;
  const Vec size = unitPictureSize(*row, style.mode);
  if (style.hasBackground) {
    const float side = std::max(size.x, size.y) - (isInfantry ? 0 : 50);
    add<Picture>("gui/unit-info/unit-bg", Vec{side, side}).x = isInfantry ? 1 : 0;
  }
  add<Picture>(unitPicture(*row, style.mode), size);
}

void Icon::drawGeneral(Context& context, int dictID, const IconStyle& style) {
  const auto* row = context.player.dict.generals.find(dictID);
  if (!row) return;
  if (!style.hasBackground) {
    add<Avatar>(row->pic);
  } else if (style.mode == IconMode::plain) {
    add<Picture>("gui/commanders/ava-bg", Vec{100.8f, 100.8f});
    add<Avatar>(row->pic, 96.8f);
  }
}

void Icon::drawGadget(Context& context, int dictID) {
  const auto* row = context.player.dict.gadgets.find(dictID);
  if (!row) return;
  if (row->unit_influence == 0) {
    add<Picture>("icons/gadgets/" + row->pic, Vec{220, 220});
    return;
  }
  // The gadget strengthens only the unit `unit_influence`. Draws this unit, and two symbols with arrows:
  // damage and endurance.
  add<Icon>(context, unit, row->unit_influence, IconStyle{.mode = IconMode::big, .scale = 0.6f}).x = -24;
  float y = -46;
  for (const char* name : {"gui/unit-info/icon-damage", "gui/unit-info/icon-endurance"}) {
    add<Picture>(name, Vec{81, 0}).place({84, y});
    add<Picture>("gui/basescene/upgrade-arrow", Vec{43, 43}).place({112, y + 20});
    y += 84;
  }
}

Avatar::Avatar(Parent parent, std::string_view pic, float diameter) : Group(parent) {
  constexpr float MASK = 121;  // diameter of the mask at scale 1
  std::string name = "gui/avatars/" + std::string(pic.empty() ? "empty" : pic) + ".jpg";
  if (!app().pictures.exists(name)) name = "gui/avatars/empty.jpg";
  auto& face = add<Picture>(name, Vec{diameter, diameter});
  face.mask = {"gui/hq/avatar-mask", {}, diameter / MASK};
}

std::string_view buildingPicture(const store::Dictionary& dict, int kind, int level) {
  std::string_view pic = "lab1";
  for (const auto& row : dict.building_level_pic)
    if (row.building_id == kind && row.building_level <= level) pic = row.pic;
  return pic;
}

Metal metalOf(const store::dict::Gadget& gadget) {
  using store::dict::Gadget;
  if (gadget.type == Gadget::golden || gadget.type == Gadget::specialGolden) return Metal::gold;
  return gadget.type == Gadget::silver ? Metal::silver : Metal::bronze;
}
std::string_view metalName(Metal metal) {
  constexpr std::string_view NAMES[] = {"bronze", "silver", "gold"};
  return NAMES[int(metal)];
}

const store::dict::Unit* strongestUnit(const store::Dictionary& dict,
                                       const std::vector<const player::Unit*>& units) {
  const store::dict::Unit* best = nullptr;
  for (const player::Unit* unit : units)
    if (const auto* row = dict.units.find(unit->dict_unit_id);
        row && (!best || row->fire_damage >= best->fire_damage))
      best = row;
  return best;
}

}
