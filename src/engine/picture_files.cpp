#include "engine/picture_files.h"

#include <SDL_endian.h>

#include <cstring>
#include <fstream>
#include <nlohmann/json.hpp>

#include "engine/app.h"
#include "engine/decoded_image.h"
#include "engine/files.h"

namespace engine {

constexpr std::string_view ROOT = "assets/images/";

PictureFiles::PictureFiles(App& app) : app(app) {
  std::error_code error;
  for (const auto& entry :
       std::filesystem::directory_iterator(app.ports().folders.resources / "assets/lists", error)) {
    if (entry.path().extension() != ".csv") continue;
    std::ifstream in(entry.path());
    for (std::string line; std::getline(in, line);) {
      const auto second = line.rfind(','), first = line.rfind(',', second - 1);
      if (second == std::string::npos || first == std::string::npos) continue;
      const Vec size{std::strtof(&line[first + 1], nullptr), std::strtof(&line[second + 1], nullptr)};
      if (size.x > 0 && size.y > 0) naturalSizes[line.substr(0, first)] = size;
    }
  }
}

std::string PictureFiles::plainName(std::string_view name) {
  if (name.starts_with(ROOT)) name.remove_prefix(ROOT.size());
  if (name.ends_with(".png") && !name.starts_with('/')) name.remove_suffix(4);
  return std::string(name);
}

std::filesystem::path PictureFiles::path(const std::string& name) const {
  if (name.starts_with('/')) return name;
  const auto shipped = app.ports().folders.resources / ROOT / (name.ends_with(".jpg") ? name : name + ".png");
  const auto other = replaced.empty() ? replaced.end() : replaced.find(flatName(name));
  if (other == replaced.end()) return shipped;
  std::error_code error;
  const auto brought = std::filesystem::last_write_time(shipped, error);
  return !error && brought > std::filesystem::last_write_time(other->second, error) ? shipped : other->second;
}

static Vec pixelsOf(const std::filesystem::path& file, bool isSheet) {
  std::ifstream in(file, std::ios::binary);
  std::uint32_t head[6];  // a PNG has its width and height at a fixed place
  if (in.read(reinterpret_cast<char*>(head), sizeof head) && std::memcmp(head, "\x89PNG", 4) == 0)
    return {float(SDL_SwapBE32(head[4])), float(SDL_SwapBE32(head[5]))};
  const DecodedImage original(file.string(), isSheet);
  return {float(original.width), float(original.height)};
}

PictureFile PictureFiles::find(const std::string& name, bool isSheet) const {
  PictureFile file{.path = path(name), .isSheet = isSheet};
  file.missing = !std::filesystem::exists(file.path);
  file.awaited = file.missing && app.pictures.missing && app.pictures.missing(name);
  if (file.missing && !file.awaited) app.log("Failed to find image: " + name, Level::error);
  const auto listed = naturalSizes.find(name);
  if (listed != naturalSizes.end()) file.naturalSize = listed->second;
  if (!file.missing && (isSheet || !file.naturalSize.x)) file.pixels = pixelsOf(file.path, isSheet);
  if (!file.naturalSize.x) file.naturalSize = file.pixels.x ? file.pixels : Vec{64, 64};
  if (file.missing) file.pixels = file.naturalSize;
  return file;
}

std::shared_ptr<const Sheet> PictureFiles::sheet(std::string_view file) {
  const std::string name = plainName(file);
  auto& kept = sheets[name];
  if (kept) return kept;
  auto sheet = std::make_shared<Sheet>();
  try {
    const auto text = readFile(app.ports().folders.find(std::string(ROOT) + name + ".json"));
    if (!text) throw std::runtime_error("missing");
    const auto json = nlohmann::json::parse(*text);
    sheet->picture = json.value("picture", name);
    if (!app.pictures.exists(sheet->picture) && app.pictures.exists(name + "-sheet"))
      sheet->picture = name + "-sheet";
    sheet->size = {json.at("width"), json.at("height")};
    for (const auto& f : json.at("frames")) {
      std::vector<float> n = f;
      if (n.size() == 4) n.insert(n.end(), {0, 0, n[2], n[3]});
      if (n.size() != 8) throw std::runtime_error("a frame has neither 4 nor 8 numbers");
      sheet->frames.push_back({{n[0], n[1], n[2], n[3]}, {n[4], n[5]}, {n[6], n[7]}});
    }
    int number = 0;
    for (const auto& n : json.value("names", nlohmann::json::array())) sheet->names[n] = ++number;
  } catch (const std::exception& e) {
    app.log("Failed to read sheet: " + name + ": " + e.what(), Level::error);
    *sheet = {name, {64, 64}, {}, {}};
  }
  if (sheet->frames.empty()) sheet->frames.push_back({{0, 0, sheet->size.x, sheet->size.y}, {}, sheet->size});
  // Takes the size in units from the .json, because the picture file may have more pixels.
  naturalSizes.try_emplace(plainName(sheet->picture), sheet->size);
  return kept = std::move(sheet);
}

int Sheet::find(std::string_view name) const {
  const auto found = names.find(std::string(name));
  return found == names.end() ? 0 : found->second;
}

}
