/*
 * Edits how a unit is drawn, one direction at a time: turret pivots, muzzles, flash angles,
 * outline and the size of its trench. load() copies the table's row into `shape` and `loaded` and
 * builds the handles; handles and held buttons change `shape`, and show() carries it over to the
 * picture. turn() changes the direction and exchanges the corners of the outline first. save()
 * compares `shape` with `loaded` to find the changed columns. While no unit is loaded, `model` is
 * null and the controls leave the shape alone.
 */
#include "devtools/unit_editor.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <numbers>

#include "devtools/table_cells.h"
#include "kit/press.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace devtools {

namespace {

// Vehicles use all 16, infantry 8; see directions().
constexpr std::size_t DIRECTIONS = 16;
constexpr float ZOOM = 2, NUDGE = 5;  // `NUDGE`: movement of a finger that turns the unit by one facing
constexpr engine::Ms HOLD = 15;
constexpr engine::Colour EDGE_BLUE = engine::rgb(0x0000ff);

// Direction 1 gives 45 degrees, 3 gives 90, and 15 gives 14 * 22.5 + 45 = 360, which is the right
// again.
float heading(int direction) {  // radians, clockwise from the right
  return (float(direction - 1) * 22.5f + 45) * std::numbers::pi_v<float> / 180;
}

}

UnitEditor::UnitEditor(engine::Parent parent, kit::Context& context, const OpenUnitEditor& open)
    : EditorPage(parent, context), saver(controls, context) {
  subject.scale(ZOOM);
  buildControls();
  buildHolds();
  // Comes last, since it writes into the text fields that buildControls() creates.
  load(open.id);
}

void UnitEditor::buildControls() {
  const Vec size{app().stage().width, app().stage().height};
  ground = &add<engine::Group>();  // lies behind the unit; dragging it turns the unit
  ground->moveTo(*this, 1);
  // Fully transparent: the box only gives the finger an area to drag on.
  ground->add<engine::Box>(size, engine::rgb(0, 0)).place(size * 0.5f);
  ground->touchWhenHidden = ground->child(0).touchWhenHidden = true;
  ground->onTouch([this, way = 0.f](const engine::Touch& touch) mutable {
    if (touch.phase == engine::Touch::began) way = 0;
    if (touch.phase != engine::Touch::moved) return true;
    app().input.focus(touch.id, *ground);
    way += touch.step.x;
    // `way` adds up the steps between calls. Three steps of 2 make 6, which is more than NUDGE, so
    // the unit turns once and the count starts again from 0.
    if (std::abs(way) > NUDGE) {
      turn(way > 0 ? 1 : -1);
      way = 0;
    }
    return true;
  });

  number = &addField(controls, {150, size.y / 2}, "ID", "", [this](const std::string& text) {
    int id = 0;
    // Without a leading number `id` stays 0. Text after the number is ignored, so "12a" loads unit
    // 12.
    std::from_chars(text.data(), text.data() + text.size(), id);
    // If the developer stays with unsaved work, the field gets the current unit's id back.
    if (mayLeave())
      load(id);
    else
      number->set(std::to_string(row.id));
  });
  position = &controls.add<engine::Text>("", engine::TextStyle{.size = 30, .align = engine::Align::left});
  position->anchor = {0, 0.5f};
  position->place({150, 80});

  addSquare(controls, {60, 80}, {65, 65}, EDGE_BLUE, "SAVE", [this] { save(); });
  addSquare(controls, {60, 160}, {65, 65}, engine::rgb(0x9EA6FF), "MEASURED", [this] {
    if (!model) return;
    // Empties the columns that the editor fills by hand.
    saver.clearCells({"tower_position", "tower_offset_y", "machine_gun_rotation_positions",
                      "machine_gun_rotation_positions_upper", "machine_gun_rotation_angles",
                      "body_dimension_points", "trench_scale"});
    // Loading again replaces `shape`, along with edits that weren't saved. If the save fails, they
    // stay.
    if (saver.save("units", "pic", row.pic)) load(row.id);
  });
  addSquare(controls, {size.x / 2 - 80, 60}, {65, 65}, EDGE_BLUE, "OUTLINE", [this] {
    // The corner starts in the middle of the unit. It enters the outline when a corner is dragged,
    // because storeOutline() runs from there.
    if (model) addCorner({});
  });
  addSquare(controls, {size.x - 400, 70}, {90, 90}, engine::rgb(0x00c000), "GUN UP",
            [this] { toggleRaised(); });
  addSquare(controls, {size.x - 250, 70}, {90, 90}, engine::rgb(0x808080), "CROUCH",
            [this] { toggleLying(); });
  addSquare(controls, {size.x - 100, 70}, {90, 90}, engine::rgb(0x808080), "TURRET",
            [this] { toggleTurret(); });
  addSquare(controls, {size.x / 2, size.y - 70}, {90, 90}, engine::rgb(0x808080), "TRENCH", [this] {
    // Kept when another unit is loaded, unlike the raised gun and the hidden turret, which load()
    // resets.
    hasTrench = !hasTrench;
    if (model) show();
  });
  addSquare(controls, {70, size.y - 70}, {90, 90}, engine::rgb(0x808080), "SPIN",
            [this] { toggleSpinning(); });
}

