#pragma once
#include <nlohmann/json_fwd.hpp>

#include "engine/widgets.h"
#include "kit/overlays.h"

namespace online {

struct OnlineQuest {
  std::int64_t id = 0;
  std::string text;  // "#" stands for the number
  int count = 0, done = 0;
  int unit = 0, units = 0;  // its reward
  bool isReached() const { return done >= count; }
};
// Rows that make no sense are left out.
std::vector<OnlineQuest> readQuests(const nlohmann::json&, const std::string& language);

// The quests of the day, each with its reward and how far the player is, or with the buttons to take it.
class QuestList : public kit::Group {
 public:
  QuestList(kit::Parent, kit::Context&, kit::Vec size, std::function<void(const OnlineQuest&)> take);
  void show(std::vector<OnlineQuest>);
  void wait();  // until the next show

 private:
  void draw(kit::Group& row, const OnlineQuest&);
  void take(const OnlineQuest&);
  kit::Context& context;
  const std::function<void(const OnlineQuest&)> taken;
  engine::ListView& list;
  engine::Ref<kit::Group> spinner;
  std::vector<OnlineQuest> quests;
  std::int64_t offered = 0;  // the quest for which he was told of premium
};

}
