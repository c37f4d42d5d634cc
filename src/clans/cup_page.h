// The pages of the cup: one to apply, one to follow its stages.
#pragma once
#include "api/tournaments.h"
#include "kit/countdown.h"
#include "kit/overlays.h"
#include "kit/pane.h"
#include "online/online_window.h"

namespace clans {

// The page on which players apply for the next cup.
class RecruitmentPage : public online::Page {
 public:
  RecruitmentPage(kit::Parent, kit::Context&, online::OnlineWindow&);

 private:
  void apply(kit::Button&);
  kit::Context& context;
  online::OnlineWindow& window;
};

// Shows two stages side by side, the winner, and a line about the player, such as their next opponent.
class CupPage : public online::Page {
 public:
  CupPage(kit::Parent, kit::Context&, online::OnlineWindow&);
  void load() override;

  // Makes a RecruitmentPage if the player can apply now, else a CupPage.
  static online::Page& make(kit::Group&, kit::Context&, online::OnlineWindow&);

 private:
  void show(const api::GetTournamentInfo::Answer&);
  void addStage(kit::Pane, const api::CupStage&);
  void addPair(kit::Pane, const api::CupPair&);
  void addPlayer(kit::Pane line, const api::CupPair&, bool isSecond);
  void addWinner(kit::Pane, const api::CupStage&);
  void addStrip(const api::GetTournamentInfo::Answer&);
  void addOpponent(kit::Pane, const api::GetTournamentInfo::Answer&, const api::PlayerCard&);
  // Tells who won against the player, and in which stage. Empty if that stage isn't shown any more.
  std::string defeatText(const api::GetTournamentInfo::Answer&) const;
  void showWaiting();
  kit::Context& context;
  online::OnlineWindow& window;
  kit::Group *stages, *strip;
  engine::Ref<kit::Spinner> spinner;
  bool isShown = false, isAskedAnew = false;
};

}
