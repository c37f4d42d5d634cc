/*
 * Builds the scrolling ground of the base as a stack of layers inside one group, `everything`, and
 * finds places on it for dragged buildings. The constructor lays the smallest base and then
 * repeats addSurroundings() up to the stored size. extend() later adds one piece by the same path.
 * During a drag, follow() scrolls the land near the screen's edges, and selectPlace() picks and
 * colours the cells. `size`, the grid and the scroll length describe the same land, so they have
 * to grow together.
 */
#include "base/scene/land.h"

#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>

#include "base/scene/building_view.h"
#include "core/constants.h"
#include "core/land.h"
#include "player/home_base.h"
#include "player/player.h"

namespace base {

using namespace engine;

namespace {

// Measures of the smallest base. For a larger one, core::extraLandWidth() is added to RIGHT and
// FENCE, while the others stay as they are.
constexpr float HEIGHT = 768, LEFT = -87, MIDDLE = 937, RIGHT = 1600, LEFT_FENCE = 160, FENCE = 1344;
// A dropped building moves at most this many cells to a free place.
constexpr int REACH = 3;
// Also the distance within which a dragged building counts as being back at its old place.
constexpr float HALF_CELL = 16;  // screen units
constexpr float EDGE = 300;      // a dragged building this near to the screen's edge scrolls the land
const std::string FOLDER = "basescene/basescene-map/";

Picture& lay(Group& group, const std::string& name, Vec at, float scale = 1) {
  Picture& picture = group.add<Picture>(name);
  picture.place(at);
  picture.scale(scale);
  return picture;
}

}

// The grid gets the stored size at once, but `size` starts at 1 and catches up piece by piece. The
// order in which the groups are added is the order of drawing, so moving a line here changes what
// covers what.
Land::Land(Parent parent, kit::Context& context, const BaseArt& art)
    : ScrollView(parent, {parent.group.app().stage().width, HEIGHT}, {.across = true, .friction = 0.85f}),
      grid(int(context.player.getSetting("base_location_size"))),
      context(context),
      art(art),
      everything(&content().add<Group>()) {
  place(app().stage().centre());
  surfaces = &everything->add<Group>();
  Picture& meadow = surfaces->add<Picture>(FOLDER + "bg1.jpg");
  meadow.anchor = {0, 0.5f};
  meadow.place({0, HEIGHT / 2});
  Picture& more = surfaces->add<Picture>(FOLDER + "bg2");
  more.anchor = {0, 0.5f};
  more.place({748, HEIGHT / 2});

  rightEdge = &everything->add<Group>();
  Picture& forest = rightEdge->add<Picture>(FOLDER + "map-right-side");
  forest.anchor = {1, 0.5f};
  forest.place({RIGHT, HEIGHT / 2});
  // Continues the forest to the right, for wide screens. Each picture mirrors the one before it.
  bool isMirrored = true;
  // The first condition lays at least one picture, even on a narrow screen. The step is one unit
  // less than the width, so neighbours overlap and leave no gap. With a screen of 2000 and
  // pictures 300 wide, x takes the values 1599 and 1898.
  for (float x = RIGHT - 1; x == RIGHT - 1 || x < ScrollView::size.x; x += forest.width - 1) {
    Picture& farther = rightEdge->add<Picture>(FOLDER + "map-right-side");
    farther.anchor = {isMirrored ? 0.f : 1.f, 0.5f};
    farther.place({isMirrored ? x : x + forest.width, HEIGHT / 2});
    if (isMirrored) farther.width = -farther.width;
    isMirrored = !isMirrored;
  }
  Picture& middle = everything->add<Picture>(FOLDER + "map-middle-side");
  middle.anchor = {0, 0.5f};
  middle.place({MIDDLE, HEIGHT / 2});
  Picture& left = everything->add<Picture>(FOLDER + "map-left-side");
  left.anchor = {0, 0.5f};
  left.place({LEFT, HEIGHT / 2});

  fenceLayer = &everything->add<Group>();  // the right side of the fence, which moves when the base grows
  fenceShadow = &lay(*fenceLayer, FOLDER + "exp-fence-shadow", {FENCE + 10, 704});
  fence = &lay(*fenceLayer, FOLDER + "exp-fence", {FENCE, 410});

  surroundings = &everything->add<Group>();
  roadLayer = &everything->add<Group>();
  trafficLayer = &everything->add<Group>();
  blockedLayer = &everything->add<Group>();
  placeLayer = &everything->add<Group>();
  buildingLayer = &everything->add<Group>();
  foreground = &everything->add<Group>();
  for (const char* strip : {"map-left-side-trees", "map-middle-side-trees"})
    lay(*foreground, FOLDER + strip, art.place(strip));
  topLayer = &everything->add<Group>();

  while (size < context.player.getSetting("base_location_size")) addSurroundings(size);
  fitLength();
}

void Land::fitLength() {
  const float whole = RIGHT + core::extraLandWidth(size);
  length = std::max(whole, ScrollView::size.x);
  // A screen that is wider than the base also shows the forest on the left.
  everything->x = std::clamp(ScrollView::size.x - whole, 0.f, -LEFT);
}

// `number` counts the added pieces from 1 and equals `size` before the call. Going from size 1 to
// 2 lays piece 1.
void Land::addSurroundings(int number) {
  // The trees of the first new piece of land are always the same. Those of the others are chosen at random
  // once, and then stored.
  const nlohmann::json stored = context.player.settings.getJson("base_landscape");
  // Takes over only lists of the right form. Anything else in the setting is replaced by an empty
  // list and filled anew.
  nlohmann::json all = {{"top", nlohmann::json::array()}, {"bot", nlohmann::json::array()}};
  for (const char* side : {"top", "bot"})
    if (stored.is_object() && stored.contains(side) && stored[side].is_array()) all[side] = stored[side];
  // Fills the list up to `number` and returns that entry. From an empty list, number 3 at the
  // bottom stores 1 and two random values, and returns the last. Since the picture's name is built
  // from the result, a stored value that isn't a whole number becomes `first`, and others are
  // limited to 1 to 3.
  const auto choose = [&](const char* side, int first, int from) {
    nlohmann::json& list = all[side];
    while (int(list.size()) < number) {
      const int place = int(list.size()) + 1;
      list.push_back(place == 1 ? first : context.player.random.whole(from, 3));
    }
    const nlohmann::json& chosen = list[std::size_t(number - 1)];
    return std::clamp(chosen.is_number_integer() ? chosen.get<int>() : first, 1, 3);
  };
  const int top = choose("top", 3, 1), bottom = choose("bot", 1, 2);
  // Once the lists are long enough, building the base again changes nothing and so writes nothing.
  if (all != stored) context.player.settings.setJson("base_landscape", all);

  // Uses the old size, so the new pieces start where the fence stands now. `size` may only grow
  // after this.
  const float edge = FENCE + core::extraLandWidth(size);
  const auto at = [&](const char* piece) { return Vec{edge, 0} + art.place(piece); };
  // `exp-env-...` are trees, which touch the edges of the screen. `exp-top` and `exp-bottom` are fences.
  Picture& above =
      lay(*surroundings, FOLDER + "exp-env-top" + std::to_string(top), {at("exp-env-top").x, -1}, 0.8f);
  above.anchor = {0.5f, 0};
  above.xScale = 0.92f;
  lay(*surroundings, FOLDER + "exp-top", at("exp-top")).width = 344;
  lay(*surroundings, FOLDER + "exp-bottom", at("exp-bottom"));
  // Below the first piece, the road leads out of the base. The trees there keep away from it.
  const Vec aside = number == 1 ? Vec{-40, 25} : Vec{};
  lay(*surroundings, FOLDER + "exp-env-bottom" + std::to_string(bottom),
      Vec{at("exp-env-bottom").x, HEIGHT + 2} + aside)
      .anchor = {0.5f, 1};
  // Guard towers stand at every second piece from the third on: 3, 5, 7.
  if (number % 2 != 0 && number > 1) {
    lay(*surroundings, "buildings/oilderrick/guardtower4", at("guardtower4"));
    lay(*foreground, "buildings/oilderrick/guardtower3", at("guardtower3"));  // at the lower fence
  }

  ++size;
  Picture& ground = surfaces->add<Picture>(FOLDER + "bg2");
  ground.anchor = {1, 0.5f};
  ground.place({RIGHT + core::extraLandWidth(size), HEIGHT / 2});
  // The right forest and the fence are moved, not laid again, so there is one of each at any size.
  rightEdge->x = fenceLayer->x = core::extraLandWidth(size);
  // The added land covers less height than the first part, as the limits in holds() show, and the
  // fence is set to fit it.
  fence->height = 585;
  fenceShadow->visible = false;
}

// fitLength() must run before the scrolling, because range() depends on the new length. The
// setting `base_location_size` isn't written here.
void Land::extend() {
  hidePlace();
  addSurroundings(size);
  grid.extend();
  fitLength();
  scrollTo(range(), {.time = 900, .ease = ease::inOutCubic});
}

void Land::sortBuildings() {
  struct Standing {
    BuildingView* view;
    Corners ground;
  };
  // The views are collected first, because toFront() changes the order of the children during the
  // loop below. Other children, such as units, are not moved and so end up under the buildings.
  std::vector<Standing> left;
  for (int i = 0; i < buildingLayer->count(); ++i)
    if (auto* view = dynamic_cast<BuildingView*>(&buildingLayer->child(i)))
      left.push_back({view, view->corners()});

  const auto isCovered = [](const Standing& one, const Standing& by) {
    return liesBehind(one.ground, by.ground);
  };
  // The training ground is drawn over the railway station and its trains.
  const auto isUsuallyCovered = [&](const Standing& one, const Standing& by) {
    if (one.view->kind == core::TRAINING_GROUND && by.view->kind == core::RAILWAY_STATION) return false;
    if (one.view->kind == core::RAILWAY_STATION && by.view->kind == core::TRAINING_GROUND) return true;
    return isCovered(one, by);
  };
  // Finds a building that covers none of those left, so nothing still has to be drawn before it.
  // If A lies behind B and B behind C, the picks are A, B, C, and C ends on top.
  const auto findNext = [&left](const auto& covered) {
    return std::ranges::find_if(left, [&](const Standing& one) {
      return std::ranges::none_of(left, [&](const Standing& other) { return covered(other, one); });
    });
  };
  // Draws each building after all that it covers. A usual sort can't do that, because two buildings that stand side
  // by side have no order.
  while (!left.empty()) {
    auto next = findNext(isUsuallyCovered);
    if (next == left.end()) next = findNext(isCovered);  // other buildings stand between ground and station
    if (next == left.end()) next = left.begin();         // only if buildings overlap
    next->view->toFront();
    left.erase(next);
  }
}

home::BaseCell Land::cellUnder(const BuildingView& building) const {
  const Vec top = everything->toLocal(building.marker());
  // A cell is a diamond 64 wide and 32 high. The two points are the right and lower corners of the
  // building's top cell.
  return home::BaseGrid::topOf(top + Vec{32, 16}, top + Vec{0, 32});
}

std::optional<home::BaseCell> Land::roomFor(const BuildingView& building) const {
  const auto [w, h] = building.cells();
  return grid.nearestFit(cellUnder(building), w, h, grid.columns());
}

bool Land::holds(const BuildingView& building) const {
  const auto isInside = [this](Vec onScreen) {
    const Vec at = everything->toLocal(onScreen);
    // For example, a point at height 80 is inside at x = 1300 but outside at x = 1400, however
    // large the base is.
    const bool isFirst = at.x < FENCE;  // the land added later reaches less far up and down
    return at.x > LEFT_FENCE && at.x < FENCE + core::extraLandWidth(size) && at.y > (isFirst ? 52 : 103) &&
           at.y < (isFirst ? 722 : 691);
  };
  return isInside(building.toScreen()) && isInside(building.grip());
}

std::optional<home::BaseCell> Land::placeBefore(const BuildingView& building) const {
  const player::BuildingPlace& before = building.row().position;
  // A dragged building is drawn raised, so the lift is added back to get the point on the ground
  // below it.
  const Vec ground = everything->toLocal(building.toScreen() + Vec{0, BuildingView::RAISED});
  // An offset of 10 and 12 units is a distance of about 15.6 and still counts. One of 12 and 12 is
  // about 17 and doesn't.
  if (std::hypot(ground.x - before.x, ground.y - before.y) > HALF_CELL) return {};
  return home::parseCell(before.cell);
}

// The old place wins first, even if holds() would refuse it. Otherwise the nearest fit within
// REACH is taken. If there is none, the cells under the building turn red, or nothing is coloured
// outside the grid. An empty result means that the building can't be put down here.
std::optional<home::BaseCell> Land::selectPlace(BuildingView& building) {
  placeLayer->clear();
  building.setPlaceColour(false);
  std::optional<home::BaseCell> found = placeBefore(building);
  if (!found && !holds(building)) return {};
  const home::BaseCell under = cellUnder(building);
  const auto [w, h] = building.cells();
  if (!found) found = grid.nearestFit(under, w, h, REACH);
  if (!found && !grid.at(under).exists) return {};
  colour(*placeLayer, found.value_or(under), w, h, found.has_value());
  building.setPlaceColour(found.has_value());
  return found;
}

// Each cell of `w` leads 32 left and 16 down, each of `h` 32 right and 16 down. For w = 2 and h =
// 1, the corners are (0, 0), (32, 16), (-32, 48) and (-64, 32).
void Land::colour(Group& layer, home::BaseCell top, int w, int h, bool isFree) {
  Polygon& shown = layer.add<Polygon>(
      std::vector<Vec>{{0, 0}, {32.f * h, 16.f * h}, {32.f * (h - w), 16.f * (h + w)}, {-32.f * w, 16.f * w}},
      isFree ? rgb(0xC8FF3C, 0.4f) : rgb(0xFF3300, 0.4f));
  shown.stroke = {isFree ? rgb(0xE4FF9A, 0.9f) : rgb(0xFF8A66, 0.9f), 2};
  // The outline starts at the cell's top corner, which is 16 above its centre.
  shown.place(centre(top) - Vec{0, 16});
}

void Land::hidePlace() {
  placeLayer->clear();
  blockedLayer->clear();
}

void Land::showBlocked(home::BaseCell top, int w, int h) {
  hidePlace();
  // The strip is one cell wide on each side, so a field of 3 by 2 colours 5 by 4 cells, starting a
  // row higher.
  colour(*blockedLayer, {top.column, top.row - 1}, w + 2, h + 2, false);
  blockedLayer->child(0).to({.alpha = 0}, {1000, 30'000});
  showPoint(home::footprintCentre(top, w, h).x);
}

// Call it at each move of the drag. The pace grows towards the edge: 1 at a distance of 300, 2 at
// 150, and at most 5 from 60 on.
void Land::follow(BuildingView* building) {
  pace = 0;
  if (building) {
    const Vec at = building->toScreen();
    const float width = ScrollView::size.x;
    if (width - at.x <= EDGE)
      pace = 1 / std::max((width - at.x) / EDGE, 0.2f);
    else if (at.x <= EDGE)
      pace = -1 / std::max(at.x / EDGE, 0.2f);
  }
  if (pace == 0) return running.cancel();
  // The running task reads `pace` anew in each frame, so a new pace is enough. It keeps the
  // building it began with, so call follow(nullptr) between two drags.
  if (running.active()) return;
  const Ref dragged(*building);
  running = eachFrame([this, dragged](Ms passed) {
    if (!dragged) return running.cancel();
    const float before = position();
    jumpTo(before + pace * float(passed) * 0.3f);
    // The land has moved under a building that may be held still, so its place has to be found
    // again. At the end of the land nothing moves, and the search is skipped.
    if (position() != before) selectPlace(*dragged);
  });
}

void Land::showPoint(float x, std::function<void()> done) {
  // On a screen 1400 wide without a shift, x = 1000 gives the target 300, and x = 500 gives 0
  // instead of -200. The scroll takes 0.6 ms per unit, so 300 units take 180 ms.
  const float target = std::clamp(x + everything->x - ScrollView::size.x / 2, 0.f, range());
  scrollTo(target, {.time = std::max(std::abs(target - position()) * 0.6, 1.0), .ease = ease::inOutQuad},
           std::move(done));
}

}
