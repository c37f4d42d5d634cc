// The leaderboard: the best fifty players of the day, the month and all time.
#pragma once
#include "api/battles.h"
#include "engine/widgets.h"
#include "kit/overlays.h"
#include "kit/tabs.h"

namespace online {

class Leaderboard : public kit::Group {
 public:
  // `chosen` gets the number of the selected period, from 0.
  Leaderboard(kit::Parent, kit::Context&, kit::Vec size, std::function<void(int)> chosen);
  void show(api::Period, std::vector<api::TopPlace>);
  void fail(api::Period);  // call it if the server doesn't answer

 private:
  void refresh(bool isNew = false);
  void fillRow(kit::Group& row, const api::TopPlace&);
  kit::Context& context;
  engine::ListView& list;
  kit::Tabs* tabs;
  engine::Ref<kit::Spinner> spinner;
  struct Period {
    std::vector<api::TopPlace> places;
    bool hasFailed = false;
  };
  std::array<Period, 3> periods;
};

// Fills a list with rows: `first` rows above a dividing line, the others below it. `i` counts only the rows.
void fillRows(engine::ListView&, std::vector<float> heights, int first,
              std::function<void(kit::Group& row, int i)> fillRow);

}
