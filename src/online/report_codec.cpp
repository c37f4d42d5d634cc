#include "online/report_codec.h"

#include <algorithm>
#include <cmath>

#include "api/text.h"

namespace online {
namespace {
constexpr int HIGHEST_UNIT = 10'000'000, HIGHEST_KIND = 100'000, HIGHEST_CELL = 1000, HIGHEST_PLACE = 10'000,
              MOST_PLANES = 50, MOST_DEAD = 5000, LONGEST_PATH = 2000;
constexpr double LARGEST_MAP = 100'000, MOST_HP = 10'000'000;
}
}

// Fields finds these functions only in its own namespace.
namespace api {

static void fields(Fields& f, core::Cell& cell) {
  f("x", cell.x, 1, online::HIGHEST_CELL)("y", cell.y, 1, online::HIGHEST_CELL);
}

static void fields(Fields& f, battle::report::Raid& raid) {
  f("dictUnitID", raid.kind, 1, online::HIGHEST_KIND)("playerSide", raid.side, 1, 2);
  f("count", raid.count, 1, online::MOST_PLANES)("randomSeed", raid.seed);
  if (f.isWriting && !raid.numbersAfter) return;
  f.maybe("formation", raid.landingCells, online::MOST_PLANES).maybe("group", raid.group, 0, 1000);
  f.maybe("planeuID", raid.numbersAfter, 1, online::HIGHEST_UNIT);
}

}

