/*
 * Edits the geometry of one row of buildings_ingame on top of the building's picture. load() turns
 * the row into markers that can be dragged, and edited() turns their positions back into a row, so
 * between the two the nodes and text fields hold the work. savedRow is the state to compare with:
 * unsavedWork() and save() set its cells against those of edited(). While `building` is null
 * nothing is loaded, and the actions that need a building do nothing.
 */
#include "devtools/building_editor.h"

#include <charconv>
#include <cmath>

#include "devtools/table_cells.h"
#include "kit/press.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace devtools {

namespace {

// A cell is a diamond 64 wide and 32 high, so half its height is HALF_CELL / 2.
constexpr float HALF_CELL = 32;  // half a cell's width on the screen
// How far the picture of a window is turned, by side; the index is the same as in fire_points.
constexpr std::array<float, 4> WINDOW_TURNS{30, 160, 210, 330};
constexpr engine::Colour WHITE{}, GREEN = engine::rgb(0x00ff00), BLUE = engine::rgb(0x0000ff);

// Reads the leading digits: "12a" gives 12. Empty text, other text and numbers too large for an
// int give 0.
int toInteger(const std::string& text) {
  int number = 0;
  std::from_chars(text.data(), text.data() + text.size(), number);
  return number;
}

store::dict::Point pointOf(const engine::Node& node) { return {std::round(node.x), std::round(node.y)}; }

// Each diamond is two by two cells large, and so are the gaps between them.
void addGrid(engine::Group& subject) {
  // The steps are 4 * 32 = 128 and 2 * 32 = 64, the size of the picture, so the diamonds touch at
  // their corners.
  for (int x = -5; x <= 5; ++x)
    for (int y = -6; y <= 6; ++y)
      subject.add<engine::Picture>("buildings/grid-128x64")
          .place({4 * HALF_CELL * float(x), 2 * HALF_CELL * float(y)});
}

}

BuildingEditor::BuildingEditor(engine::Parent parent, kit::Context& context, const OpenBuildingEditor& open)
    : EditorPage(parent, context), saver(controls, context) {
  // The fields must exist before load(), which writes into them.
  buildControls();
  load(open.id);
}

void BuildingEditor::buildControls() {
  const Vec size{app().stage().width, app().stage().height};
  // Numbers below 1 count as 1. If the user prefers to stay, the field returns to the id of the
  // row being edited.
  number = &addField(controls, {110, size.y / 2}, "ID", "", [this](const std::string& text) {
    if (mayLeave())
      load(std::max(1, toInteger(text)));
    else
      number->set(std::to_string(savedRow.id));
  });
  width = &addField(controls, {60, 60}, "ШИРИНА", "", [this](const std::string&) { drawBase(); });
  height = &addField(controls, {180, 60}, "ВЫСОТА", "", [this](const std::string&) { drawBase(); });

  const Vec cross{130, size.y - 130};
  const Vec places[] = {{75, 0}, {0, 75}, {-75, 0}, {0, -75}};
  const char* arrows[] = {"→", "↓", "←", "↑"};
  // `side` selects the arrow, the list in `windows` and the turn in WINDOW_TURNS, so all of them
  // must keep the same order.
  for (int side = 0; side < 4; ++side)
    addSquare(controls, cross + places[side], {65, 65}, engine::rgb(0xFFB69B), arrows[side],
              [this, side] { addWindow(side, {}); });
  addSquare(controls, {size.x - 50, 50}, {65, 65}, BLUE, "+", [this] {
    if (!building) return;
    addCorner({});
    drawOutline();
  });
  addSquare(controls, {size.x - 130, 50}, {65, 65}, BLUE, "o", [this] { closeOutline(); });
  addSquare(controls, {size.x / 2, 50}, {65, 65}, GREEN, "SAVE", [this] { save(); });
  addSquare(controls, {size.x / 2 + 80, 50}, {65, 65}, engine::rgb(0x9EA6FF), "MEASURED",
            [this] { restoreMeasured(); });

  for (const auto& [picture, direction, y] :
       {std::tuple{"zoom-in-btn", 1, 573.f}, {"zoom-out-btn", -1, 702.f}}) {
    auto& button = controls.add<engine::Picture>(picture, Vec{124, 125});
    button.place({size.x - 73, y});
    kit::onPress(context, button, [this, direction] { zoom(direction); }, kit::Press::push);
  }
}

