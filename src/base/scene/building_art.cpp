#include "base/scene/building_art.h"

#include <nlohmann/json.hpp>

#include "engine/files.h"

namespace base {

namespace {

using nlohmann::json;

Vec vec(const json& pair) { return {pair.at(0), pair.at(1)}; }

std::vector<Vec> vecs(const json& list) {
  std::vector<Vec> found;
  for (const json& pair : list) found.push_back(vec(pair));
  return found;
}

// Positions in the file are relative to the middle of the picture; those in a Spot, to the middle of the
// building's footprint.
std::vector<Spot> spots(const json& look, const char* name, Vec middle) {
  std::vector<Spot> found;
  if (const auto list = look.find(name); list != look.end())
    for (const json& spot : *list)
      found.push_back({middle + vec(spot), spot.size() > 2 ? spot[2].get<float>() : 1});
  return found;
}

KindArt readKind(const json& row) {
  KindArt art{.size = vec(row.at("size")), .shift = vec(row.at("shift"))};
  if (const auto box = row.find("box"); box != row.end())
    art.box = KindArt::Box{box->at("picture"), vec(box->at("size")), vec(box->at("shift"))};
  for (const auto& [name, look] : row.at("pictures").items()) {
    const auto all = [&](const char* what) { return spots(look, what, art.shift); };
    art.pictures[name] = {
        vecs(look.at("outline")), all("flag"), all("sign"), all("smoke"), all("pump"), all("lights")};
  }
  if (const auto joins = row.find("joins"); joins != row.end())
    for (const auto& [road, pieces] : joins->items())
      for (const json& piece : pieces)
        art.joins[road].push_back({piece.at("picture"), piece.at("scale"), {piece.at("x"), piece.at("y")}});
  return art;
}

}

BaseArt::BaseArt(const std::filesystem::path& resources) {
  const json all =
      json::parse(engine::readFile(resources / "assets/lists/base_buildings.json").value_or("{}"));
  for (const auto& [id, row] : all.at("kinds").items()) kinds[std::stoi(id)] = readKind(row);
  const json& land = all.at("land");
  for (const auto& [name, at] : land.at("places").items()) places[name] = vec(at);
  const json& station = land.at("station");
  rails = vecs(station.at("rails"));
  buffers = vecs(station.at("buffers"));
  cover = vec(station.at("box-railways"));
}

const KindArt& BaseArt::kind(int id) const {
  static const KindArt NONE;
  const auto found = kinds.find(id);
  return found == kinds.end() ? NONE : found->second;
}

Vec BaseArt::place(std::string_view piece) const {
  const auto found = places.find(piece);
  return found == places.end() ? Vec{} : found->second;
}

}
