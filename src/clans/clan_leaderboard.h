// The ratings of the clans for the day, the week and all time. The first row shows the player's clan.
#pragma once
#include "api/clans.h"
#include "engine/widgets.h"
#include "kit/overlays.h"
#include "kit/pane.h"
#include "kit/tabs.h"

namespace clans {

class ClanLeaderboard : public kit::Group {
 public:
  ClanLeaderboard(kit::Parent, kit::Context&, kit::Vec size,
                  std::function<void(const api::ClanPlace&)> chosen);
  // Lists `own`, the player's clan, first, even if the ratings don't contain it.
  void show(const api::GetClanRatings::Answer&, const std::optional<api::ClanPlace>& own);
  void wait();
  void fail();  // the server doesn't answer

 private:
  void refresh(bool isNew);
  void fillRow(kit::Group& row, const api::ClanPlace&, bool isOwn);
  void drawFigures(kit::Pane, const api::ClanPlace&);
  kit::Context& context;
  engine::ListView& list;
  kit::Tabs* tabs;
  engine::Ref<kit::Spinner> spinner;
  struct Period {
    std::vector<api::ClanPlace> clans;
    bool hasOwn = false;  // the player's clan stands first, apart from the others
  };
  std::array<Period, 3> periods;
};

}