// subject.clear() removes the nodes, so every pointer to them is dropped along with it. If the id
// has no row or no picture, the page stays empty and savedRow keeps the previous row.
void BuildingEditor::load(int id) {
  number->set(std::to_string(id));
  subject.clear();
  corners.clear();
  for (auto& side : windows) side.clear();
  isClosed = false;
  building = base = outline = anchor = tile = nullptr;
  addGrid(subject);
  const Building* row = context.player.dict.buildings_ingame.find(id);
  // A building with stages of destruction has a picture for each; the first is shown.
  const std::string picture = row ? row->pic + (row->destruction_stages ? "-1" : "") : "";
  if (!row || !app().pictures.exists(picture))  // rows such as "spare45" have no picture
    return app().log("There is no building " + std::to_string(id), engine::Level::warning);
  savedRow = *row;

  building = &subject.add<engine::Group>();
  base = &building->add<engine::Group>();
  building->add<engine::Picture>(picture).alpha = 0.7f;
  // The table contains the anchor's y on the picture + half the picture's height - 32. Battles expect this.
  const Vec foot{0, app().pictures.size(picture).y / 2};
  // For a picture 200 high foot.y is 100 and the offset is 32 - 100 = -68. A y of 150 in the table
  // is then drawn at 82.
  anchorOffset = {0, 32 - foot.y};
  // A point at 0, 0 counts as not set and is replaced by the foot of the picture.
  const auto at = [&](const store::dict::Point& point) {
    return point.x == 0 && point.y == 0 ? foot : Vec{point.x, point.y};
  };
  // The markers are children of `building`, so dragging the whole leaves their own coordinates,
  // and with them the row, unchanged.
  kit::makeMovable(*building, {});
  outline = &building->add<engine::Group>();
  const Vec corner = at(row->anchor_point);
  anchor = &marker(corner + anchorOffset, {10, 10}, WHITE);
  tile = &marker(at(row->tile_point), {10, 10}, GREEN);
  kit::makeMovable(*anchor, [this] { base->place({anchor->x, anchor->y}); });
  kit::makeMovable(*tile, {});
  width->set(std::to_string(row->width));
  height->set(std::to_string(row->height));
  drawBase();
  // `windows` has room for four sides; further lists in the row are not shown.
  for (std::size_t side = 0; side < std::min<std::size_t>(4, row->fire_points.size()); ++side)
    for (const auto& point : row->fire_points[side]) addWindow(int(side), {point.x, point.y});
  for (const auto& point : row->selection_points)
    addCorner(Vec{point.x, point.y} + outlineFrom({corner.x, corner.y}));
  closeOutline();
  // The larger markers of the outline's corners could cover these two.
  anchor->toFront();
  tile->toFront();
  // Rounding and the replaced points can make the loaded state differ from the table. Taking it as
  // the saved one keeps a building that nobody has touched from counting as unsaved work.
  savedRow = edited();
}

// The selection points are relative to this spot, 32 above the anchor's marker. Expects the anchor
// as in the table: y = 150 with an offset of -68 gives 50, so a point with y = -40 is drawn at 10.
Vec BuildingEditor::outlineFrom(const store::dict::Point& anchor) const {
  return {anchor.x, anchor.y + anchorOffset.y - 32};
}

engine::Group& BuildingEditor::marker(Vec at, Vec size, engine::Colour colour) {
  auto& group = building->add<engine::Group>();
  group.place(at);
  group.add<engine::Box>(size, colour);
  return group;
}

// Marks the cells that the building covers: from the anchor's cell to the upper left and upper right.
void BuildingEditor::drawBase() {
  if (!base) return;
  base->clear();
  base->place({anchor->x, anchor->y});
  // The limit of 30 holds the grid to 900 pictures while somebody types a large number. Cell 0, 0
  // lies at 0, -16; a step of i leads to -32, -32 and a step of j to 32, -32.
  for (int i = 0; i < toInteger(width->get()) && i < 30; ++i)
    for (int j = 0; j < toInteger(height->get()) && j < 30; ++j)
      base->add<engine::Picture>("block2").place(
          {HALF_CELL * float(j - i), -HALF_CELL / 2 * float(1 + i + j)});
}

void BuildingEditor::addWindow(int side, Vec at) {
  if (!building) return;
  auto& group = building->add<engine::Group>();
  group.place(at);
  group.add<engine::Picture>(app().pictures.sheet("particles/shot2")).rotation =
      WINDOW_TURNS[std::size_t(side)];
  kit::makeMovable(group, {});
  windows[std::size_t(side)].push_back(&group);
}