void UnitEditor::buildHolds() {
  const Vec size{app().stage().width, app().stage().height};
  for (const auto& [picture, degrees, y] :
       {std::tuple{"zoom-in-btn", 1, 573.f}, {"zoom-out-btn", -1, 702.f}}) {
    auto& button = controls.add<engine::Group>();
    button.add<engine::Picture>(picture, Vec{124, 125});
    button.place({size.x - 73, y});
    whileHeld(button, HOLD, [this, degrees] {
      // Units with two turrets have an empty list of angles, so these buttons do nothing for them.
      if (!model || std::size_t(direction) > shape.angles.size()) return;
      // Fills in all directions at once. Otherwise the first change would make hasAngles() true
      // while the other directions still stood at 0.
      if (!hasAngles())  // begins with those that battles show without a list
        for (std::size_t i = 0; i < shape.angles.size(); ++i)
          shape.angles[i] = int(battlefield::flashAngle(facingOf(int(i) + 1)));
      muzzle->rotation = float(shape.angles[std::size_t(direction - 1)] += degrees);
    });
  }
  for (const auto& [change, colour, y] : {std::tuple{0.01f, 0xFFB69Bu, 300.f}, {-0.01f, 0x9EA6FFu, 400.f}}) {
    const engine::Box& area = addSquare(controls, {size.x - 70, y}, {70, 70}, engine::rgb(colour),
                                        change > 0 ? "HOLE +" : "HOLE -", {});
    whileHeld(*area.parent(), HOLD, [this, change] {
      // No change while the trench is hidden, as the developer couldn't see it.
      if (!trench || !trench->visible) return;
      // The lower limit keeps the scale from reaching 0 or turning the picture over.
      shape.trenchScale = std::max(0.1f, shape.trenchScale + change);
      trench->scale(shape.trenchScale);
      saver.print("", tableCell(shape.trenchScale).dump());
    });
  }
}

