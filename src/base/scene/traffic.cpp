#include "base/scene/traffic.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/constants.h"
#include "home/first_buildings.h"
#include "player/army.h"
#include "player/building_kind.h"
#include "player/home_base.h"
#include "player/player.h"
#include "store/dictionary.h"
#include "store/unit_sheet.h"

namespace base {

using namespace engine;

namespace {

constexpr float SCALE = 0.37f, SOLDIER_SCALE = 0.48f;  // soldiers would be too small at the scale of tanks
constexpr Vec APRON{-76, -31};                         // where planes appear on the airfield
constexpr home::BaseCell GATES[] = {{1, 2}, {38, 23}};
constexpr Ms GAP[] = {2000, 2000, 1000, 2500, 8000};   // between two units; the index is a core::Family
constexpr Ms STEP[] = {1000, 1000, 2500, 2000, 1000};  // from one cell to the next; same index
constexpr float STRIDE = 35.8f;                        // distance between neighbouring cells, in screen units
// time to turn by a sixteenth of a circle; soldiers turn by an eighth
constexpr Ms TURN = 100, SOLDIER_TURN = 150;

std::size_t familyOf(const store::dict::Unit& unit) {
  return std::size_t(std::clamp(int(unit.family()), 1, 4));
}

// Facing 1 looks to the lower right, the next ones turn clockwise. The ground is drawn at half its height.
int facingOf(Vec way) {
  const float angle = std::atan2(2 * way.y, way.x) - std::numbers::pi_v<float> / 4;
  const int facing = int(std::lround(angle / (std::numbers::pi_v<float> / 8)));
  return ((facing % 16) + 16) % 16 + 1;
}

// A unit that follows its way and disappears at the end.
class Walker : public SmallUnit {
 public:
  Walker(Parent parent, const store::dict::Unit& unit, std::vector<Vec> way)
      : SmallUnit(parent, unit, way.size() > 1 ? facingOf(way[1] - way[0]) : 1),
        way(std::move(way)),
        pace(STEP[familyOf(unit)] / STRIDE) {
    place(this->way.front());
    alpha = 0;
    to({.alpha = 1}, {unit.family() == core::Family::vehicle ? 400.0 : 1200.0});
    go(1);
  }

 private:
  void go(std::size_t step) {
    if (step == way.size()) {
      to({.alpha = 0}, {300}, [this] { remove(); });
      return;
    }
    const Vec leg = way[step] - way[step - 1];
    const int turns = (facingOf(leg) - facing() + 24) % 16 - 8;  // the shorter way round
    if (turns != 0) return face(turns, step);
    to({.x = way[step].x, .y = way[step].y}, {std::max(std::hypot(leg.x, leg.y) * pace, 1.0)},
       [this, step] { go(step + 1); });
  }
  // Turns on the spot, step by step, then goes on.
  void face(int turns, std::size_t step) {
    const int by = (isSoldier() && std::abs(turns) > 1 ? 2 : 1) * (turns > 0 ? 1 : -1);
    after(isSoldier() ? SOLDIER_TURN : TURN, [this, by, step] {
      turn((facing() - 1 + by + 16) % 16 + 1);
      go(step);
    });
  }
  const std::vector<Vec> way;
  const double pace;
};

// A plane that rolls onto the runway, turns and takes off.
class Takeoff : public Group {
 public:
  Takeoff(Parent parent, const store::dict::Unit& unit) : Group(parent) {
    scale(0.3f);
    alpha = 0;
    const auto sheet = app().pictures.sheet(store::unitSheet(unit.pic));
    shadow = &add<Picture>(sheet, 75);
    shadow->place({1, 20});
    shadow->alpha = 0.5f;
    body = &add<Sprite>(std::make_shared<const std::vector<Sequence>>(std::vector<Sequence>{
        {.name = "turn", .frames = {46, 19, 1}, .time = 7000, .passes = 1, .sheet = sheet},
        {.name = "fly", .frames = {1, 2, 3, 4, 5, 6}, .time = 300, .sheet = sheet}}));
    body->onFrame = [this, sheet](int frame) {
      if (frame > 1 && body->sequence() == "turn") shadow->set(sheet, 76 - frame);
    };
    body->play();
    to({.alpha = 1}, {700});
    by({.x = -60, .y = -27, .rotation = -3}, {2400}, [this] {
      by({.x = -50, .y = 25, .rotation = -3}, {2400},
         [this] { by({.x = 5, .y = 3, .rotation = 2}, {1000, 100}, [this] { fly(); }); });
    });
  }

