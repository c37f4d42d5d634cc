/*
 * Looks for pictures, sounds and sheet frames that the tables name and the assets folder lacks.
 * missingPictures() passes the dictionary of each edition to a Wanted, which tests the paths and
 * collects the absent ones. checkPictures() reads one dictionary and reports each mistake at the
 * row of its building or unit; for the sheets it compares the frames with what layoutOf() demands.
 * Both read the finished database, so the tables must be built first.
 */
#include <nlohmann/json.hpp>
#include <set>

#include "engine/files.h"
#include "pictures.h"
#include "store/dictionary.h"

namespace content {

namespace {

// Keeps a reference to the root, so the path must live longer than this object. A picture that
// several rows or editions name is listed once, because the paths are in a set.
class Wanted {
 public:
  explicit Wanted(const std::filesystem::path& root) : root(root) {}

  // The path is relative to assets/images and has no ending. For "icons/units/x" the file
  // icons/units/x.png must exist.
  void picture(const std::string& path, const char* ending = ".png") {
    if (!std::filesystem::exists(root / "assets/images" / (path + ending))) missing.insert(path + ending);
  }

  void units(const store::Dictionary& dict) {
    for (const store::dict::Unit& unit : dict.units) {
      if (unit.pic.empty()) continue;
      // Both conditions count: another unit whose picture starts with "desant-" still needs its
      // own sheet. The icons below are needed in either case.
      const bool isTransport = unit.pic.starts_with("desant-") && unit.family() == core::Family::aircraft;
      if (!isTransport) picture("vehicles/" + unit.pic);  // transport planes use another plane's sheet
      for (const char* folder : {"icons/units/", "icons/units/big/"}) {
        picture(folder + unit.pic);
        if (unit.family() == core::Family::infantry) picture(folder + unit.pic + "-pin");
      }
    }
    // Stages count from 1: a building with 3 of them needs pic-1, pic-2 and pic-3, and one with 0
    // needs none. Here `pic` already contains the folder.
    for (const store::dict::IngameBuilding& building : dict.buildings_ingame)
      for (int stage = 1; stage <= building.destruction_stages; ++stage)
        picture(building.pic + "-" + std::to_string(stage));
  }

  void base(const store::Dictionary& dict) {
    for (const store::dict::BuildingLevelPic& pic : dict.building_level_pic)
      picture("buildings-upg-screen/" + pic.pic);
    // Upgradable buildings need a picture with "box-" before the name, and decorations one without
    // it. The picture for the award popup is needed for every type.
    for (const store::dict::Building& building : dict.buildings) {
      if (building.type == store::dict::Building::upgradable)
        picture("buildings-upg-screen/box-" + building.pic);
      if (building.type == store::dict::Building::decoration) picture("buildings-upg-screen/" + building.pic);
      picture("gui/award-popup/" + building.pic);
    }
    for (const store::dict::General& general : dict.generals) picture("gui/avatars/" + general.pic, ".jpg");
    for (const store::dict::MilitaryRank& rank : dict.generals_military_rank)
      picture("gui/popup-win-new/pogony/" + rank.pic);
    for (const store::dict::Gadget& gadget : dict.gadgets) picture("icons/gadgets/" + gadget.pic);
    for (const store::dict::Reward& reward : dict.rewards) picture("gui/loading/" + reward.pic);
    // A quest may have no picture, and an event further down may have no icon. Without this test,
    // the path would be only the folder and ".png", and would be reported as missing.
    for (const store::dict::BigQuest& quest : dict.big_quests)
      if (!quest.pic.empty()) picture("gui/quests/" + quest.pic);
    for (const store::dict::BigQuestTarget& target : dict.big_quests_targets)
      picture("gui/quests/" + target.pic);
    for (const store::dict::BigQuestEvent& event : dict.big_quests_events)
      if (!event.icon.empty()) picture("gui/quests/" + event.icon);
  }

  void shop(const store::Dictionary& dict) {
    for (const store::dict::Product& product : dict.products) {
      // An amount of 0 means that the product doesn't contain this good, so no picture is needed.
      // 500 coins in a pack need gui/store/money-500.png.
      const auto amount = [&](int number, const std::string& name) {
        if (number > 0) picture(name + std::to_string(number));
      };
      if (product.type != store::dict::Product::forMoney || product.tag.starts_with("subscr")) continue;
      if (product.tag.starts_with("medals")) amount(product.badges, "gui/store/medals-");
      if (product.tag == "gold") amount(product.gold, "gui/store/new/gold");
      // Only these two tags go on to the pictures of coins, steel and soldiers. A pack can contain
      // several goods, so each amount is tested separately.
      if (product.tag != "packs" && product.tag != "special") continue;
      amount(product.coins, "gui/store/money-");
      amount(product.steel, "gui/store/metal-");
      amount(product.soldiers, "gui/store/sol-");
    }
  }