// Brings a row into a form that the editor can index without checks, filling gaps with defaults.
// cellsOf() is the way back, so the two must change together.
UnitEditor::Shape UnitEditor::shapeOf(const store::dict::Unit& row, bool hasTwoTurrets) {
  Shape shape{.pivot = row.tower_position,
              .pivotY = row.tower_offset_y,
              .muzzles = row.machine_gun_rotation_positions,
              .upperMuzzles = row.machine_gun_rotation_positions_upper,
              .angles = row.machine_gun_rotation_angles,
              .outline = row.body_dimension_points,
              .trenchScale = row.trench_scale};
  // A list that is too short is replaced as a whole, not filled up.
  for (auto* points : {&shape.muzzles, &shape.upperMuzzles})
    if (points->size() < DIRECTIONS) points->assign(DIRECTIONS, {100, 0});
  // One list of corners for each direction; missing ones start empty.
  shape.outline.resize(DIRECTIONS);
  if (hasTwoTurrets) {  // then `machine_gun_rotation_angles` contains the second turret's pivot
    // A cell of [12, -4] gives secondPivot 12 and secondPivotY -4. The list is then emptied, which
    // tells cellsOf() to write the pivot back into this column.
    if (shape.angles.size() >= 2) {
      shape.secondPivot = float(shape.angles[0]);
      shape.secondPivotY = float(shape.angles[1]);
    }
    shape.angles.clear();
  } else if (shape.angles.empty()) {
    // All zeros stand for "no list" in hasAngles().
    shape.angles.assign(DIRECTIONS, 0);
  }
  return shape;
}

void UnitEditor::load(int id) {
  subject.clear();
  corners.clear();
  spinning.cancel();
  // These pointed into the picture that was just cleared. They stay null if the unit isn't found,
  // and the other methods check for that.
  model = nullptr, trench = nullptr, muzzle = nullptr, turrets = {};
  position->set("");
  number->set(std::to_string(id));
  const store::dict::Unit* found = context.player.dict.units.find(id);
  if (!found || found->pic.empty()) return;
  row = *found;

  trench = &subject.add<engine::Picture>(app().pictures.sheet("vehicles/trench"));
  model = &subject.add<UnitModel>(context.player.dict, id);
  withTurret = model->unit.type;
  // A copy of the type that the editor owns, so that toggleTurret() can switch between the two
  // without touching the original.
  withoutTurret = *withTurret;
  withoutTurret.mount = battle::UnitType::Mount::none;
  withoutTurret.secondTurret = false;
  const battle::UnitType& type = *model->unit.type;
  // Both start equal, so the defaults that shapeOf() fills in don't count as unsaved work.
  shape = loaded = shapeOf(row, type.secondTurret);
  model->unit.deployed = type.deployable();
  isRaised = false, hasTurret = true;
  // Vehicles begin facing right, see heading().
  direction = type.vehicle() ? 15 : 1;

  if (type.mount == battle::UnitType::Mount::turret) addTurretHandle(false);
  if (type.secondTurret) addTurretHandle(true);
  muzzle = &subject.add<engine::Group>();
  muzzle->add<engine::Picture>(app().pictures.sheet("particles/shot2")).place({7, 1.5f});  // as in battles
  kit::makeMovable(*muzzle, [this] {
    muzzlePoint() = {std::round(muzzle->x), std::round(muzzle->y)};
    saver.print("", tableCell(muzzles()).dump());
  });
  // Turns by nothing, but puts up the corners and calls show().
  turn(0);
}

bool UnitEditor::hasAngles() const {
  return std::ranges::any_of(shape.angles, [](int angle) { return angle != 0; });
}

// The 8 directions of infantry are the odd facings: 2 becomes 3, and 8 becomes 15.
int UnitEditor::facingOf(int number) const { return model->unit.type->infantry() ? 2 * number - 1 : number; }

int UnitEditor::directions() const { return model && model->unit.type->infantry() ? 8 : int(DIRECTIONS); }

// Launchers always fire with raised rails, so they have only one list of muzzles.
store::dict::Points& UnitEditor::muzzles() {
  const battle::Unit& unit = model->unit;
  return isRaised && !unit.lying && !unit.type->motorised() ? shape.upperMuzzles : shape.muzzles;
}

store::dict::Point& UnitEditor::muzzlePoint() {
  // Lying soldiers have the second half of the list: direction 3 uses index 2 when standing and
  // index 10 when lying.
  return muzzles()[std::size_t(direction - 1 + (model->unit.lying ? 8 : 0))];
}

