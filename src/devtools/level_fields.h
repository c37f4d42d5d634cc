#pragma once
#include <string>

#include "core/start_words.h"
#include "kit/context.h"
#include "store/dictionary.h"

namespace devtools {

// A map that a developer has chosen.
struct LevelChoice {
  std::string map;  // a name or a file; empty: the mission's
  int mission = 1;
  bool isPacked = false;
  std::string name(const store::Dictionary&) const;  // empty: there is no such mission
  bool exists(const store::Dictionary&) const;
  bool isServed() const;  // an online map, which the server may have to send first
};
LevelChoice levelFrom(const core::StartWords&);  // mission=N [pack=1] | map=NAME

// Two fields: the level's number or name, and of which kind it is: 1 mission, 2 pack mission, 3 online map. The
// kind stays that of the level that is shown.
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