// The order of adding is the order along the outline. A corner added after closing comes between
// the last and the first.
void BuildingEditor::addCorner(Vec at) {
  auto& group = marker(at, {25, 25}, BLUE);
  kit::makeMovable(group, [this] { drawOutline(); });
  corners.push_back(&group);
}

// Fewer than three corners stay an open line.
void BuildingEditor::closeOutline() {
  isClosed = corners.size() > 2;
  drawOutline();
}

void BuildingEditor::drawOutline() {
  if (!outline) return;
  outline->clear();
  std::vector<Vec> points;
  for (const engine::Group* corner : corners) points.push_back({corner->x, corner->y});
  // isClosed implies at least three corners, so front() exists.
  if (isClosed) points.push_back(points.front());
  if (points.size() > 1) outline->add<engine::Line>(points, engine::Stroke{.colour = BLUE, .width = 5});
}

// Zooming in adds 1. Zooming out takes 1 away above a scale of 1 and 0.5 below that, down to 0.5:
// 3, 2, 1, 0.5. isZooming blocks further presses, since during the animation the scale is a value
// in between.
void BuildingEditor::zoom(int direction) {
  const float scale = subject.xScale, step = direction > 0 ? 1 : scale > 1 ? -1 : scale > 0.5f ? -0.5f : 0;
  if (isZooming || step == 0) return;
  isZooming = true;
  subject.to({.scale = std::max(0.5f, scale + step)}, {.time = 400, .ease = engine::ease::outExpo},
             [this] { isZooming = false; });
}

// The reverse of load(), and only usable while a building is loaded. Columns without a marker or
// field keep their values from savedRow.
BuildingEditor::Building BuildingEditor::edited() const {
  Building row = savedRow;
  row.width = toInteger(width->get()), row.height = toInteger(height->get());
  row.anchor_point = pointOf(*anchor), row.tile_point = pointOf(*tile);
  // Back to the table's y: 82 + 68 = 150. It has to come before outlineFrom(), which expects that
  // value.
  row.anchor_point.y -= anchorOffset.y;
  const Vec from = outlineFrom(row.anchor_point);
  row.selection_points.clear();
  for (const engine::Group* corner : corners)
    row.selection_points.push_back({std::round(corner->x - from.x), std::round(corner->y - from.y)});
  // The row gets four lists even if some sides have no window.
  row.fire_points.assign(4, {});
  for (std::size_t side = 0; side < 4; ++side)
    for (const engine::Group* window : windows[side]) row.fire_points[side].push_back(pointOf(*window));
  return row;
}

// Just the columns that this page can change, under their names in the table. restoreMeasured()
// lists the same six.
nlohmann::json BuildingEditor::cellsOf(const Building& row) {
  return {{"width", row.width},
          {"height", row.height},
          {"anchor_point", tableCell(row.anchor_point)},
          {"tile_point", tableCell(row.tile_point)},
          {"selection_points", tableCell(row.selection_points)},
          {"fire_points", tableCell(row.fire_points)}};
}

// Returns the current cells as text if they differ from the saved ones, otherwise nothing.
std::string BuildingEditor::unsavedWork() const {
  if (!building) return {};
  const auto now = cellsOf(edited());
  return now == cellsOf(savedRow) ? "" : now.dump();
}

void BuildingEditor::save() {
  if (!building) return;
  drawBase();  // shows the typed size even if the return key wasn't pressed
  const Building changed = edited();
  const auto before = cellsOf(savedRow), after = cellsOf(changed);
  saver.print("WIDTH / HEIGHT", width->get() + "\t" + height->get());
  saver.print("ANCHOR POINT", after["anchor_point"].dump());
  saver.print("TILE POINT", after["tile_point"].dump());
  saver.print("SELECTION POINTS", after["selection_points"].dump());
  saver.print("FIRE POINTS", after["fire_points"].dump());
  for (const auto& [column, cell] : after.items()) saver.changeCell(column, before[column], cell);
  // Only a successful save moves savedRow on, so after a failure the changes still count as
  // unsaved.
  if (saver.save("buildings_ingame", "pic", savedRow.pic)) savedRow = changed;
}

void BuildingEditor::restoreMeasured() {
  if (!building) return;
  saver.clearCells({"width", "height", "anchor_point", "tile_point", "selection_points", "fire_points"});
  // Loading again replaces all markers, including changes that were not saved.
  if (saver.save("buildings_ingame", "pic", savedRow.pic)) load(savedRow.id);
}

}
