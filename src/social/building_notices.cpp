#include "social/building_notices.h"

#include "core/constants.h"
#include "kit/colours.h"
#include "kit/icon.h"
#include "kit/open_windows.h"
#include "player/home_base.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace social {

using namespace engine;

namespace {

constexpr Vec PICTURE{245, 215};
using kit::CREAM, kit::GOLD;

std::string pictureOf(const store::dict::Building& building) {
  std::string name = building.pic;
  std::erase(name, '/');
  return "gui/award-popup/" + name;
}

std::string countOf(kit::Context& context, int parts) {
  return std::to_string(parts) + ' ' + context.texts["from"] + ' ' + std::to_string(core::PARTS_PER_BUILDING);
}

void addButton(kit::Popup& window, kit::Context& context, std::string label, float y) {
  window.body()
      .add<kit::Button>(context, kit::plateButton(std::move(label)), [&window] { window.hide(); })
      .y = y;
}

}

BuildingPartsWindow::BuildingPartsWindow(Parent parent, kit::Context& context, int kind, int won)
    : Popup(parent, context,
            {.frame = "gui/popups/popup-small",
             .frameSize = {570, 469},
             .title = context.texts["zevo_reward_title"]}) {
  const store::dict::Building& building = context.player.dict.buildings[kind];
  const int owned = context.player.homeBase.stockOf(kind).parts;
  body().add<Picture>("gui/popups/popup-small-bg", Vec{522, 252}).y = -22;

  // A dark silhouette of the building, covered by the parts that the player has.
  Group& puzzle = body().add<Group>();
  puzzle.y = -22;
  const std::string picture = pictureOf(building);
  puzzle.add<Picture>(picture, PICTURE).look.saturation = 0;
  auto& shade = puzzle.add<Picture>(picture, PICTURE);
  shade.look.tint = rgb(0, 0.8f);
  const int shown = owned ? owned : core::PARTS_PER_BUILDING;
  for (int piece = 1; piece <= shown; ++piece) {
    auto& part = puzzle.add<Picture>(picture, PICTURE);
    part.mask.picture = "gui/popup-win-new/piece" + std::to_string(piece);
    if (piece > shown - won || !owned) part.from({.alpha = 0}, {500, 600 + 100. * piece});
  }
  puzzle.add<Picture>("gui/popup-win-new/pieces-outline", PICTURE);

  const bool isWhole = owned < won;
  addButton(*this, context, isWhole ? std::string(building.name) : countOf(context, owned), 164);
  if (isWhole) return;
  auto& label = body().add<kit::Label>(context.texts["take_parts"],
                                       TextStyle{.size = 26, .colour = CREAM, .align = Align::right});
  label.place({-128, 161});
  label.fit(130);
}

BuildingGiftWindow::BuildingGiftWindow(Parent parent, kit::Context& context, int kind, int given,
                                       const std::string& text)
    : Popup(parent, context, {.frame = "gui/basescene/popup-663x519", .title = context.texts["reward"]}) {
  const store::dict::Building& building = context.player.dict.buildings[kind];
  body().add<Picture>("gui/basescene/popup-bg", Vec{614, 326}).y = -5;
  body().add<kit::RichText>(text, kit::RichStyle{.size = 27, .width = 580, .height = 84, .colour = CREAM}).y =
      -118;
  body().add<Picture>("gui/kit/laurels", Vec{222, 188}).y = 18;
  auto& picture = body().add<kit::Icon>(context, kit::Icon::building, building.id);
  picture.y = 10;
  picture.scale(0.62f);
  const int owned = context.player.homeBase.stockOf(kind).parts;
  const bool isWhole = owned < given;
  auto& name = body().add<kit::Label>(
      building.name.text + (isWhole ? "" : context.texts.colon() + ' ' + countOf(context, owned)),
      TextStyle{.size = 30, .colour = GOLD});
  name.y = 134;
  name.fit(560);
  addButton(*this, context, context.texts["pick_up_prize"], frame().y / 2 - 56);
}

void addBuildingNotices(kit::Context& context) {
  const auto isKnown = [&context](int building) { return context.player.dict.buildings.find(building); };
  context.windows.add<kit::open::BuildingParts>(
      [&context, isKnown](Group& view, const kit::open::BuildingParts& won) -> Node* {
        Group& stage = view.app().stage();  // above all other windows
        return isKnown(won.building) ? &stage.add<BuildingPartsWindow>(context, won.building, won.parts)
                                     : nullptr;
      });
  context.windows.add<kit::open::BuildingGift>(
      [&context, isKnown](Group& view, const kit::open::BuildingGift& gift) -> Node* {
        Group& stage = view.app().stage();  // above all other windows
        return isKnown(gift.building)
                   ? &stage.add<BuildingGiftWindow>(context, gift.building, gift.parts, gift.text)
                   : nullptr;
      });
}

}
