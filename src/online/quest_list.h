// The list of daily quests with their progress, rewards, and buttons to claim them.
#pragma once
#include "api/battles.h"
#include "engine/widgets.h"
#include "kit/overlays.h"

namespace online {

class QuestList : public kit::Group {
 public:
  using Quest = api::GetMyQuests::Quest;
  QuestList(kit::Parent, kit::Context&, kit::Vec size, std::function<void(const Quest&)> take);
  void show(std::vector<Quest>);
  void wait();  // shows a spinner instead of the quests
  void fail();  // shows a network error instead of the spinner

 private:
  void fillRow(kit::Group& row, const Quest&);
  void take(const Quest&);
  kit::Context& context;
  const std::function<void(const Quest&)> taken;
  engine::ListView& list;
  engine::Ref<kit::Spinner> spinner;
  std::vector<Quest> quests;
};

}
