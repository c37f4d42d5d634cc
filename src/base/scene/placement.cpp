#include "base/scene/placement.h"

#include "base/windows/limit_windows.h"
#include "core/constants.h"
#include "core/lessons.h"
#include "home/deals.h"
#include "home/first_buildings.h"
#include "home/lessons.h"
#include "kit/message_box.h"
#include "kit/price_button.h"
#include "player/home_base.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace base {

using namespace engine;

namespace {

bool hasRoom(const home::BaseGrid& grid, const store::dict::Building& dictBuilding) {
  return grid
      .nearestFit({grid.columns() / 2, home::BaseGrid::ROWS / 2}, dictBuilding.width, dictBuilding.height,
                  grid.columns())
      .has_value();
}

// Finds a field that only one building blocks, if that building also fits elsewhere. Small buildings are easier
// to move, so this chooses the smallest one.
std::optional<home::BaseCell> blockedField(const Site& site, const store::dict::Building& wanted) {
  std::optional<home::BaseCell> best;
  int smallest = 0;
  for (const BuildingView* blocking : site.buildings()) {
    const auto [w, h] = blocking->cells();
    if (!blocking->canMove() || (best && w * h >= smallest)) continue;
    const home::BaseCell top = *home::parseCell(blocking->row().position.cell);
    home::BaseGrid grid = site.land->grid;
    grid.free(top, w, h);
    home::RoadNet roads = site.roadView->net();
    for (home::BaseCell cell : roads.destroy(blocking->id).freed) grid.free(cell, 1, 1);
    const auto field = grid.nearestFit(top, wanted.width, wanted.height, grid.columns());
    if (!field) continue;
    grid.mark(*field, wanted.width, wanted.height, home::Use::building);
    const auto elsewhere = grid.nearestFit(top, w, h, grid.columns());
    if (!elsewhere) continue;
    // Its new road may cross the field.
    grid.free(*field, wanted.width, wanted.height);
    grid.mark(*elsewhere, w, h, home::Use::building);
    player::Building moved = blocking->row();
    moved.position.cell = text(*elsewhere);
    const auto entrance = home::entranceOf(moved, blocking->dictRow());
    if (const auto route = entrance ? home::findRoute(grid, *entrance) : std::nullopt)
      for (home::BaseCell cell : route->cells) grid.mark(cell, 1, 1, home::Use::road);
    if (!hasRoom(grid, wanted)) continue;
    best = field;
    smallest = w * h;
  }
  return best;
}

}

Placement::Placement(Site& site, Hud& hud, Traffic& traffic, Collector& collector)
    : Owner(site.view.app()),
      site(site),
      hud(hud),
      traffic(traffic),
      collector(collector),
      context(site.context),
      player(site.player),
      size(int(player.getSetting("base_location_size"))) {
  area = &site.view.add<BuildingDestroyArea>(context, [this](BuildingDestroyArea::Answer answer, Node& node) {
    auto& building = static_cast<BuildingView&>(node);
    building.setLocked(false);
    if (answer == BuildingDestroyArea::confirm)
      tearDown(building);
    else
      returnTo(building);
    hideArea();
  });
  area->place({app().stage().width / 2, 0});

  listen<NewBuilding>([this](const NewBuilding& chosen) { begin(chosen.kind); });
  listen<BuildingMoving>([this](const BuildingMoving& event) { moving(event); });
  listen<BuildingBought>([this](const BuildingBought& bought) { placeBought(bought.kind); });
  listen<LocationExtending>([this](const LocationExtending&) { extend(); });
  listen<store::SettingChanged>([this](const store::SettingChanged& changed) {
    if (changed.is("base_location_size")) grow();  // prizes can contain land, too
  });
}

// --- a new building