// When the hull turns, the turret's pivot moves on an ellipse that is twice as wide as high. In the code
// below, `along` is half the ellipse's width, and `down` is how far its middle lies below the hull's middle.
void UnitEditor::addTurretHandle(bool isSecond) {
  auto& handle = subject.add<engine::Group>();
  auto& ring = handle.add<engine::Circle>(9, engine::rgb(0xffffff, 0.4f));
  ring.stroke = {.colour = engine::rgb(isSecond ? 0xff00ff : 0xffffff), .width = 2};
  turrets[std::size_t(isSecond)] = &handle;
  kit::makeMovable(
      handle,
      [this, isSecond, &handle] {
        float &along = isSecond ? shape.secondPivot : shape.pivot,
              &down = isSecond ? shape.secondPivotY : shape.pivotY;
        // In direction 1 the cosine and sine are about 0.71. A handle at {14, 3} then gives
        // `along` = 20 and `down` = 3 - 10 * 0.71, rounded to -4.
        const float across = std::cos(heading(direction));
        // If `across` is small, the handle's x says too little about `along`.
        if (std::abs(across) > 0.3f) along = std::round(handle.x / across);
        // Uses the new `along`, so it must come after it. In direction 3, where the cosine is 0,
        // `along` stays and only `down` follows the finger.
        down = std::round(handle.y - along / 2 * std::sin(heading(direction)));
        model->sprite.pivot = shape.pivot, model->sprite.pivotY = shape.pivotY;
        model->sprite.secondPivot = shape.secondPivot, model->sprite.secondPivotY = shape.secondPivotY;
      },
      [this] {
        saver.print("", tableCell(shape.pivot).dump() + "\t" + tableCell(shape.pivotY).dump());
        // Sets the handle back onto the ellipse, which can differ from where the finger left it
        // because of the rounding and the fixed `along`.
        show();
      });
}

void UnitEditor::addCorner(Vec at) {
  auto& corner = subject.add<engine::Group>();
  corner.add<engine::Box>(Vec{15, 15}, EDGE_BLUE);
  corner.place(at);
  kit::makeMovable(corner, [this] { storeOutline(); });
  corners.push_back(&corner);
}

// Writes the list anew from the handles, so the order in which corners were added is their order
// in the outline.
void UnitEditor::storeOutline() {
  auto& points = shape.outline[std::size_t(direction - 1)];
  points.clear();
  for (const engine::Group* corner : corners)
    points.push_back({std::round(corner->x), std::round(corner->y)});
}

void UnitEditor::turn(int steps) {
  if (!model) return;
  // Adding directions() keeps the remainder from going negative: from 1 a step of -1 gives (0 - 1
  // + 16) % 16 + 1 = 16, and from 16 a step of 1 leads back to 1.
  direction = (direction - 1 + steps + directions()) % directions() + 1;
  for (engine::Group* corner : corners) corner->remove();
  corners.clear();
  for (const auto& point : shape.outline[std::size_t(direction - 1)]) addCorner({point.x, point.y});
  for (engine::Group* handle : {turrets[0], turrets[1], muzzle})  // so that they stay above the outline
    if (handle) handle->toFront();
  show();
}

// Brings the whole picture in line with `shape`, the direction and the switches. Methods that
// change one of these call it afterwards.
void UnitEditor::show() {
  battle::Unit& unit = model->unit;
  const int facing = facingOf(direction);
  for (battle::Rotor* rotor : {&unit.hull, &unit.turret, &unit.secondTurret}) rotor->set(facing);
  battlefield::UnitSprite& sprite = model->sprite;
  sprite.pivot = shape.pivot, sprite.pivotY = shape.pivotY;
  sprite.secondPivot = shape.secondPivot, sprite.secondPivotY = shape.secondPivotY;
  for (std::size_t i = 0; i < 2; ++i)
    if (turrets[i]) turrets[i]->place(sprite.pivotOf(facing, i == 1));

  position->set("POSITION: " + std::to_string(direction));
  trench->set(app().pictures.sheet("vehicles/trench"), facing);
  trench->scale(shape.trenchScale);
  // Only land vehicles have a trench, whatever the switch says.
  trench->visible = hasTrench && unit.type->vehicle() && !unit.type->ship;
  const auto& point = muzzlePoint();
  muzzle->place({point.x, point.y});
  // Long-range guns and mortars take their angle from the list, anti-air guns only when raised,
  // infantry only if the list isn't all zeros. The others get the angle that belongs to their
  // facing.
  const bool hasAngle = unit.type->longRange || unit.type->mortar || (unit.type->antiAir && isRaised) ||
                        (unit.type->infantry() && hasAngles());
  muzzle->rotation = hasAngle && std::size_t(direction) <= shape.angles.size()
                         ? float(shape.angles[std::size_t(direction - 1)])
                         : battlefield::flashAngle(facing);
}

