#pragma once
#include "api/tournaments.h"
#include "kit/countdown.h"
#include "kit/overlays.h"
#include "online/online_window.h"

namespace clans {

// The cup is announced: whoever is invited may apply.
class RecruitmentPage : public online::Page {
 public:
  RecruitmentPage(kit::Parent, kit::Context&, online::OnlineWindow&);
};

// The cup is fought: two stages side by side, its winner, and what the player has to do next.
class CupPage : public online::Page {
 public:
  CupPage(kit::Parent, kit::Context&, online::OnlineWindow&);
  void chosen() override;

  // A recruitment page, or this one, as the player's settings ask.
  static online::Page& make(kit::Group&, kit::Context&, online::OnlineWindow&);
  // Whom the player meets next; none: he isn't in an open pair of the shown stages.
  static const api::PlayerCard* opponentIn(const api::GetTournamentInfo::Answer&);

 private:
  void show(const api::GetTournamentInfo::Answer&);
  void addStage(kit::Group&, const api::Stage&, float x);
  void addPair(kit::Group&, const api::Pair&, kit::Vec at, float height);
  void addPlayer(kit::Group&, const api::Pair&, bool isSecond, kit::Vec at);
  void addWinner(kit::Group&, const api::Stage&);
  void addStrip(kit::Group&, const api::GetTournamentInfo::Answer&);
  void addWait(kit::Group&);
  kit::Context& context;
  online::OnlineWindow& window;
  kit::Group *stages, *strip;
  engine::Ref<kit::Spinner> spinner;
};

}
