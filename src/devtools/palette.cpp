/*
 * Shows a popup from which a developer puts units on the battlefield. Two boxes choose the side,
 * and a scrolling list offers each unit that has a picture. A tap on a unit adds it near the
 * centre of the camera for the side chosen at that time. Units added through one palette share a
 * group, which is selected after each addition.
 */
#include "devtools/palette.h"

#include "battle/map.h"
#include "kit/icon.h"
#include "kit/press.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace devtools {

using battle::Side, engine::Vec;

namespace {
constexpr int ACROSS = 8;
constexpr float PITCH = 100;
constexpr int ABREAST = 5;  // new units per row on the map
constexpr float COLUMN_SPACING = 120, ROW_SPACING = 60;
constexpr engine::Colour CREAM = engine::rgb(0xFDF6DD);
}

Palette::Palette(engine::Parent parent, kit::Context& context, battlefield::Field& field,
                 battle::Staging& staging)
    : Popup(parent, context,
            {.frame = "gui/basescene/popup-914x711",
             .frameSize = {914, 771},
             .title = "ВЫБЕРИТЕ ЮНИТ",
             .isSilent = true}),
      field(field),
      staging(staging) {
  // Takes the first number above all groups in use: with groups 0, 1 and 4, the new units get 5
  // and don't mix with existing ones.
  for (const battle::Unit& unit : field.battle.units()) group = std::max(group, unit.group + 1);
  place(app().stage().centre());
  addSides();
  addUnits();
}

void Palette::addSides() {
  body().add<kit::Label>("PLAYERSIDE", engine::TextStyle{.size = 16, .colour = CREAM}).place({-396, -350});
  auto& boxes = body().add<Group>();
  boxes.place({-420, -316});
  for (const Side choice : {Side::own, Side::enemy}) {
    auto& box = boxes.add<Group>();
    box.x = choice == Side::own ? 0 : 42;
    auto& white = box.add<engine::Box>(Vec{40, 30}, engine::rgb(0xFFFFFF));
    // The white box marks the chosen side: alpha is 1 for it and 0 for the other.
    white.alpha = choice == side;
    // The unmarked box has alpha 0 but must still take the tap that chooses its side.
    white.touchWhenHidden = true;
    box.add<engine::Text>(std::to_string(int(choice)),
                          engine::TextStyle{.size = 22, .colour = engine::rgb(0)});
    marks.push_back(&white);
    box.onTap([this, &white, choice](const engine::Tap&) {
      side = choice;
      for (engine::Box* mark : marks) mark->alpha = mark == &white;
      return true;
    });
  }
}

void Palette::addUnits() {
  std::vector<const store::dict::Unit*> units;
  // Units without a picture would leave empty cells, so they are left out before the rows are
  // counted.
  for (const store::dict::Unit& unit : context.player.dict.units)
    if (!unit.pic.empty() && app().pictures.exists(kit::unitPicture(unit))) units.push_back(&unit);
  auto& list = body().add<engine::ListView>(
      Vec{880, 650}, engine::ScrollStyle{.bounce = true, .friction = 0.9f, .dragStart = 10});
  list.y = 40;
  // The division rounds up: 17 units need (17 + 7) / 8 = 3 rows. The list of units is copied into
  // the callback, which outlives this method.
  list.rows(
      std::vector<float>((units.size() + ACROSS - 1) / ACROSS, PITCH), [this, units](Group& row, int number) {
        for (int column = 0; column < ACROSS; ++column) {
          const auto index = std::size_t(number * ACROSS + column);
          // The last row may be partly filled: of 17 units, row 2 holds index 16 alone.
          if (index >= units.size()) return;
          auto& cell = row.add<Group>();
          cell.place({PITCH * float(column + 1) - 10, PITCH / 2});
          cell.add<engine::Picture>(kit::unitPicture(*units[index]), Vec{85, 0});
          auto& name = cell.add<kit::Label>(std::string(units[index]->name),
                                            engine::TextStyle{.size = 18, .colour = CREAM});
          name.y = 40;
          name.fit(96);
          kit::onPress(context, cell, [this, kind = units[index]->id] { addUnit(kind); }, kit::Press::press);
        }
      });
}

void Palette::addUnit(int kind) {
  const Vec middle = field.camera().centre();
  // Spreads units so they don't cover each other. The first stands at x -240, the fifth at 240,
  // and the sixth begins a row 60 further down. After 25 units, the places repeat.
  const Vec beside{COLUMN_SPACING * float(placed % ABREAST - ABREAST / 2),
                   ROW_SPACING * float(placed / ABREAST % ABREAST)};
  const auto& map = field.battle.map();
  // Moves a place outside the map to the nearest one on it.
  core::MapPoint at = battlefield::toMapPoint(middle + beside);
  at.x = std::clamp(at.x, float(core::TILE), float(map.width() * core::TILE));
  at.y = std::clamp(at.y, float(core::TILE), float(map.height() * core::TILE));
  // The side is read at the tap, so changing it affects later units and not those already placed.
  staging.add(kind, side, at, 1, group);
  ++placed;
  // Selects after adding, so the new unit is in the group by then.
  field.input.selectGroup(group);
}

}
