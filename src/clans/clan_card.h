// The card of a clan. For another clan it has a button to join. For the player's own clan it shows the points
// for power, wisdom and wealth (clan_growth.h), and what a victory brings.
#pragma once
#include "api/clans.h"
#include "kit/countdown.h"
#include "kit/overlays.h"
#include "kit/pane.h"

namespace clans {

class ClanCard : public kit::Group {
 public:
  ClanCard(kit::Parent, kit::Context&, kit::Vec size);
  void showOther(const api::ClanPlace&, std::function<void()> join);
  void showOwn(const api::ClanPlace&);  // shows the logo and a spinner until showGrowth() is called
  void showGrowth(const api::GetClanFullInfo::Answer&);
  void allowJoin(bool);  // false: the player has asked this clan, and waits for its answer

 private:
  void clear(bool isOwn);
  void addLogo(const kit::Pane&, int logo, std::int64_t leader = 0);
  void addLine(const kit::Pane&, int line, const api::ClanGrowth&);
  void addLevel(kit::Pane, const api::ClanGrowth&);
  void explainGrowth(bool canFall);  // canFall: the clan can lose its level
  void addPrize(kit::Pane, const api::ClanGrowth&);
  kit::Context& context;
  const kit::Vec size;
  engine::Picture* plate;
  kit::Group* face;
  engine::Ref<kit::Button> joinButton;
};

}