namespace online {

using nlohmann::json;
using namespace battle::report;
using api::Fields, battle::Report, battle::Side, core::Cell;

namespace {

// Sends a number with one digit after the point. It is rounded up, so that a living unit never arrives with
// 0 hit points.
void real(Fields& f, std::string_view name, float& value, double lowest, double highest) {
  // Subtracting `noise` makes 12.00001 become 12, not 12.1. But 0.00001 must become 0.1, so `noise` is 0 for
  // values below 0.1.
  const double noise = value < 0.1f ? 0 : 0.001;
  double rounded = std::ceil(double(value) * 10 - noise) / 10;
  f(name, rounded, lowest, highest);
  value = float(rounded);
}

void point(Fields& f, core::MapPoint& value) {  // sent in the coordinates of core::toScene()
  core::ScenePoint seen = core::toScene(value);
  if (f.isWriting) {  // rounded towards the middle of the cell, so that units at the edge of a zone stay inside
    const core::ScenePoint middle = core::toScene(core::centre(core::cellAt(value)));
    seen = {middle.x + std::trunc(seen.x - middle.x), middle.y + std::trunc(seen.y - middle.y)};
  }
  real(f, "x", seen.x, -LARGEST_MAP, LARGEST_MAP);
  real(f, "y", seen.y, -LARGEST_MAP, LARGEST_MAP);
  value = core::toMap(seen);
}

// A number that counts from 0 here, and from 1 in the report. Without a name, it is the whole report.
template <class T>
void counted(Fields& f, std::string_view name, T& value) {
  int place = int(value) + 1;
  if (name.empty())
    f.value(place, 1, HIGHEST_PLACE);
  else
    f(name, place, 1, HIGHEST_PLACE);
  value = T(place - 1);
}
// A building or trench, sent as its position in the level's list.
template <class Tag>
void place(Fields& f, std::string_view name, battle::Handle<Tag>& value) {
  counted(f, name, value.index);
  value.generation = 1;
}

void unit(Fields& f, int& number, std::string_view name = "uID") { f(name, number, 1, HIGHEST_UNIT); }

constexpr auto raid = [](Fields& f, Raid& r) {
  std::vector<Cell> to{r.target};
  std::vector<Raid> units{r};
  f("to", to, MOST_PLANES)("units", units, 1);
  if (to.empty() || units.empty()) return f.spoil("is empty");
  r = units[0];
  r.target = to[0];
};

constexpr auto score = [](Fields& f, Score& r) {
  std::vector<Side> zones(r.zones.begin(), r.zones.end());
  f("z", zones, r.zones.size(), 0, 2)("t", r.heldFor, 0, 1000);
  f("e", r.end, 0, int(battle::EndReason::failDisconnect))("d", r.dead, MOST_DEAD, 1, HIGHEST_UNIT);
  if (zones.size() != r.zones.size()) return f.spoil("is too short");
  std::ranges::copy(zones, r.zones.begin());
};

struct Aim {
  int x, y;  // column and row of a cell, times TILE
};
void fields(Fields& f, Aim& aim) {
  constexpr int HIGHEST = HIGHEST_CELL * core::TILE;
  f("x", aim.x, core::TILE, HIGHEST)("y", aim.y, core::TILE, HIGHEST);
}

constexpr auto fireAt = [](Fields& f, FiredAtCell& r) {
  Aim aim{r.cell.x * core::TILE, r.cell.y * core::TILE};
  unit(f, r.number);
  f("c", aim)("s", r.seed);
  r.cell = {aim.x / core::TILE, aim.y / core::TILE};
};

struct Kind {
  std::string_view action;
  bool (*isIt)(const Report&);
  api::Visitor visit;  // reads or writes a report of this kind
  Report blank;
};
constexpr auto ALWAYS = [](const auto&) { return true; };
// `Visit` and `Is` are stateless functions, so their types are enough to call them.
template <class R, class Visit, class Is = decltype(ALWAYS)>
Kind kind(std::string_view action, Visit, Is = {}, R blank = {}) {
  return {action,
          [](const Report& report) {
            const R* found = std::get_if<R>(&report);
            return found && Is()(*found);
          },
          [](Fields& f, void* report) { Visit()(f, std::get<R>(*static_cast<Report*>(report))); },
          std::move(blank)};
}

// encodeReport() uses the first entry whose isIt() is true. `dead_unit` and `fire_k` are received, but never
// sent.
const Kind KINDS[] = {
    kind<UnitPlace>("sync_unit",
                    [](Fields& f, UnitPlace& r) {
                      unit(f, r.number);
                      point(f, r.at);
                      real(f, "hp", r.hp, -MOST_HP, MOST_HP);
                      f("s", r.stepsLeft, 0, LONGEST_PATH)("cf", r.facing, 0, 16);
                    }),
    kind<SetOut>(
        "move",
        [](Fields& f, SetOut& r) {
          unit(f, r.number);
          f("path", r.path, LONGEST_PATH)("f", r.facing, 0, 16);
        },
        [](const SetOut& r) { return !r.into; }),
    kind<SetOut>("move_to_b",
                 [](Fields& f, SetOut& r) {
                   unit(f, r.number);
                   f("path", r.path, LONGEST_PATH);
                   place(f, "bID", r.into);
                 }),
    kind<HitPoints>("change_hp",
                    [](Fields& f, HitPoints& r) {
                      unit(f, r.number);
                      real(f, "hp", r.hp, -MOST_HP, MOST_HP);
                    }),
    kind<Died>("explode_unit",
               [](Fields& f, Died& r) {
                 unit(f, r.number);
                 // If `eT` is 2 or 4, the unit has left the battle alive. Otherwise it was destroyed.
                 std::optional<int> end;
                 if (r.leaves) end = 4;
                 f.maybe("eT", end, 0, 100);
                 r.leaves = end == 2 || end == 4;
               }),
    kind<Died>("dead_unit", [](Fields& f, Died& r) { unit(f, r.number); }),
    kind<Joined>("create_unit",
                 [](Fields& f, Joined& r) {
                   std::string isPlayers = r.side == Side::enemy ? "true" : "false";
                   unit(f, r.number);
                   f("id", r.kind, 1, HIGHEST_KIND)("p", r.side, 1, 2);
                   fields(f, r.cell);
                   f.raw("nNPC", isPlayers);  // only older versions of the game read it
                 }),
    kind<InBuilding>(
        "enter_b", [](Fields& f, InBuilding& r) { unit(f, r.number), place(f, "bID", r.building); },
        [](const InBuilding& r) { return bool(r.building); }),
    kind<InBuilding>("leave_b", [](Fields& f, InBuilding& r) { unit(f, r.number); }),
    kind<BuildingLost>("destroy_b", [](Fields& f, BuildingLost& r) { place(f, {}, r.building); }),
    kind<InTrench>(
        "move_to_trench",
        [](Fields& f, InTrench& r) {
          unit(f, r.number);
          place(f, "tID", r.trench);
          counted(f, "tsID", r.place);
        },
        [](const InTrench& r) { return bool(r.trench); }),
    kind<InTrench>("move_out_from_trench", [](Fields& f, InTrench& r) { unit(f, r.number); }),
    kind<Aboard>("enter_ship", [](Fields& f, Aboard& r) { unit(f, r.number), unit(f, r.ship, "sID"); }),
    kind<Landed>("leave_ship", [](Fields& f, Landed& r) { unit(f, r.ship, "sID"); }),
    kind<Hooked>(
        "hook",
        [](Fields& f, Hooked& r) {
          unit(f, r.tractor), unit(f, r.gun, "cUID");
          real(f, "d", r.bar, 0, 1000);
        },
        [](const Hooked& r) { return r.gun != 0; }),
    kind<Hooked>("unhook", [](Fields& f, Hooked& r) { unit(f, r.tractor); }),
    kind<Dug>(
        "bury_unit", [](Fields& f, Dug& r) { unit(f, r.number); }, [](const Dug& r) { return r.in; },
        {.in = true}),
    kind<Dug>("unbury_unit", [](Fields& f, Dug& r) { unit(f, r.number); }),
    kind<Lying>(
        "lie", [](Fields& f, Lying& r) { unit(f, r.number); }, [](const Lying& r) { return r.down; },
        {.down = true}),
    kind<Lying>("stand", [](Fields& f, Lying& r) { unit(f, r.number); }),
    kind<Aimed>("aim", [](Fields& f, Aimed& r) { unit(f, r.number), unit(f, r.target, "tUID"); }),
    kind<Deployed>("set_fire_mode",
                   [](Fields& f, Deployed& r) {
                     static constexpr std::string_view MODES[] = {"t", "f"};
                     unit(f, r.number);
                     f.word("m", r.ready, MODES);
                   }),
    kind<Raised>(
        "set_k", [](Fields& f, Raised& r) { unit(f, r.number), f("f", r.facing, 0, 16); },
        [](const Raised& r) { return r.up; }, {.up = true}),
    kind<Raised>("unset_k", [](Fields& f, Raised& r) { unit(f, r.number); }),
    kind<FiredAtCell>("fire_a",
                      [](Fields& f, FiredAtCell& r) {
                        fireAt(f, r);
                        f("f", r.facing, 0, 16);
                      }),
    kind<FiredAtCell>("fire_k", fireAt),
    kind<MineLaid>("deploy_m",
                   [](Fields& f, MineLaid& r) {
                     f("p", r.side, 1, 2);
                     point(f, r.at);
                     real(f, "d", r.damage, 0, MOST_HP);
                   }),
    kind<Raid>("airstrike", raid),
    kind<Patrol>(
        "scout_plane",
        [](Fields& f, Patrol& r) { f("id", r.kind, 1, HIGHEST_KIND)("p", r.side, 1, 2)("s", r.seed); }),
    kind<Beaten>(
        "i_surrendered", [](Fields&, Beaten&) {}, [](const Beaten& r) { return r.surrenders; },
        {.surrenders = true}),
    kind<Beaten>("i_lose", [](Fields&, Beaten&) {}),
    kind<Score>("score", score),
};

const Kind* find(std::string_view action) {
  const auto found = std::ranges::find(KINDS, action, &Kind::action);
  return found == std::end(KINDS) ? nullptr : &*found;
}

// False if any record is invalid, because a path mustn't lose a cell.
bool read(const json& from, api::Visitor visit, void* value) {
  std::string left;
  return api::readJson(from, visit, value, &left).empty() && left.empty();
}

constexpr api::Visitor POINT = [](Fields& f, void* at) { point(f, *static_cast<core::MapPoint*>(at)); };

}

EncodedReport encodeReport(const Report& report) {
  const Kind& kind = *std::ranges::find_if(KINDS, [&](const Kind& one) { return one.isIt(report); });
  Report fields = report;  // `visit` can also fill a report, so it needs a mutable one
  return {kind.action, api::writeJson(kind.visit, &fields)};
}

bool isReport(std::string_view action) { return find(action); }

std::optional<Report> decodeReport(std::string_view action, const json& value) {
  const Kind* kind = find(action);
  if (!kind) return {};
  Report report = kind->blank;
  if (!read(value, kind->visit, &report)) return {};
  return report;
}

json encodePoint(core::MapPoint at) { return api::writeJson(POINT, &at); }

std::optional<core::MapPoint> decodePoint(const json& value) {
  core::MapPoint at;
  if (!read(value, POINT, &at)) return {};
  return at;
}

}
