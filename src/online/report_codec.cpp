#include "online/report_codec.h"

#include <algorithm>
#include <cmath>

namespace online {

using nlohmann::json;
using namespace battle::report;
using battle::BuildingId, battle::Report, battle::Side, battle::TrenchId, core::Cell;

namespace {

constexpr int HIGHEST_UNIT = 10'000'000, HIGHEST_KIND = 100'000, HIGHEST_CELL = 1000, HIGHEST_PLACE = 10'000,
              MOST_PLANES = 50, MOST_DEAD = 5000, LONGEST_PATH = 2000;
constexpr double LARGEST_MAP = 100'000, MOST_HP = 10'000'000;
// The highest seed. A program that reads JSON numbers as doubles could change a higher one.
constexpr std::uint64_t HIGHEST_SEED = std::uint64_t(1) << 53;

// Writes a report's fields, or reads and checks them. Unlike api::Fields it supports fractions, for
// coordinates and hit points.
class ReportFields {
 public:
  explicit ReportFields(json& to) : to(&to) {}
  explicit ReportFields(const json& from) : from(&from) {}
  bool isSound = true;

  template <class T>
  ReportFields& number(const char* name, T& value, std::int64_t lowest, std::int64_t highest) {
    if (to) {
      at(name) = std::int64_t(value);
      return *this;
    }
    const json* found = find(name);
    if (!found || !found->is_number_integer() || *found < lowest || *found > highest) return spoil();
    value = T(found->get<std::int64_t>());
    return *this;
  }
  ReportFields& unit(const char* name, int& value) { return number(name, value, 1, HIGHEST_UNIT); }
  ReportFields& facing(const char* name, int& value) { return number(name, value, 0, 16); }
  ReportFields& side(const char* name, Side& value) { return number(name, value, 1, 2); }
  ReportFields& seed(const char* name, std::uint64_t& value) { return number(name, value, 0, HIGHEST_SEED); }

  // Sends a number with one digit after the point. It is rounded up, so that a living unit never arrives with
  // 0 hit points.
  ReportFields& real(const char* name, float& value, double lowest, double highest) {
    if (to) {
      // Subtracting `noise` makes 12.00001 become 12, not 12.1. But 0.00001 must become 0.1, so `noise` is 0
      // for values below 0.1.
      const double noise = value < 0.1f ? 0 : 0.001;
      const double tenths = std::ceil(double(value) * 10 - noise);
      at(name) = std::fmod(tenths, 10) == 0 ? json(std::int64_t(tenths / 10)) : json(tenths / 10);
      return *this;
    }
    const json* found = find(name);
    if (!found || !found->is_number()) return spoil();
    const double given = found->get<double>();
    if (!(given >= lowest && given <= highest)) return spoil();  // also rejects NaN
    value = float(given);
    return *this;
  }
  ReportFields& flag(const char* name, bool& value) {
    if (to) {
      at(name) = value;
      return *this;
    }
    const json* found = find(name);
    if (!found || !found->is_boolean()) return spoil();
    value = found->get<bool>();
    return *this;
  }
  ReportFields& letter(const char* name, bool& value, const char* yes, const char* no) {
    if (to) {
      at(name) = value ? yes : no;
      return *this;
    }
    const json* found = find(name);
    if (!found || (*found != yes && *found != no)) return spoil();
    value = *found == yes;
    return *this;
  }