void Placement::begin(int kind) {
  const store::dict::Building* dictBuilding = player.dict.buildings.find(kind);
  if (!dictBuilding || site.inAir()) return;
  using Offer = kit::open::NoMoney;
  if (kit::offerMissingMoney(context, player.homeBase.priceOfNext(kind),
                             kind == player.edition.hqId ? Offer::headquarters : Offer::packs))
    return;
  site.land->hidePlace();
  if (!hasRoom(site.land->grid, *dictBuilding)) return askForLand(*dictBuilding);
  const int id = player.homeBase.buildings.add({.dict_building_id = kind});
  if (id == 0) return;
  traffic.cancel();
  BuildingView& building =
      site.view.add<BuildingView>(context, site.art, *player.homeBase.buildings.find(id));
  building.hover();
  building.place(app().stage().centre());
  wait(building);
  const auto room = site.land->roomFor(building);
  if (!room) return;
  kit::ignoreRepeatedTaps(app(), 500);  // a second tap on the menu must not build it here
  // The new building hovers over the free place that is nearest to the middle of the screen.
  const auto [w, h] = building.cells();
  const Vec place = home::footprintCentre(*room, w, h);
  const auto hover = [this, place] {
    if (!waiting || !dark) return;
    // Without the offset of 4, rounding could choose a neighbouring cell.
    const Vec ground = site.land->onScreen(place) + Vec{-4, 4};
    waiting->place(ground - Vec{0, BuildingView::RAISED});
    look();
  };
  // Screen units. Places nearer to the middle of the screen need no scrolling. Farther away, on a narrow screen, the
  // land would scroll away as soon as a finger touches the building.
  constexpr float ASIDE = 200;
  if (std::abs(site.land->onScreen(place).x - app().stage().width / 2) < ASIDE)
    hover();
  else
    site.land->showPoint(place.x, hover);
}

void Placement::askForLand(const store::dict::Building& dictBuilding) {
  home::BaseGrid larger = site.land->grid;
  for (home::BaseCell cell : home::fence(size)) larger.free(cell, 1, 1);
  larger.extend();
  for (home::BaseCell cell : home::fence(size + 1)) larger.mark(cell, 1, 1, home::Use::fence);
  kit::Notice notice{.title = std::string(dictBuilding.name.text), .isLong = true};
  const bool isOneEnough = hasRoom(larger, dictBuilding);  // two pieces are always enough for any building
  const std::optional<home::BaseCell> blocked = blockedField(site, dictBuilding);
  if (blocked) site.land->showBlocked(*blocked, dictBuilding.width, dictBuilding.height);
  notice.text = context.texts["no_place_left"] + ' ';
  if (blocked)
    notice.text += context.texts["clear_red_field"] + ' ';
  else if (isOneEnough)
    notice.text += context.texts["extend_to_make_room"] + ' ';
  notice.text += context.texts[isOneEnough ? "hold_to_move" : "two_pieces_needed"];
  const bool isAllowed = player.homeBase.extensionsLeft() > 0;
  notice.button = context.texts[isAllowed ? "extend_base" : "upgrade_hq"];
  notice.pressed = [placement = Ref(*this), isAllowed] {
    if (!placement) return;
    placement->site.land->hidePlace();
    if (isAllowed)
      placement->site.land->showPoint(placement->hud.extend().x);
    else
      placement->context.windows.currentView().add<HQLimitsWindow>(placement->context, 0);
  };
  kit::showNotice(context, app(), std::move(notice));
}

void Placement::wait(BuildingView& building) {
  dark = &site.view.add<kit::BlackoutScreen>(
      context, kit::BlackoutStyle{.comment = context.texts["move_building"], .blocksTouches = true});
  dark->place(app().stage().centre());
  dark->show();
  context.windows.holdSurprises(*dark);  // keeps automatic windows away
  building.toFront();
  waiting = building;
  look();
  backKey = app().input.onKey(*this, [this](std::string_view key, bool isDown) {
    if (key != "back") return false;
    if (isDown) callOff();
    return true;
  });
}

void Placement::look() {
  site.land->selectPlace(*waiting);
  dark->keepClearOf(waiting->y);
}

void Placement::callOff() {
  if (!waiting || !dark) return;
  lighten();
  if (hint) hint->remove();
  site.land->hidePlace();
  takeBack(*waiting);
}

bool Placement::buy(BuildingView& building, const player::BuildingPlace& at) {
  const int kind = building.kind;
  player::Building placed = building.row();
  placed.position = at;
  if (!home::build(player, placed)) return false;
  hud.showLimits();
  if (kind == player.edition.tankFactoryId) {  // teachIfDue() skips a lesson that the player can't follow now
    home::teachIfDue(app().bus, player, core::lesson::FIRST_RESEARCH, home::Due::next);
    home::teachIfDue(app().bus, player, core::lesson::FIRST_TANK, home::Due::next);
  }
  if (kind == core::ARTILLERY_FACTORY)
    home::teachIfDue(app().bus, player, core::lesson::NEXT_RESEARCH, home::Due::inTurn);
  if (kind == core::OIL_RIG && player.homeBase.count(kind) == 2)
    home::teachIfDue(app().bus, player, core::lesson::UPGRADE_HEADQUARTERS, home::Due::next);
  return true;
}

