// Text fields in which developers choose a level.
#pragma once
#include <string>

#include "core/start_options.h"
#include "kit/context.h"
#include "store/dictionary.h"

namespace devtools {

struct LevelChoice {
  std::string map;  // a name or file; "": the mission's map
  int mission = 1;
  bool isPacked = false;
  // The name of the map, or "mission N" if there is no such mission.
  std::string name(const store::Dictionary&) const;
  bool exists(const store::Dictionary&) const;
  bool isOnlineMap() const;  // an online map, which may have to be downloaded first
};
LevelChoice levelFrom(const core::StartOptions&);  // mission=N [pack=1] | map=NAME

// One field for the level's number or name, and one for its kind: 1 mission, 2 pack mission, 3 online map.
class LevelFields : public engine::Group {
 public:
  LevelFields(engine::Parent, kit::Context&, const LevelChoice& shown,
              std::function<void(const LevelChoice&)> chosen);

 private:
  void choose(const std::string& level);
  kit::Context& context;
  std::function<void(const LevelChoice&)> chosen;
  int kind;
};

}
