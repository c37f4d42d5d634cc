#pragma once
#include <nlohmann/json_fwd.hpp>

#include "engine/widgets.h"
#include "kit/overlays.h"
#include "kit/tabs.h"

namespace online {

struct TopPlace {
  int place = 0, avatar = 1, wins = 0, premium = 0;
  std::string name;
};
std::vector<TopPlace> readTop(const nlohmann::json&);

// The best fifty players of the day, the month and all time.
class TopList : public kit::Group {
 public:
  // `chosen`: another period is looked at, from 0.
  TopList(kit::Parent, kit::Context&, kit::Vec size, std::function<void(int)> chosen);
  void show(int period, std::vector<TopPlace>);

 private:
  void refresh();
  void draw(kit::Group& row, const TopPlace&);
  kit::Context& context;
  engine::ListView& list;
  kit::Tabs* tabs;
  engine::Ref<kit::Group> spinner;
  std::array<std::vector<TopPlace>, 3> periods;
};

}