void UnitEditor::toggleRaised() {
  if (!model) return;
  battle::Unit& unit = model->unit;
  if (!unit.type->antiAir && !unit.type->motorised() && !unit.type->mortar) return;
  isRaised = !isRaised;
  // The state that shows a raised gun differs: motorised launchers need an action, anti-air guns a
  // plane to aim at, for which any id will do. For mortars only the list of muzzles changes.
  if (unit.type->motorised()) unit.action = isRaised ? battle::Action::raised : battle::Action::idle;
  if (unit.type->antiAir) unit.plane = isRaised ? battle::PlaneId{1, 1} : battle::PlaneId{};
  show();
}

void UnitEditor::toggleLying() {
  // Only infantry may lie: muzzlePoint() then adds 8, which would leave the list of 16 from a
  // vehicle's direction 9 on.
  if (!model || !model->unit.type->infantry()) return;
  model->unit.lying = !model->unit.lying;
  show();
}

void UnitEditor::toggleTurret() {
  if (!model || !turrets[0]) return;
  hasTurret = !hasTurret;
  // The sprite reads its turret from the type, so exchanging the type is enough.
  model->unit.type = hasTurret ? withTurret : &withoutTurret;
}

void UnitEditor::toggleSpinning() {
  if (spinning.active()) return spinning.cancel();
  if (model) spinning = model->every(500, [this](int) { turn(1); });
}

nlohmann::json UnitEditor::cellsOf(const Shape& shape) {
  // A list of pairs that begin with a text becomes a JSON object, here with the column as key.
  return {
      {"tower_position", tableCell(shape.pivot)},
      {"tower_offset_y", tableCell(shape.pivotY)},
      {"machine_gun_rotation_positions", tableCell(shape.muzzles)},
      {"machine_gun_rotation_positions_upper", tableCell(shape.upperMuzzles)},
      {"machine_gun_rotation_angles",
       shape.angles.empty() ? std::vector{int(shape.secondPivot), int(shape.secondPivotY)} : shape.angles},
      {"body_dimension_points", tableCell(shape.outline)},
      {"trench_scale", tableCell(shape.trenchScale)}};
}

std::string UnitEditor::unsavedWork() const {
  const auto now = cellsOf(shape);
  // Compares the rounded cells instead of the numbers, so a difference that the table couldn't
  // store doesn't count as work.
  return !model || now == cellsOf(loaded) ? "" : now.dump();
}

void UnitEditor::save() {
  if (!model) return;
  saver.print("BODY DIMENSION POINTS", tableCell(shape.outline).dump());
  saver.print("MACHINE GUN ROTATION ANGLES", nlohmann::json(shape.angles).dump());
  const auto before = cellsOf(loaded), after = cellsOf(shape);
  // Both objects have the same keys because cellsOf() writes them all for any shape. Looking up a
  // missing key in a constant object would be undefined.
  for (const auto& [column, cell] : after.items()) saver.changeCell(column, before[column], cell);
  // The key is the picture, not the id, as the data describes the drawing. `loaded` follows only
  // after success, so that unsavedWork() still reports the changes when saving fails.
  if (saver.save("units", "pic", row.pic)) loaded = shape;
}

}
