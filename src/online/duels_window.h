#pragma once
#include "api/friends.h"
#include "engine/widgets.h"
#include "kit/input_box.h"
#include "kit/window.h"

namespace online {

// Battles against chosen players: past ones, to be fought again; challenges of others; and a new one by name.
class DuelsWindow : public kit::Popup {
 public:
  DuelsWindow(engine::Parent, kit::Context&);

 private:
  void load();
  engine::ScrollView& addPanel(float x, const char* title, const char* icon);
  void fill(engine::ScrollView&, const std::vector<api::GetDuels::Duel>&, bool isOpen);
  void search();
  void challenge(std::int64_t player);
  engine::ScrollView *history, *active;
  kit::InputBox* name;
  std::string shown;  // the server's answer
};

}