  // --- places
  ReportFields& cell(Cell& value) {
    return number("x", value.x, 1, HIGHEST_CELL).number("y", value.y, 1, HIGHEST_CELL);
  }
  ReportFields& cells(const char* name, std::vector<Cell>& value, std::size_t most) {
    return list(name, value, most, [](ReportFields& one, Cell& cell) { one.cell(cell); });
  }
  ReportFields& aim(const char* name, Cell& value) {  // a cell, sent as its column and row times TILE
    return record(name, [&](ReportFields& inner) {
      Cell at{value.x * core::TILE, value.y * core::TILE};
      inner.number("x", at.x, core::TILE, HIGHEST_CELL * core::TILE);
      inner.number("y", at.y, core::TILE, HIGHEST_CELL * core::TILE);
      value = {at.x / core::TILE, at.y / core::TILE};
    });
  }
  ReportFields& point(core::MapPoint& value) {  // sent in the coordinates of core::toScene()
    core::ScenePoint seen = core::toScene(value);
    if (to) {  // rounded towards the middle of the cell, so that units at the edge of a zone stay inside
      const core::ScenePoint middle = core::toScene(core::centre(core::cellAt(value)));
      seen = {middle.x + std::trunc(seen.x - middle.x), middle.y + std::trunc(seen.y - middle.y)};
    }
    real("x", seen.x, -LARGEST_MAP, LARGEST_MAP).real("y", seen.y, -LARGEST_MAP, LARGEST_MAP);
    value = core::toMap(seen);
    return *this;
  }
  // A building or trench, sent as its position in the level's list, from 1.
  template <class Tag>
  ReportFields& place(const char* name, battle::Handle<Tag>& value) {
    int place = int(value.index) + 1;
    number(name, place, 1, HIGHEST_PLACE);
    value = {std::uint32_t(place - 1), 1};
    return *this;
  }

  // --- nested values
  template <class Visit>
  ReportFields& record(const char* name, Visit visit) {
    if (to) {
      ReportFields inner(at(name));
      visit(inner);
    } else if (const json* found = find(name); found && found->is_object()) {
      ReportFields inner(*found);
      visit(inner);
      isSound &= inner.isSound;
    } else {
      spoil();
    }
    return *this;
  }
  template <class T, class Visit>
  ReportFields& list(const char* name, std::vector<T>& value, std::size_t most, Visit visit) {
    if (to) {
      json& all = at(name) = json::array();
      for (T& one : value) {
        ReportFields inner(all.emplace_back());
        visit(inner, one);
      }
      return *this;
    }
    const json* found = find(name);
    if (!found || !found->is_array() || found->size() > most) return spoil();
    for (const json& one : *found) {
      ReportFields inner(one);
      visit(inner, value.emplace_back());
      if (!inner.isSound) return spoil();
    }
    return *this;
  }
  // A number that counts from 0 here, and from 1 in the report.
  ReportFields& counted(const char* name, int& value) {
    int place = value + 1;
    number(name, place, 1, HIGHEST_PLACE);
    value = place - 1;
    return *this;
  }
  bool isWriting() const { return to; }
  bool has(const char* name) const { return find(name); }