// --- moving

void Placement::moving(const BuildingMoving& event) {
  BuildingView& building = *event.building;
  hud.battle().reset();
  if (event.phase == BuildingMoving::began) return lifted(building);
  if (event.phase == BuildingMoving::stayed) {
    site.land->follow(nullptr);
    site.land->hidePlace();
    returnTo(building);
    hideArea();
    return app().bus.send(TapBuilding{building.id});
  }
  if (event.phase == BuildingMoving::broken) {
    // The player hasn't chosen this place, so don't take the price.
    site.land->follow(nullptr);
    if (!dark) wait(building);
    return;
  }
  if (event.phase == BuildingMoving::ended) {
    // A new building that is dropped outside the fence is removed. If it is dropped inside, but there is no
    // room, it waits there until the player drags it again or cancels.
    if (!isNew(building) || site.land->selectPlace(building) || !site.land->holds(building))
      return dropped(building);
    building.hover();
    site.land->follow(nullptr);
    if (!dark) wait(building);
    return advise("no_place_here");
  }
  lighten();
  area->detect({building.x, building.y});
  site.land->selectPlace(building);
  site.land->follow(&building);
}

void Placement::advise(const char* text) {
  if (hint) return hint->toFront();  // above the new dark screen
  const std::string& words = context.texts[text];
  hint = site.view.add<kit::Hint>(context, words, kit::readingTime(words));  // below windows
  hint->y += 14;  // a bit lower, away from the text on the dark screen
}

void Placement::lifted(BuildingView& building) {
  // Only one building can be dragged at a time.
  if (site.inAir()) return building.update();
  building.y -= BuildingView::RAISED;
  traffic.cancel();
  if (const auto top = home::parseCell(building.row().position.cell)) {
    const auto [w, h] = building.cells();
    site.land->grid.free(*top, w, h);
  }
  building.moveTo(site.view, -1, true);
  site.roadView->destroy(building.id);
  site.land->selectPlace(building);
  if (!home::canRemoveBuilding(player, building.row())) return;
  area->toFront();
  if (ClansButton* clans = hud.clans())
    clans->to({.y = -140}, {150}, [this, carried = Ref(building)] {
      if (carried && carried->mode() == BuildingView::moving) area->show();
    });
  else
    area->show();
}

void Placement::hideArea() {
  area->hide([this] {
    if (ClansButton* clans = hud.clans()) clans->to({.y = 0}, {150});
  });
}

void Placement::lighten() {
  if (dark) dark->hide();
  dark = nullptr;
  backKey.cancel();
}

void Placement::dropped(BuildingView& building) {
  lighten();
  if (hint) hint->remove();
  site.land->follow(nullptr);
  if (home::canRemoveBuilding(player, building.row()) && area->detect({building.x, building.y})) {
    site.land->hidePlace();
    building.setLocked(true);
    return area->activate(building);
  }
  const std::optional<home::BaseCell> free = site.land->selectPlace(building);
  const store::Price price = player.homeBase.priceOfNext(building.kind);
  if (free && isNew(building) && price.currency == store::Currency::badges && price.amount > 0)
    return askToPay(building, *free);
  site.land->hidePlace();
  if (free) {
    settle(building, *free);
  } else {
    if (!isNew(building)) advise("no_place_here");
    returnTo(building);
  }
  hideArea();
}

bool Placement::isNew(const BuildingView& building) const {
  const player::Building* row = player.homeBase.buildings.find(building.id);
  return row && row->position.cell.empty();
}

void Placement::askToPay(BuildingView& building, home::BaseCell top) {
  const Ref placement(*this);
  const Ref asked(building);
  kit::Popup& box = kit::askToPay(context, app(),
                                  {.title = building.dictRow().name.text,
                                   .price = player.homeBase.priceOfNext(building.kind),
                                   .agreed = [placement, asked, top] {
                                     if (placement && asked && placement->isNew(*asked))
                                       placement->settle(*asked, top);
                                   }});
  box.closed = [placement, asked, answer = std::move(box.closed)] {
    if (placement) placement->site.land->hidePlace();
    answer();
    // The building disappears if the player didn't buy it.
    if (placement && asked && placement->isNew(*asked)) placement->takeBack(*asked);
  };
}

void Placement::returnTo(BuildingView& building) {
  if (const auto top = home::parseCell(building.row().position.cell)) return settle(building, *top);
  takeBack(building);
}

