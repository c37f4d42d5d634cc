#include "base/windows/construction_menu.h"

#include "base/scene/placement.h"
#include "base/windows/warehouse_windows.h"
#include "core/constants.h"
#include "core/lessons.h"
#include "kit/colours.h"
#include "kit/icon.h"
#include "kit/lessons.h"
#include "kit/sounds.h"
#include "kit/tutor.h"
#include "player/building_kind.h"
#include "player/player.h"
#include "player/wallet.h"
#include "store/dictionary.h"

namespace base {

using namespace engine;
using kit::TextShadow;

namespace {

constexpr Vec SHELF{851, 550}, PITCH{252, 260};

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
  if (kinds.size() % 2 != 0) kinds.push_back(0);  // fills the last column
  for (std::size_t i = 0; i < kinds.size(); ++i) {
    Group& place = strip.content().add<Group>();
    place.place({134 + PITCH.x * float(i / 2), 145 + PITCH.y * float(i % 2)});
    place.scale(0.96f);
    tile(place, kinds[i]);
  }
  strip.length = 134 + PITCH.x * float((kinds.size() - 1) / 2) + 133;
  guide();
}

void ConstructionMenu::tile(Group& place, int kind) {
  place.add<Picture>("gui/building/tile-bg", Vec{244, 262});
  const home::Construction state =
      kind ? home::constructionOf(player, kind) : home::Construction{.state = home::Construction::comingSoon};
  Picture& picture = place.add<Picture>(
      "gui/building/" + (kind ? pictureOf(player.dict.buildings[kind]) : std::string("comingsoon")),
      Vec{214, 0});
  constexpr float TALLEST = 146;  // between name and button
  picture.y = -14;
  if (picture.height > TALLEST) picture.scale(TALLEST / picture.height);
  const bool isSecondHQ = kind == player.edition.hqId && player.estate.count(kind) == 1;
  if (kind) {
    place.add<Picture>("gui/kit/plate-small", Vec{214, 42}).y = -108;
    auto& name = place.add<TextShadow>(
        isSecondHQ ? context.texts["second_hq"] : std::string(player.dict.buildings[kind].name),
        TextStyle{.size = 21, .colour = rgb(0xFBE8B0)});
    name.y = -109;
    name.fit(184);
  }
  if (state.state == home::Construction::comingSoon) {
    picture.look.saturation = 0;
    auto& soon =
        place.add<TextShadow>(context.texts["coming_soon"], TextStyle{.size = 24, .colour = rgb(0xA7A48C)});
    soon.y = 96;
    soon.fit(200);
    return;
  }

  if (state.research) {
    place.add<Box>(Vec{214, 30}, Colour{0, 0, 0, 0.6f}, 4).y = 42;
    const std::string& research = player.dict.research[state.research].name.text;
    kit::write(place, context.texts.headed("required") + ' ' + research, 18, {0, 42}, kit::GOLD, 202);
  }

  if (isSecondHQ) {  // whoever comes for a better one would save up for this
    place.add<Box>(Vec{214, 30}, Colour{0, 0, 0, 0.6f}, 4).y = 42;
    kit::write(place, context.texts["how_to_upgrade_hq"], 18, {0, 42}, kit::GOLD, 202);
  }

  const bool isPriced = state.state == home::Construction::buy ||
                        state.state == home::Construction::notEnough ||
                        state.state == home::Construction::busy;
  const char* plate = state.state == home::Construction::notEnough       ? "gui/kit/btn-grey"
                      : state.state == home::Construction::hqLevelNeeded ? "gui/kit/btn-grey"
                      : state.state == home::Construction::busy          ? "gui/building/btn-orange"
                      : state.state == home::Construction::prebuilt      ? "gui/building/btn-blue"
                                                                         : "gui/building/btn-green";
  auto& button = place.add<kit::Button>(context, kit::ButtonStyle{.onImg = {plate, 222, 64}, .lock = 600},
                                        [this, kind] { choose(kind); });
  button.y = 92;
  if (isPriced) {
    button.add<Picture>("gui/building/build-icon-green", Vec{42, 40}).place({-72, -3});
    auto& price = button.add<TextShadow>(core::formatNumber(state.price.amount),
                                         TextStyle{.size = 30, .align = Align::right});
    price.place({36, -3});
    price.fit(84);
    button.add<kit::Icon>(context, state.price.currency, 0.5f).place({66, -3});
  } else {
    std::string words = context.texts[state.state == home::Construction::prebuilt ? "build" : "upgrade"];
    if (state.state == home::Construction::hqLevelNeeded) {
      words = core::fill(context.texts[state.hqLevel ? "hq_level_needed_short" : "limit_reached"], "##1",
                         std::to_string(state.hqLevel));
    }
    TextStyle style{.size = 24, .lineHeight = 0.95f};
    style.size = kit::fittingSize(app(), words, style, {196, 50});
    button.add<TextShadow>(kit::wrap(app(), words, style, 196), style).y = -3;
  }
  if (state.stock > 0 || state.parts > 0) {
    Group& badge = button.add<Group>();
    badge.place({98, -26});
    badge.add<Picture>("gui/basescene/count", Vec{48, 50});
    auto& stock = badge.add<TextShadow>(
        state.stock > 0 ? std::to_string(state.stock)
                        : std::to_string(state.parts) + '/' + std::to_string(core::PREBUILDED_PIECES),
        TextStyle{.size = 24});
    stock.y = -2;
    stock.fit(38);
  }
  if (kind == player.edition.hqId && context.windows.has<kit::open::SecondHQ>()) {
    auto& info = place.add<Picture>("gui/nii/info-icon-big", Vec{50, 51});
    info.place({92, -62});
    kit::onPress(context, info, [this] {
      if (closing()) return;
      closed = [&context = context] { context.windows.open(kit::open::SecondHQ{}); };
      hide();
    });
  }
  // The picture is as good as its button.
  buttons[kind] = &button;
  picture.onTap([this, kind](const Tap&) {
    context.sounds.click();
    choose(kind);
    return true;
  });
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
      closed = [&game, kind] { game.bus.send(NewBuilding{kind}); };
      break;
    case home::Construction::notEnough:
      closed = [&game, kind] { game.bus.send(NewBuilding{kind}); };  // which tells what is missing
      break;
    case home::Construction::warehouseLimit:
      closed = [&context = context] { context.windows.present().add<WarehousesWindow>(context, true); };
      break;
    case home::Construction::busy:
    case home::Construction::hqLevelNeeded:
      closed = [&context = context, kind] { context.windows.open(kit::open::HQLimits{kind}); };
      break;
  }
  hide();
}

// After the lesson that speaks of it, the menu shows where the building is found: once, and once after each
// start as long as the player has none but those that he began with. He may want to build something else.
void ConstructionMenu::guide() {
  const auto point = [&](int lesson, store::NumberKey seen, int kind, int first, const char* words) {
    const int standing = player.estate.count(kind);
    if (!context.tutor.isOn() || !kit::isLessonPassed(player, lesson) || !kit::canFollow(player, lesson) ||
        (player.getSetting(seen) != 0 && standing > first) || !context.vars.insert(words).second)
      return false;
    const auto button = buttons.find(kind);
    if (button == buttons.end()) return false;
    player.setSetting(seen, 1);
    context.tutor.light(
        *this, {.lesson = lesson,
                .target = {*button->second, [this, lesson] { return kit::canFollow(player, lesson); }},
                .size = 0.16f,
                .words = context.texts[words]});
    return true;
  };
  if (!point(core::lesson::TANK_FACTORY, "build_tank", player.edition.tankId, 0, "tutorial_build_tank"))
    point(core::lesson::SECOND_RIG, "build_oil", core::OIL_RIG, 1, "tutorial_build_oil");
}

}
