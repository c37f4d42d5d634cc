#pragma once
#include "api/tournaments.h"
#include "kit/countdown.h"
#include "kit/overlays.h"
#include "kit/pane.h"
#include "online/online_window.h"

namespace clans {

// The cup is announced: whoever is invited may apply.
class RecruitmentPage : public online::Page {
 public:
  RecruitmentPage(kit::Parent, kit::Context&, online::OnlineWindow&);

 private:
  void apply(kit::Button&);
  kit::Context& context;
  online::OnlineWindow& window;
};

// The cup is fought: two stages side by side, its winner, and what the player has to do next.
class CupPage : public online::Page {
 public:
  // `news`: told whenever the server has said how the cup stands.
  CupPage(kit::Parent, kit::Context&, online::OnlineWindow&, std::function<void()> news);
  void chosen() override;

  // A recruitment page, or this one, as the player's settings ask.
  static online::Page& make(kit::Group&, kit::Context&, online::OnlineWindow&, std::function<void()> news);
  // Whom the player meets next; none: he isn't in an open pair of the shown stages.
  static const api::PlayerCard* opponentIn(const api::GetTournamentInfo::Answer&);
  static bool hasWon(const api::GetTournamentInfo::Answer&,
                     std::int64_t player);  // the last stage, or this one

 private:
  void show(const api::GetTournamentInfo::Answer&);
  void addStage(kit::Pane, const api::Stage&);
  void addPair(kit::Pane, const api::Pair&);
  void addPlayer(kit::Pane line, const api::Pair&, bool isSecond);
  void addWinner(kit::Pane, const api::Stage&);
  void addStrip(const api::GetTournamentInfo::Answer&);
  void addOpponent(kit::Pane, const api::GetTournamentInfo::Answer&, const api::PlayerCard&);
  std::string whyOut(const api::GetTournamentInfo::Answer&) const;  // empty: it was in a former stage
  void addWait();
  kit::Context& context;
  online::OnlineWindow& window;
  const std::function<void()> news;
  kit::Group *stages, *strip;
  engine::Ref<kit::Spinner> spinner;
  bool isShown = false, isAskedAnew = false;
};

}