void Placement::takeBack(BuildingView& building) {
  player.homeBase.buildings.remove(building.id);  // no refund: the building isn't paid for yet
  building.setLocked(true);
  const Stage& stage = app().stage();
  building.to({.x = stage.safe.left + 80, .y = stage.height - 262, .scale = 0.03f}, {200, 0, ease::inExpo},
              [&building] { building.remove(); });
}

void Placement::settle(BuildingView& building, home::BaseCell top) {
  const auto [w, h] = building.cells();
  const Vec at = home::footprintCentre(top, w, h);
  const player::BuildingPlace place{at.x, at.y, text(top)};
  if (isNew(building)) {
    if (!buy(building, place)) return returnTo(building);
  } else {  // if this can't be saved, the next visit shows the building at its old place
    std::ignore =
        player.homeBase.buildings.update(building.id, [&](player::Building& row) { row.position = place; });
  }
  building.moveTo(site.land->buildings());
  building.place(at);
  building.land();
  site.land->grid.mark(top, w, h, home::Use::building, building.kind);
  site.land->sortBuildings();
  site.roadView->pave(building.row());
  site.roadView->rebuild();
  collector.refresh();
  hud.update();
}

void Placement::tearDown(BuildingView& building) {
  const int id = building.id;
  if (!home::removeBuilding(player, id)) return returnTo(building);
  collector.removePin(id);
  building.setLocked(true);
  building.to({.y = 50, .scale = 0.03f}, {200, 0, ease::inExpo}, [&building] { building.remove(); });
  hud.showLimits();
  hud.update();
}

// --- more land

// Puts a building from the stock on the land that was sold with it, near the left end of that land. Without
// room, the building stays in the stock.
void Placement::placeBought(int kind) {
  const store::dict::Building& dictBuilding = player.dict.buildings[kind];
  const home::BaseGrid& grid = site.land->grid;
  int column = 46;
  if (const auto before = player.getSetting("base_location_size") - 2; before > 1)
    for (int land = 1; land <= before; ++land) column += land < 4 ? 6 : 10;
  const auto best = grid.nearestFit({column, 9}, dictBuilding.width, dictBuilding.height, grid.columns());
  if (!best) return;
  const Vec at = home::footprintCentre(*best, dictBuilding.width, dictBuilding.height);
  const int id = home::build(player, {.dict_building_id = kind, .position = {at.x, at.y, text(*best)}});
  if (id == 0) return;
  site.show(*player.homeBase.buildings.find(id));
  site.land->sortBuildings();
  site.roadView->pave(*player.homeBase.buildings.find(id));
  collector.refresh();
  hud.update();
  site.land->showPoint(at.x);
  advise("hold_to_move");  // the player may need this place for a larger building
}

void Placement::extend() {
  if (player.homeBase.extensionsLeft() == 0)
    return void(context.windows.currentView().add<HQLimitsWindow>(context, 0));
  const store::Price price = player.homeBase.landPrice();
  if (kit::offerMissingMoney(context, price, kit::open::NoMoney::headquarters)) return;
  kit::askToPay(
      context, app(),
      {.title = context.texts["extend_base"], .price = price, .agreed = [placement = Ref(*this), price] {
         if (!placement) return;
         // If the shop has brought land meanwhile, the next piece may cost more.
         if (placement->player.homeBase.landPrice() != price) return placement->extend();
         std::ignore = home::buyLand(placement->player);  // then grow() shows the land
       }});
}

void Placement::grow() {
  const int before = size, now = int(player.getSetting("base_location_size"));
  if (now <= before) return;
  for (home::BaseCell cell : home::fence(before)) site.land->grid.free(cell, 1, 1);
  for (; size < now; ++size) site.land->extend();
  for (home::BaseCell cell : home::fence(now)) site.land->grid.mark(cell, 1, 1, home::Use::fence);
  const std::vector<int> corners = home::settleCorners(player);
  for (const int id : corners) site.show(*player.homeBase.buildings.find(id));
  if (!corners.empty()) site.land->sortBuildings();
  hud.extend().update();
  kit::ignoreRepeatedTaps(app(), 600);  // the button has moved, so a second tap would hit something else
  hud.update();
  constexpr Ms ADMIRING = 2000;  // time to look at the new land before the next lesson
  if (before == 1)
    after(ADMIRING,
          [this] { home::teachIfDue(app().bus, player, core::lesson::SECOND_RIG, home::Due::next); });
}

}
