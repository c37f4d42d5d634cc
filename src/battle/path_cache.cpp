#include "battle/path_cache.h"

#include <charconv>
#include <nlohmann/json.hpp>

#include "battle/level_map.h"
#include "battle/path_finder.h"
#include "battle/random.h"
#include "battle/unit_type.h"
#include "core/units.h"
#include "engine/files.h"

namespace battle {

namespace {
using Json = nlohmann::json;
constexpr std::size_t LONGEST_CACHE = 64u << 20, LONGEST_PATH = 10'000;

std::string digest(core::Cell from, core::Cell to) {
  std::string text = std::to_string(from.x);
  for (const int number : {from.y, to.x, to.y}) text.append("-").append(std::to_string(number));
  return engine::md5Hex(text);
}

struct CacheReader {
  core::Grid<std::uint8_t> map;
  std::string name;

  [[noreturn]] void fail(const std::string& place, const std::string& reason) const {
    throw std::runtime_error(name + ": " + place + ": " + reason);
  }
  core::Cell cell(const Json& json, const std::string& place) const {
    if (!json.is_array() || json.size() < 2 || !json[0].is_number() || !json[1].is_number())
      fail(place, "no cell");
    double x = json[0], y = json[1];
    if (x < 1 || y < 1 || x > map.width() || y > map.height()) fail(place, "a cell off the map");
    return {int(x), int(y)};
  }
  int number(const std::string& text, const std::string& place) const {
    int result = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), result);
    if (error != std::errc() || end != text.data() + text.size() || result < 0)
      fail(place, "no number: " + text);
    return result;
  }

  // The key is only a digest of start and goal. The goal is the last step. The start is the first step or a
  // cell near it, so try those.
  PathCacheFile::Entry path(const std::string& key, const Json& json) const {
    PathCacheFile::Entry entry;
    if (!json.is_array() || json.empty() || json.size() > LONGEST_PATH) fail(key, "no way");
    for (const auto& step : json) entry.steps.push_back(cell(step, key));
    entry.to = entry.steps.back();
    auto first = entry.steps.front();
    for (int reach = 0; reach <= 2; ++reach)
      for (int x = -reach; x <= reach; ++x)
        for (int y = -reach; y <= reach; ++y) {
          if (std::max(std::abs(x), std::abs(y)) != reach) continue;
          entry.from = first + core::Cell{x, y};
          if (map.holds(entry.from) && digest(entry.from, entry.to) == key) return entry;
        }
    fail(key, "the digest names another way");
  }

  PathEnds zonePath(const Json& numbers, const std::string& place) const {
    if (numbers.size() != 4) fail(place, "no way between zones");
    return {cell({numbers[0], numbers[1]}, place), cell({numbers[2], numbers[3]}, place)};
  }

  PathCacheFile read(std::string_view text) const {
    PathCacheFile file;
    if (text.size() > LONGEST_CACHE) fail("1", "the file is too long");
    auto json = Json::parse(text.substr(0, text.find('\n')), nullptr, false);
    if (!json.is_object() || !json.contains("cache") || !json.contains("predefinedPaths"))
      fail("1", "no object with \"cache\" and \"predefinedPaths\"");
    for (const auto& [key, steps] : json["cache"].items()) file.paths.push_back(path(key, steps));
    for (const auto& [event, units] : json["predefinedPaths"].items()) {
      if (units.is_array() && !units.empty()) {
        file.zones[std::to_string(number(event, event))] = zonePath(units, event);
        continue;
      }
      for (const auto& [unit, paths] : units.items()) {
        auto place = "event " + event + ", unit " + unit;
        auto& list = file.events[{number(event, place), number(unit, place)}];
        for (const auto& path : paths) {
          if (!path.is_array() || path.size() < 2) fail(place, "no way");
          const int link = path.size() > 2 && path[2].is_number_integer() ? int(path[2]) - 1 : -1;
          list.push_back({cell(path[0], place), cell(path[1], place), link});
        }
      }
    }
    return file;
  }
};
}

Read<PathCacheFile> readPathCache(std::string_view text, std::string name, int width, int height) {
  try {
    return {CacheReader{{width, height}, name}.read(text), {}};
  } catch (const std::exception& wrong) {
    return {{}, wrong.what()};
  }
}

std::string writePathCache(const PathCacheFile& file) {
  auto cell = [](core::Cell at) { return Json::array({at.x, at.y}); };
  Json cache = Json::object(), events = Json::object();
  for (const auto& entry : file.paths) {
    Json steps = Json::array();
    for (auto step : entry.steps) steps.push_back(cell(step));
    cache[digest(entry.from, entry.to)] = std::move(steps);
  }
  for (const auto& [key, paths] : file.events) {
    Json list = Json::array();
    for (const auto& path : paths)
      list.push_back(
          {cell(path.from), cell(path.to), path.goalObject < 0 ? Json(false) : Json(path.goalObject + 1)});
    events[std::to_string(key.first)][std::to_string(key.second)] = std::move(list);
  }
  for (const auto& [name, path] : file.zones)
    events[name] = Json::array({path.from.x, path.from.y, path.to.x, path.to.y});
  return Json{{"cache", cache}, {"predefinedPaths", events}}.dump();
}

PathCacheFile prepareZonePaths(const LevelMap& level, std::uint64_t seed) {
  using namespace core::unit;
  constexpr int KINDS[] = {ASSAULT_SOLDIER, ANTI_TANK_RIFLEMAN, SCOUT, RIFLEMAN, T34_85}, ZONES = 5,
                SPREAD = 3, EXPANSIONS = 5000;
  PathCacheFile file;
  PathFinder finder(level.marks);
  Random random(seed);
  const auto near = [&](int zone) -> std::optional<core::Cell> {  // a random cell near the middle of the zone
    const auto bounds = level.boundsOf(zone);
    if (!bounds) return {};
    const core::Cell offset{random.whole(-SPREAD, SPREAD), random.whole(-SPREAD, SPREAD)};
    const core::Cell at = bounds->centre() + offset;
    return level.marks.holds(at) ? at : level.cellsOf(zone).front();
  };
  for (const int kind : KINDS)
    for (int a = 1; a <= ZONES; ++a)
      for (int b = 1; b <= ZONES; ++b) {
        const auto from = a == b ? std::nullopt : near(a), to = a == b ? std::nullopt : near(b);
        if (!from || !to) continue;
        const UnitType* type = level.catalogue->unit(kind);
        Search search{*from, *to, type && type->family == Family::vehicle ? VEHICLE : ANYONE};
        search.expansions = EXPANSIONS;
        if (auto steps = finder.find(search)) file.paths.push_back({*from, *to, std::move(*steps)});
        file.zones[std::to_string(kind) + std::to_string(a) + std::to_string(b)] = {*from, *to};
      }
  return file;
}

}
