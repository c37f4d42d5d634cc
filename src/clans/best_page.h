// The page of the battle of the best: a ranking of players, and the clans with most players in this ranking.
#pragma once
#include "api/clans.h"
#include "engine/widgets.h"
#include "kit/overlays.h"
#include "kit/pane.h"
#include "online/online_window.h"

namespace clans {

class BestPage : public online::Page {
 public:
  BestPage(kit::Parent, kit::Context&, online::OnlineWindow&);
  void load() override;
  // At most three clans. The clan with the most players in the ranking comes first.
  static std::vector<api::GetTopTenInfo::Clan> bestClans(const std::vector<api::GetTopTenInfo::Fighter>&);

 private:
  void show(const std::vector<api::GetTopTenInfo::Fighter>&);
  void fillRow(kit::Group& row, int place, const api::GetTopTenInfo::Fighter&);
  int medalsOf(int place) const;
  void addMedals(const kit::Pane&, int medals);
  void showExplanation(const std::string& words);
  void addFight();
  kit::Context& context;
  online::OnlineWindow& window;
  engine::ListView* list;
  engine::Ref<kit::Spinner> spinner;
  kit::Group* explanation;
  bool hasFight = false, hasClans = false;  // the fight button and the best clans are already on the page
};

}
