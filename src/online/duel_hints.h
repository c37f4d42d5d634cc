// Helps the player in an online battle for zones: shows which zones to take, explains how a side wins, and
// warns when the player is about to lose.
#pragma once
#include <vector>

#include "battlefield/command_panel.h"
#include "kit/overlays.h"
#include "online/versus_bar.h"

namespace online {

class DuelHints {
 public:
  // The scene's end also ends all timers of this object.
  DuelHints(engine::Owner& scene, kit::Context&, battlefield::Field&, battlefield::CommandPanel&, VersusBar&);
  void begin();  // call it when the player sees the battle
  void hear(const battle::Event&);
  void unitsCalled();  // the player has called a zone's new units

 private:
  using Units = std::vector<const battle::Unit*>;
  void announceOwner(const battle::Zone&);
  void warnOfLostZones();
  bool isEnemyWinning() const;  // the enemy holds four zones
  void warnOfAttack();
  bool isAttacked(const battle::Zone&) const;
  void showZonesToTake();
  void hideArrowsAfter(engine::Ms);
  void explainRule();
  engine::Vec enemyCamp() const;
  void warnOfLastUnits();
  bool isLowerEdgeFree(const Units& last) const;
  void pointAt(const Units& last);
  void explainNewUnits();

  engine::Owner& scene;
  kit::Context& context;
  battlefield::Field& field;
  battlefield::CommandPanel& commandPanel;
  VersusBar& versus;
  const battle::Battle& battle;
  // Camps that no army has taken yet. A camp's first owner isn't announced.
  int silentChanges;
  engine::Ref<kit::Hint> warning;    // about lost zones, or about the last units
  engine::Ms nextAttackWarning = 0;  // until then, warnOfAttack() says nothing
  std::size_t unitsAtWarning;  // how many units of the starting army were left at the last warning about them
  engine::Ref<engine::Node> aboutUnits;  // the message about a zone's new units
  int arrowToUnits = 0;                  // Field::arrowChanges() when that message's arrow appeared
  engine::Task pointing;                 // hides or replaces the arrows after some seconds
  engine::Task again;                    // repeats warnOfLostZones()
};

}
