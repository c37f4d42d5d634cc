// A row of tabs of which one is selected. The group's origin is the middle of the row's lower edge.
#pragma once
#include "kit/press.h"
#include "kit/text.h"

namespace kit {

class Tabs : public Group {
 public:
  Tabs(Parent, Context&, std::vector<std::string> labels, std::function<void(int)> chosen, float width = 200);
  void choose(int tab);  // from 0; doesn't call `chosen`
  int tab() const { return current; }

 private:
  struct Tab {
    engine::Picture *plain, *active;
    Label* label;
  };
  std::vector<Tab> tabs;
  int current = -1;
};

}
