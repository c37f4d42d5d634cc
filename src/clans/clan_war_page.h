// The page of the clan war: each clan has a progress bar with the prizes for its current rank.
#pragma once
#include "api/clans.h"
#include "engine/widgets.h"
#include "kit/overlays.h"
#include "online/online_window.h"

namespace clans {

class ClanWarPage : public online::Page {
 public:
  ClanWarPage(kit::Parent, kit::Context&, online::OnlineWindow&);
  void load() override;

 private:
  void show(const api::GetClanPrizes::Answer&);
  void chooseArmy();
  void fillRow(kit::Group& row, int place);
  void drawTrack(kit::Group& row, int place);
  void addStep(kit::Group& row, const api::GetClanPrizes::Step&, kit::Vec at, bool isNext);
  int highestPrizePoints(const api::GetClanPrizes::Place& prizes) const;
  kit::Context& context;
  online::OnlineWindow& window;
  engine::ListView* list;
  engine::Ref<kit::Spinner> spinner;
  kit::Group* button = nullptr;
  api::GetClanPrizes::Answer race;
};

}
