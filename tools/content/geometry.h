#pragma once
#include <filesystem>
#include <functional>
#include <map>
#include <nlohmann/json.hpp>
#include <string>
#include <vector>

#include "problems.h"
#include "store/dict_units.h"
#include "store/dictionary.h"

namespace content {

// Muzzles, turret pivots and outlines, which the picture tools measure on their models, and the animations of
// briefings, which tools/levels draws. A row gets the values of its picture. Cells of the table override them.
class Geometry {
 public:
  Geometry(const std::filesystem::path& root, const std::filesystem::path& folder, Problems&);

  // The values of a picture, by column name. Null if the tools know none.
  const nlohmann::json* find(std::string_view table, const std::string& pic) const;
  std::vector<std::string> buildings() const;  // pictures

 private:
  std::map<std::string, nlohmann::json, std::less<>> byTable;
};

// True for soldiers with mortars and rocket launchers. They need eight `machine_gun_rotation_angles`.
bool aimsInEightSteps(const store::dict::Unit&);

// Gives a unit without a measured picture the muzzles and outline of a box with the usual size of its kind.
void completeShape(store::dict::Unit&);

}