 private:
  // `name` is null for a value without a name, such as an element of a list of numbers.
  json& at(const char* name) { return name ? (*to)[name] : *to; }
  const json* find(const char* name) const {
    if (!name) return from;
    if (!from || !from->is_object()) return nullptr;
    const auto found = from->find(name);
    return found == from->end() || found->is_null() ? nullptr : &*found;
  }
  ReportFields& spoil() {
    isSound = false;
    return *this;
  }
  json* to = nullptr;
  const json* from = nullptr;
};

// If `eT` is 2 or 4, the unit has left the battle alive. Otherwise it was destroyed.
void departure(ReportFields& f, bool& leaves) {
  int kind = leaves ? 4 : 0;
  if (f.isWriting() ? leaves : f.has("eT")) f.number("eT", kind, 0, 100);
  leaves = kind == 2 || kind == 4;
}

constexpr auto raid = [](ReportFields& f, Raid& r) {
  std::vector<Cell> to;
  std::vector<Raid> units;
  if (f.isWriting()) {
    to = {r.target};
    units = {r};
  }
  f.cells("to", to, MOST_PLANES);
  f.list("units", units, 1, [](ReportFields& one, Raid& flight) {
    one.number("dictUnitID", flight.kind, 1, HIGHEST_KIND).side("playerSide", flight.side);
    one.number("count", flight.count, 1, MOST_PLANES).seed("randomSeed", flight.seed);
    if (one.isWriting() ? flight.numbersAfter == 0 : !one.has("planeuID")) return;
    one.cells("formation", flight.landingCells, MOST_PLANES).number("group", flight.group, 0, 1000);
    one.number("planeuID", flight.numbersAfter, 1, HIGHEST_UNIT);
  });
  if (f.isWriting()) return;
  f.isSound &= !to.empty() && units.size() == 1;
  if (f.isSound) {
    r = units[0];
    r.target = to[0];
  }
};

constexpr auto score = [](ReportFields& f, Score& r) {
  std::vector<Side> zones(r.zones.begin(), r.zones.end());
  if (!f.isWriting()) zones.clear();
  f.list("z", zones, r.zones.size(), [](ReportFields& one, Side& side) { one.number(nullptr, side, 0, 2); });
  f.number("t", r.heldFor, 0, 1000).number("e", r.end, 0, int(battle::EndReason::failDisconnect));
  f.list("d", r.dead, MOST_DEAD, [](ReportFields& one, int& unit) { one.unit(nullptr, unit); });
  f.isSound &= zones.size() == r.zones.size();
  if (f.isSound) std::ranges::copy(zones, r.zones.begin());
};

struct Kind {
  std::string_view action;
  bool (*isIt)(const Report&);
  void (*visit)(ReportFields&, Report&);  // reads or writes a report of this kind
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
          [](ReportFields& f, Report& report) { Visit()(f, std::get<R>(report)); }, std::move(blank)};
}

// encodeReport() uses the first entry whose isIt() is true. `dead_unit` and `fire_k` are received, but never
// sent.
const Kind KINDS[] = {
    kind<UnitPlace>("sync_unit",
                    [](ReportFields& f, UnitPlace& r) {
                      f.unit("uID", r.number)
                          .point(r.at)
                          .real("hp", r.hp, -MOST_HP, MOST_HP)
                          .number("s", r.stepsLeft, 0, LONGEST_PATH)
                          .facing("cf", r.facing);
                    }),
    kind<SetOut>(
        "move",
        [](ReportFields& f, SetOut& r) {
          f.unit("uID", r.number).cells("path", r.path, LONGEST_PATH).facing("f", r.facing);
        },
        [](const SetOut& r) { return !r.into; }),
    kind<SetOut>("move_to_b",
                 [](ReportFields& f, SetOut& r) {
                   f.unit("uID", r.number).cells("path", r.path, LONGEST_PATH).place("bID", r.into);
                 }),
    kind<HitPoints>(
        "change_hp",
        [](ReportFields& f, HitPoints& r) { f.unit("uID", r.number).real("hp", r.hp, -MOST_HP, MOST_HP); }),
    kind<Died>("explode_unit",
               [](ReportFields& f, Died& r) {
                 f.unit("uID", r.number);
                 departure(f, r.leaves);
               }),
    kind<Died>("dead_unit", [](ReportFields& f, Died& r) { f.unit("uID", r.number); }),
    kind<Joined>("create_unit",
                 [](ReportFields& f, Joined& r) {
                   bool isPlayers = r.side == Side::enemy;  // only older versions of the game read it
                   f.unit("uID", r.number)
                       .number("id", r.kind, 1, HIGHEST_KIND)
                       .cell(r.cell)
                       .side("p", r.side)
                       .flag("nNPC", isPlayers);
                 }),
    kind<InBuilding>(
        "enter_b", [](ReportFields& f, InBuilding& r) { f.unit("uID", r.number).place("bID", r.building); },
        [](const InBuilding& r) { return bool(r.building); }),
    kind<InBuilding>("leave_b", [](ReportFields& f, InBuilding& r) { f.unit("uID", r.number); }),
    kind<BuildingLost>("destroy_b", [](ReportFields& f, BuildingLost& r) { f.place(nullptr, r.building); }),
    kind<InTrench>(
        "move_to_trench",
        [](ReportFields& f, InTrench& r) {
          f.unit("uID", r.number).place("tID", r.trench).counted("tsID", r.place);
        },
        [](const InTrench& r) { return bool(r.trench); }),
    kind<InTrench>("move_out_from_trench", [](ReportFields& f, InTrench& r) { f.unit("uID", r.number); }),
    kind<Aboard>("enter_ship",
                 [](ReportFields& f, Aboard& r) { f.unit("uID", r.number).unit("sID", r.ship); }),
    kind<Landed>("leave_ship", [](ReportFields& f, Landed& r) { f.unit("sID", r.ship); }),
    kind<Hooked>(
        "hook",
        [](ReportFields& f, Hooked& r) {
          f.unit("uID", r.tractor).unit("cUID", r.gun).real("d", r.bar, 0, 1000);
        },
        [](const Hooked& r) { return r.gun != 0; }),
    kind<Hooked>("unhook", [](ReportFields& f, Hooked& r) { f.unit("uID", r.tractor); }),
    kind<Dug>(
        "bury_unit", [](ReportFields& f, Dug& r) { f.unit("uID", r.number); },
        [](const Dug& r) { return r.in; }, {.in = true}),
    kind<Dug>("unbury_unit", [](ReportFields& f, Dug& r) { f.unit("uID", r.number); }),
    kind<Deployed>(
        "set_fire_mode",
        [](ReportFields& f, Deployed& r) { f.unit("uID", r.number).letter("m", r.ready, "f", "t"); }),
    kind<Raised>(
        "set_k", [](ReportFields& f, Raised& r) { f.unit("uID", r.number).facing("f", r.facing); },
        [](const Raised& r) { return r.up; }, {.up = true}),
    kind<Raised>("unset_k", [](ReportFields& f, Raised& r) { f.unit("uID", r.number); }),
    kind<FiredAtCell>("fire_a",
                      [](ReportFields& f, FiredAtCell& r) {
                        f.unit("uID", r.number).aim("c", r.cell).seed("s", r.seed).facing("f", r.facing);
                      }),
    kind<FiredAtCell>(
        "fire_k",
        [](ReportFields& f, FiredAtCell& r) { f.unit("uID", r.number).aim("c", r.cell).seed("s", r.seed); }),
    kind<MineLaid>("deploy_m",
                   [](ReportFields& f, MineLaid& r) {
                     f.side("p", r.side).point(r.at).real("d", r.damage, 0, MOST_HP);
                   }),
    kind<Raid>("airstrike", raid),
    kind<Patrol>("scout_plane",
                 [](ReportFields& f, Patrol& r) {
                   f.number("id", r.kind, 1, HIGHEST_KIND).side("p", r.side).seed("s", r.seed);
                 }),
    kind<Beaten>(
        "i_surrendered", [](ReportFields&, Beaten&) {}, [](const Beaten& r) { return r.surrenders; },
        {.surrenders = true}),
    kind<Beaten>("i_lose", [](ReportFields&, Beaten&) {}),
    kind<Score>("score", score),
};

const Kind* find(std::string_view action) {
  const auto found = std::ranges::find(KINDS, action, &Kind::action);
  return found == std::end(KINDS) ? nullptr : &*found;
}

}

EncodedReport encodeReport(const Report& report) {
  const Kind& kind = *std::ranges::find_if(KINDS, [&](const Kind& one) { return one.isIt(report); });
  EncodedReport encoded{kind.action, nullptr};
  Report fields = report;  // `visit` can also fill a report, so it needs a mutable one
  ReportFields writer(encoded.value);
  kind.visit(writer, fields);
  return encoded;
}

bool isReport(std::string_view action) { return find(action); }

std::optional<Report> decodeReport(std::string_view action, const json& value) {
  const Kind* kind = find(action);
  if (!kind) return {};
  Report report = kind->blank;
  ReportFields reader(value);
  kind->visit(reader, report);
  if (!reader.isSound) return {};
  return report;
}

json encodePoint(core::MapPoint at) {
  json value;
  ReportFields(value).point(at);
  return value;
}

std::optional<core::MapPoint> decodePoint(const json& value) {
  core::MapPoint at;
  if (!ReportFields(value).point(at).isSound) return {};
  return at;
}

}