 private:
  void fly() {
    body->show("fly");
    body->play();
    by({.x = 400, .y = 170, .rotation = 5}, {2500, 100, ease::inQuint});
    // The plane rises away from its shadow.
    body->by({.x = 400, .y = 170, .rotation = 5}, {1500, 1000, ease::inQuint});
    body->to({.scale = 1.12f}, {1100, 1100, ease::inQuint});
    to({.alpha = 0}, {200, 2300}, [this] { remove(); });
  }
  Picture* shadow;
  Sprite* body;
};

}

SmallUnit::SmallUnit(Parent parent, const store::dict::Unit& unit, int facing)
    : Group(parent), unit(unit), sheet(app().pictures.sheet(store::unitSheet(unit.pic))) {
  scale(isSoldier() ? SOLDIER_SCALE : SCALE);
  turn(facing);
}

void SmallUnit::turn(int facing) {
  if (facing == now) return;
  now = facing;
  clear();

  // Soldiers and towed guns have animations, named by direction.
  const bool isWalking = isSoldier();
  const std::string name = isWalking ? "walk-" + std::to_string(((facing + 1) / 2 - 1) % 8 + 1) + "-0"
                                     : "transport-" + std::to_string(facing) + "-0";
  std::vector<int> frames;
  for (int i = 1, frame; i <= 9 && (frame = sheet->find(name + std::to_string(i))); ++i)
    frames.push_back(frame);
  if (!frames.empty()) {
    Sprite& sprite = add<Sprite>(
        Sequence{.name = "run", .frames = frames, .time = isWalking ? 1000.0 : 950.0, .sheet = sheet});
    sprite.play();
    return;
  }

  add<Picture>(sheet, facing);
  if (unit.gun_type != 2) return;  // no turret
  Picture& turret = add<Picture>(sheet, 16 + facing);
  const float angle = float(facing - 1) * std::numbers::pi_v<float> / 8 + std::numbers::pi_v<float> / 4;
  turret.place({unit.tower_position * std::cos(angle),
                unit.tower_position / 2 * std::sin(angle) + unit.tower_offset_y});
}

std::vector<Vec> wayOut(const home::BaseGrid& grid, home::BaseCell entrance) {
  if (!grid.at(entrance).exists) return {};  // the saved game is damaged
  const Vec from = centre(entrance);
  const auto distance = [&](home::BaseCell gate) {
    return std::hypot(centre(gate).x - from.x, centre(gate).y - from.y);
  };
  const bool isLeft = distance(GATES[0]) < distance(GATES[1]);
  const home::BaseCell gate = GATES[isLeft ? 0 : 1];

  std::vector<home::BaseCell> before(std::size_t(grid.columns()) * home::BaseGrid::ROWS);
  const auto place = [&](home::BaseCell at) -> home::BaseCell& {
    return before[std::size_t(at.column - 1) * home::BaseGrid::ROWS + std::size_t(at.row - 1)];
  };
  std::deque<home::BaseCell> queue{entrance};
  place(entrance) = entrance;
  while (!queue.empty() && place(gate) == home::BaseCell{}) {
    const home::BaseCell at = queue.front();
    queue.pop_front();
    for (home::Way way : home::WAYS) {
      const home::BaseCell next = neighbour(at, way);
      const home::GroundCell& ground = grid.at(next);
      if (!ground.exists || ground.use != home::Use::road || place(next) != home::BaseCell{}) continue;
      place(next) = at;
      queue.push_back(next);
    }
  }
  if (place(gate) == home::BaseCell{}) return {};

  std::vector<Vec> way;
  for (home::BaseCell at = gate; at != entrance; at = place(at)) way.push_back(centre(at));
  way.push_back(from);
  std::ranges::reverse(way);
  // Four more steps lead beyond the gate, off the map.
  const Vec end = way.back();
  for (int i = 1; i <= 4; ++i) way.push_back(end + Vec{32, 16} * float(isLeft ? -i : i));
  return way;
}

Traffic::Traffic(Site& site) : Owner(site.view.app()), site(site) {}

void Traffic::output(std::vector<player::Unit> units, int building) {
  if (units.empty()) return;
  const auto& dict = site.player.dict;
  const std::size_t family = familyOf(dict.units[units.front().dict_unit_id]);
  release(units.front(), building);
  if (units.size() == 1) return;
  std::erase_if(running, [](const Task& task) { return !task.active(); });
  const int more = int(units.size()) - 1;
  running.push_back(every(
      GAP[family],
      [this, units = std::move(units), building](int n) { release(units[std::size_t(n)], building); }, more));
}

void Traffic::release(const player::Unit& unit, int building) {
  BuildingView* from = site.find(building);
  if (!from) return cancel();
  const store::dict::Unit& kind = site.player.dict.units[unit.dict_unit_id];
  std::erase_if(released, [](const Ref<Node>& node) { return !node; });

  if (kind.family() == core::Family::aircraft) {
    if (kind.is(core::Role::noTakeoff)) return;
    Takeoff& plane = from->yard().add<Takeoff>(kind);
    plane.place(APRON);
    released.push_back(Ref<Node>(plane));
    return;
  }
  const std::optional<home::BaseCell> entrance = home::entranceOf(from->row(), from->dictRow());
  if (!entrance) return;
  std::vector<Vec> way = wayOut(site.land->grid, *entrance);
  if (way.empty()) return;

  Walker& walker = site.land->traffic().add<Walker>(kind, std::move(way));
  released.push_back(Ref<Node>(walker));
  if (from->kind == core::BARRACKS) return;  // their gate lies behind them
  // At first the unit is drawn in front of its building, but behind those that stand nearer. On the road, all
  // buildings are drawn above the unit.
  Group& buildings = site.land->buildings();
  int place = 0;
  while (place < buildings.count() && &buildings.child(place) != from) ++place;
  walker.moveTo(buildings, place + 1);
  walker.after(3000, [this, &walker] { walker.moveTo(site.land->traffic()); });
}

void Traffic::cancel() {
  for (Task& task : running) task.cancel();
  for (const Ref<Node>& node : released)
    if (node) node->remove();
  running.clear();
  released.clear();
}

void parkVehicles(const Site& site) {
  const auto& units = site.player.army.units.rows();
  auto next = units.begin();
  for (const player::Building& building : site.player.homeBase.buildings) {
    const bool isWarehouse = player::roleOf(building.dict_building_id) == player::BuildingRole::warehouse;
    BuildingView* view = isWarehouse ? site.find(building.id) : nullptr;
    if (!view) continue;
    // The yard lies in front of the warehouse. It has one row of places, two at larger warehouses.
    constexpr std::string_view LARGER = "345";  // the pictures storage3 to storage5
    const bool isLarge =
        site.player.homeBase.pictureOf(building.id).find_first_of(LARGER) != std::string::npos;
    view->yard().clear();
    for (int place = 0; place < (isLarge ? 10 : 5) && next != units.end(); ++next) {
      const store::dict::Unit& unit = site.player.dict.units[next->dict_unit_id];
      if (!unit.isFromTankFactory()) continue;
      const bool isFront = place >= 5;
      const float along = 0.54f + 0.66f * float(place % 5), out = isFront ? 3.08f : 2.15f;
      SmallUnit& parked = view->yard().add<SmallUnit>(unit, isFront ? 10 : 4);
      parked.place({32 * (along - out), 16 * (along + out) - 64});
      ++place;
    }
  }
}

}