  void edition(const store::Dictionary& dict) {
    for (const store::dict::Research& research : dict.research) {
      picture("icons/research/" + research.pic);
      picture("icons/research/" + research.pic + "-pin");
    }
    // The empty ending replaces the default ".png", so the name is tested exactly as the table has
    // it.
    for (const store::dict::Mission& mission : dict.missions) picture("maps/" + mission.pic, "");
    for (const store::dict::Mission& mission : dict.pack_missions) picture("maps/" + mission.pic, "");
  }

  // The set makes the list sorted, so its order doesn't depend on the order of the tables.
  std::vector<std::string> all() const { return {missing.begin(), missing.end()}; }

 private:
  const std::filesystem::path& root;
  std::set<std::string> missing;
};

}

std::vector<std::string> missingPictures(const std::filesystem::path& root,
                                         const std::filesystem::path& database) {
  Wanted wanted(root);
  // Research and missions are tested for each edition. Units, the base and the shop are tested
  // only with the first dictionary.
  for (const int party : {1, 2, 3}) {
    const store::Dictionary dict(database, core::edition(party), "en");
    wanted.edition(dict);
    if (party > 1) continue;
    wanted.units(dict);
    wanted.base(dict);
    wanted.shop(dict);
  }
  return wanted.all();
}

namespace {

// The frames that a unit's sheet needs at least. Soldiers and guns find theirs by name.
struct Layout {
  // 0 frames and no names demand nothing, so a layout can use either of the two tests and leave
  // the other out.
  std::size_t frames = 0;
  std::vector<const char*> names;
};

// The order of the tests matters, because the first that fits decides. An anti-air unit for which
// isGun() is also true needs 48 frames and not the two named ones, and a machine gunner gets 72
// before its family is looked at.
Layout layoutOf(const store::dict::Unit& unit) {
  using core::Role;
  if (unit.is(Role::antiAir)) return {48, {}};  // hull, gun level, gun raised
  if (unit.is(Role::rocketLauncher) || unit.is(Role::selfPropelled)) return {32, {}};  // travelling, raised
  if (unit.isGun()) return {0, {"reloading-16-01", "transport-16-01"}};
  if (unit.is(Role::machineGunner)) return {72, {}};
  switch (unit.family()) {
    case core::Family::infantry:
      return {0, {"crawl-8-01", "die-8-01", "idle-8-01", "shot1-8-01", "shot2-8-01", "walk-8-01"}};
    case core::Family::aircraft:
      return {76, {}};
    case core::Family::train:
      return {unit.type == core::WAGON ? 4u : 20u, {}};
    case core::Family::transportShip:
      return {48, {}};
    default:
      // A unit of any other family needs 16 frames, or 32 if its gun_type is 2.
      return {unit.gun_type == 2 ? 32u : 16u, {}};
  }
}

}

void checkPictures(const std::filesystem::path& root, const std::filesystem::path& database,
                   Problems& problems) {
  const store::Dictionary dict(database, core::edition(3), "en");
  const auto outlines = engine::readFile(root / "assets/lists/base_buildings.json");
  // Without the file, the list of kinds is empty and every building is reported. A file that isn't
  // valid JSON throws here instead. The keys of a JSON object are strings, so the number of the
  // building is converted before the search.
  const nlohmann::json kinds = nlohmann::json::parse(outlines.value_or(R"({"kinds": {}})"))["kinds"];
  for (const store::dict::Building& building : dict.buildings)
    if (!kinds.contains(std::to_string(building.id)))
      problems.row("buildings", building.id, "pic",
                   "has no outline, so nobody can tap the building. Add it to BASE_BUILDINGS in "
                   "tools/art_world_lib/catalogue.py, and run tools/art_world");
  for (const store::dict::Unit& unit : dict.units) {
    if (!unit.sound.empty() && !std::filesystem::exists(root / "assets/sounds" / (unit.sound + ".mp3")))
      problems.row("units", unit.id, "sound", "there is no sound \"" + unit.sound + "\"");
    // Only a unit with a .json file next to its picture has its frames checked.
    const auto file = root / "assets/images/vehicles" / (unit.pic + ".json");
    if (unit.pic.empty() || !std::filesystem::exists(file)) continue;
    // With `false`, the parser doesn't throw on a broken file but returns a value that isn't an
    // object. The next test reports it, and the other units are still checked.
    const nlohmann::json sheet = nlohmann::json::parse(engine::readFile(file).value_or(""), nullptr, false);
    if (!sheet.is_object() || !sheet.contains("frames") || !sheet.contains("names")) {
      problems.row("units", unit.id, "pic", "its sheet has no list of frames");
      // The code below reads both lists from a constant object, where a key must exist.
      continue;
    }
    const Layout layout = layoutOf(unit);
    // This is a minimum, so a sheet may have more frames. With 16 frames where 32 are needed, the
    // message says "16 frames instead of 32".
    if (sheet["frames"].size() < layout.frames)
      problems.row("units", unit.id, "pic",
                   "its sheet has " + std::to_string(sheet["frames"].size()) + " frames instead of " +
                       std::to_string(layout.frames));
    for (const char* name : layout.names)
      if (std::find(sheet["names"].begin(), sheet["names"].end(), name) == sheet["names"].end())
        problems.row("units", unit.id, "pic", std::string("its sheet has no frame ") + name);
  }
}

}
