/*
 * Shows a unit in tow at several angles, so that the developer can judge the distance before
 * saving it. The two text fields hold the whole state: rebuild() clears the picture and draws it
 * anew from them, and save() reads them again.
 */
#include "devtools/tow_editor.h"

#include <charconv>
#include <optional>

#include "core/units.h"
#include "devtools/table_cells.h"
#include "devtools/unit_model.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace devtools {

namespace {

using core::unit::TRACTOR, core::unit::LOCOMOTIVE;
// The unit that is shown when the editor opens.
constexpr int GUN = core::unit::GROUND_GUN_88MM;

struct Pose {
  Vec at;
  int load, tractor;      // facings
  Vec apart;              // from the load to the tractor; rebuild() multiplies it by their distance
  bool isBehind = false;  // the tractor is drawn first
};
const Vec ASLANT{0.668f, 0.34f};
// `apart` is shorter where the view foreshortens the distance: for a distance of 40, the first
// pose puts the tractor 40 away along x, the second only 20 along y.
const Pose POSES[] = {
    {{0, -150}, 7, 15, {1, 0}}, {{-100, 50}, 3, 11, {0, -0.5f}, true}, {{50, 0}, 9, 1, ASLANT}};
const Pose OF_TRAINS{{50, 0}, 1, 1, ASLANT * -1, true};

template <class Number>
std::optional<Number> numberIn(const std::string& text) {
  Number number{};
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  // The whole text must be a number: "12a", an empty text or "1.5" for an int give nothing.
  return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

}

TowEditor::TowEditor(engine::Parent parent, kit::Context& context, const OpenTowEditor&)
    : EditorPage(parent, context), saver(controls, context) {
  number = &addField(controls, {150, 200}, "ID", std::to_string(GUN), [this](const std::string&) {
    distance->set("");  // if the field is empty, rebuild() uses the unit's stored distance
    rebuild();
  });
  distance = &addField(controls, {150, 400}, "Расстояние", "", [this](const std::string&) { rebuild(); });
  addSquare(controls, {150, 560}, {70, 70}, engine::rgb(0x00c000), "SAVE", [this] { save(); });
  // Reads both fields, so it can't come earlier.
  rebuild();
}

void TowEditor::rebuild() {
  subject.clear();
  const auto& units = context.player.dict.units;
  const auto* unit = units.find(numberIn<int>(number->get()).value_or(0));
  if (!unit || unit->pic.empty()) return;
  const bool isTrain = unit->family() == core::Family::train;
  const int partner = isTrain ? LOCOMOTIVE : TRACTOR;
  // The distance is the sum of two shares. A typed 30 replaces the load's share only; with 25
  // stored for the partner, they stand 55 apart.
  const float apart =
      numberIn<float>(distance->get()).value_or(unit->towing_distance) + units[partner].towing_distance;
  subject.scale(isTrain ? 1 : 2);
  for (const Pose& pose : isTrain ? std::span(&OF_TRAINS, 1) : std::span(POSES)) {
    auto& group = subject.add<engine::Group>();
    group.place(pose.at);
    auto& load = group.add<UnitModel>(context.player.dict, unit->id);
    auto& tractor = group.add<UnitModel>(context.player.dict, partner);
    load.unit.hull.set(pose.load);
    load.unit.turret.set(pose.load);
    load.unit.pulledBy = {1, 1};  // any id: then the gun is drawn as in tow
    tractor.unit.hull.set(pose.tractor);
    tractor.unit.turret.set(pose.tractor);
    tractor.place(pose.apart * apart);
    // The tractor was added after the load and would be drawn over it.
    if (pose.isBehind) tractor.toBack();
  }
}

void TowEditor::save() {
  const auto* unit = context.player.dict.units.find(numberIn<int>(number->get()).value_or(0));
  if (!unit) return;
  // The load's own share, without the partner's that rebuild() adds.
  const float typed = numberIn<float>(distance->get()).value_or(unit->towing_distance);
  saver.print("TOWING DISTANCE", tableCell(typed).dump());
  // Both values are rounded to hundredths, as the table stores them: 12.346 becomes 12.35.
  saver.changeCell("towing_distance", tableCell(unit->towing_distance), tableCell(typed));
  if (saver.save("units", "id", std::to_string(unit->id))) rebuild();
}

}
