#include "base/windows/construction_menu.h"

#include "base/open_base.h"
#include "base/windows/labels.h"
#include "base/windows/limit_windows.h"
#include "core/constants.h"
#include "core/lessons.h"
#include "home/lessons.h"
#include "kit/colours.h"
#include "kit/icon.h"
#include "kit/open_windows.h"
#include "kit/pane.h"
#include "kit/price_button.h"
#include "kit/shade.h"
#include "kit/sounds.h"
#include "kit/tutor.h"
#include "player/building_kind.h"
#include "player/lessons.h"
#include "player/player.h"
#include "player/wallet.h"
#include "store/dictionary.h"

namespace base {

using namespace engine;
using kit::Pane;

namespace {

constexpr Vec SHELF{851, 550}, TILE{244, 262};

std::string pictureOf(const store::dict::Building& row) {
  const std::string_view own = player::buildingKind(row.id).picture;
  return own.empty() ? row.pic : std::string(own);
}

}

ConstructionMenu::ConstructionMenu(Parent parent, kit::Context& context)
    : Popup(parent, context,
            {.frame = "gui/basescene/popup-914x711", .title = context.texts["construction"]}),
      player(context.player) {
  body().add<Picture>("gui/building/popup-bg", Vec{862, 572}).y = 38;
  auto& strip = body().add<ScrollView>(SHELF, ScrollStyle{.across = true});
  strip.y = 38;
  std::vector<int> kinds = home::constructionMenu(player);
  if (kinds.size() % 2 != 0) kinds.push_back(0);  // a tile "Coming soon" fills the last column
  strip.padding = 17;
  strip.jumpTo(0);
  kit::shadeEnds(strip);
  Pane shelf(strip);
  for (std::size_t i = 0; i < kinds.size(); i += 2) {
    Pane column = shelf.left(234, 18);
    column.top(15);
    for (const int kind : {kinds[i], kinds[i + 1]}) tile(column.top(260).add<Group>(), kind);
  }
  guide();
}

void ConstructionMenu::tile(Group& place, int kind) {
  place.scale(0.96f);
  place.add<Picture>("gui/building/tile-bg", TILE);
  const home::Construction offer =
      kind ? home::constructionOf(player, kind) : home::Construction{.state = home::Construction::comingSoon};
  Pane rest(place, {214, 254}, {0, -2});
  Pane head = rest.top(42), foot = rest.bottom(64, 4);
  auto& picture = rest.fit<Picture>(
      "gui/building/" + (kind ? pictureOf(player.dict.buildings[kind]) : std::string("comingsoon")));
  const bool isSecondHQ = kind == player.edition.hqId && player.homeBase.count(kind) == 1;
  if (kind) {
    head.add<Picture>("gui/kit/plate-small", head.size());
    head.inside(15).write(
        isSecondHQ ? context.texts["second_hq"] : std::string(player.dict.buildings[kind].name), 21,
        rgb(0xFBE8B0));
  }
  if (offer.state == home::Construction::comingSoon) {
    picture.look.saturation = 0;
    foot.write(context.texts["coming_soon"], 24, rgb(0xA7A48C));
    return;
  }

  std::string hint;
  if (offer.research)
    hint = context.texts.withColon("required") + ' ' + player.dict.research[offer.research].name.text;
  // Without this hint, players who want to upgrade their headquarters might save up for a second one.
  if (isSecondHQ) hint = context.texts["how_to_upgrade_hq"];
  if (!hint.empty()) {
    Pane band = rest.bottom(30);
    band.darken(0.6f, 4);
    band.inside(6).write(hint, 18, kit::GOLD);
  }

  buttons[kind] = &addButton(foot, kind, offer);
  if (kind == player.edition.hqId && context.windows.has<kit::open::SecondHQ>()) {
    auto& info = place.add<Picture>("gui/nii/info-icon-big", Vec{50, 51});
    info.place({92, -62});
    kit::onPress(context, info, [this] {
      if (closing()) return;
      closed = [&context = context] { context.windows.open(kit::open::SecondHQ{}); };
      hide();
    });
  }
  picture.onTap([this, kind](const Tap&) {
    context.sounds.click();
    choose(kind);
    return true;
  });
}

kit::Button& ConstructionMenu::addButton(const Pane& foot, int kind, const home::Construction& offer) {
  using enum home::Construction::State;
  const auto state = offer.state;
  const bool isPriced = state == buy || state == notEnough || state == busy;
  kit::PriceStyle style{.size = {222, 64}, .checksMoney = false};
  if (state == notEnough || state == hqLevelNeeded) style.colour = kit::ButtonColour::grey;
  if (state == busy) style.colour = kit::ButtonColour::orange;
  if (state == prebuilt) style.colour = kit::ButtonColour::blue;
  if (isPriced)
    style.sign = "gui/building/build-icon-green";
  else if (state == hqLevelNeeded)
    style.words = core::fill(context.texts[offer.hqLevel ? "hq_level_needed_short" : "limit_reached"], "##1",
                             std::to_string(offer.hqLevel));
  else
    style.words = context.texts[state == prebuilt ? "build" : "upgrade"];
  auto& button = foot.add<kit::PriceButton>(
      context, style, isPriced ? std::optional(offer.price) : std::nullopt, [this, kind] { choose(kind); });
  if (offer.stock > 0 || offer.parts > 0)
    button
        .add<Badge>(offer.stock > 0
                        ? std::to_string(offer.stock)
                        : std::to_string(offer.parts) + '/' + std::to_string(core::PARTS_PER_BUILDING),
                    24.f)
        .place({98, -26});
  return button;
}

void ConstructionMenu::choose(int kind) {
  if (closing()) return;
  const home::Construction now = home::constructionOf(player, kind);
  App& game = app();
  switch (now.state) {
    case home::Construction::comingSoon:
      return;
    case home::Construction::buy:
    case home::Construction::prebuilt:
    case home::Construction::notEnough:
      closed = [&game, kind] { game.bus.send(NewBuilding{kind}); };  // the base tells if money is missing
      break;
    case home::Construction::warehouseLimit:
      closed = [&context = context] { context.windows.currentView().add<WarehousesWindow>(context, true); };
      break;
    case home::Construction::busy:
    case home::Construction::hqLevelNeeded:
      closed = [&context = context, kind, hqLevel = player.dict.buildings[kind].headquarters_level] {
        context.windows.currentView().add<HQLimitsWindow>(context, kind, hqLevel);
      };
      break;
  }
  hide();
}

// Puts a spotlight on the button of a building that a lesson has asked for and that the player hasn't built
// yet. Each spotlight appears at most once in a run of the game.
void ConstructionMenu::guide() {
  const auto point = [&](int lesson, store::NumberKey seen, int kind, int first, const char* words) {
    const auto button = buttons.find(kind);
    if (button == buttons.end()) return false;
    const int standing = player.homeBase.count(kind);
    if (!context.tutor.isOn() || !player.lessons.isPassed(lesson) || !home::canFollow(player, lesson) ||
        (player.getSetting(seen) != 0 && standing > first) || !context.tutor.markShown(lesson))
      return false;
    player.setSetting(seen, 1);
    context.tutor.light(
        *this, {.lesson = lesson,
                .target = {*button->second, [this, lesson] { return home::canFollow(player, lesson); }},
                .size = 0.16f,
                .words = context.texts[words]});
    return true;
  };
  if (!point(core::lesson::TANK_FACTORY, "build_tank", player.edition.tankFactoryId, 0,
             "tutorial_build_tank"))
    point(core::lesson::SECOND_RIG, "build_oil", core::OIL_RIG, 1, "tutorial_build_oil");
}

}
