// The page of the leaders' war, in which the members of a clan compete for the posts in their clan.
#pragma once
#include "api/clans.h"
#include "engine/widgets.h"
#include "kit/overlays.h"
#include "kit/pane.h"
#include "online/online_window.h"

namespace clans {

class LeadersWarPage : public online::Page {
 public:
  LeadersWarPage(kit::Parent, kit::Context&, online::OnlineWindow&);
  void load() override;

 private:
  void show(const api::GetClansListRoyal::Battle&);
  void showClan(const api::GetClansListRoyal::Battle&);
  void fillRow(kit::Group& row, int place, const api::GetClansListRoyal::Fighter&);
  void addBadge(const kit::Pane&, int place);
  kit::Context& context;
  online::OnlineWindow& window;
  engine::ListView* list;
  engine::Ref<kit::Spinner> spinner;
  bool isClanShown = false;
};

}
