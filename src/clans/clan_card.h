#pragma once
#include "api/clans.h"
#include "kit/countdown.h"
#include "kit/overlays.h"
#include "kit/pane.h"

namespace clans {

// The clan that the player looks at: another one he may join; of his own he sees how it grows along its three
// lines, and what his victories bring.
class ClanCard : public kit::Group {
 public:
  ClanCard(kit::Parent, kit::Context&, kit::Vec size);
  void offer(const api::ClanPlace&, std::function<void()> join);
  void showOwn(const api::ClanPlace&);  // until more is known
  void showGrowth(const api::GetClanFullInfo::Answer&);
  void allowJoin(bool);  // not while he waits for this clan's answer

 private:
  void clear(bool isOwn);
  void addLogo(const kit::Pane&, int logo, std::int64_t leader = 0);
  void addLine(const kit::Pane&, int line, const api::ClanGrowth&);
  void addLevel(kit::Pane, const api::ClanGrowth&);
  void addPrize(kit::Pane, const api::ClanGrowth&);
  void askForLogo();
  kit::Context& context;
  const kit::Vec size;
  engine::Picture* plate;
  kit::Group* face;
  engine::Ref<kit::Button> joinButton;
};

}
