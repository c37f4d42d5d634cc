// The column of tabs beside the online window.
#pragma once
#include "kit/button.h"
#include "kit/countdown.h"
#include "kit/open_windows.h"

namespace online {

using Tab = kit::open::OnlineWindow::Tab;
constexpr int TABS = 6;

// A tab can show the time left and an exclamation mark. The group's origin is the middle of the column's
// right edge.
class TabColumn : public kit::Group {
 public:
  TabColumn(kit::Parent, kit::Context&, std::function<void(Tab)> chosen);
  void choose(Tab);
  // `reason`: key of the text that says why the tab is disabled.
  void setActive(Tab, bool, const char* reason = "coming_soon");
  bool active(Tab tab) const { return at(tab).isActive; }
  void countDown(Tab, std::int64_t seconds);  // 0 or less: hides the time
  void mark(Tab, bool);
  std::function<void()> countdownEnded;

  static constexpr float WIDTH = 116, STEP = 95;

 private:
  struct Button {
    Group* group = nullptr;
    engine::Picture *plain = nullptr, *chosen = nullptr;
    engine::Ref<kit::CountdownPlate> timer;
    engine::Ref<engine::Picture> sign;
    kit::RichText* reason = nullptr;
    bool isActive = true;
  };
  Button& at(Tab tab) { return buttons[std::size_t(tab)]; }
  const Button& at(Tab tab) const { return buttons[std::size_t(tab)]; }
  kit::Context& context;
  std::array<Button, TABS> buttons;
};

}
