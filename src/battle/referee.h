// Keeps time and score, and ends the battle when its WinCondition decides so.
#pragma once
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "battle/ids.h"
#include "battle/outcome.h"
#include "battle/peer/report.h"
#include "battle/scorer.h"

namespace battle {

class WinCondition;
struct World;
struct Unit;
struct UnitType;

// In an online battle, the host normally decides how the battle ends. The host then waits up to 15 seconds for
// the guest to confirm the end (report::Score). A guest that is beaten or surrenders waits up to 15 seconds for
// the host's decision.
class Referee {
 public:
  explicit Referee(World&);
  ~Referee();
  void start();  // call it when the armies have taken their places
  void step(double ms);
  void unitDied(const Unit&);
  void planeShotDown(const UnitType&, Side);
  void unitMoved(const Unit&);  // the unit has reached another cell

  void end(EndReason);  // none: the battle goes on
  void surrender(Side);
  bool losePeer(bool isOurFault);  // see Battle::losePeer()

  bool over() const { return result.reason != EndReason::none; }
  const Outcome& outcome() const { return result; }
  const Scorer& scorer() const { return score; }
  const Tally& tally() const { return score.tally(); }
  double clock() const { return seconds; }
  std::optional<double> timeLeft() const;  // seconds; none: no time limit
  // Whether the unit belongs to the army that began the battle, or has come in one of that army's carriers.
  bool isOfStartingArmy(const Unit&) const;

  // Online: the end that this device has proposed or accepted.
  EndReason proposedEnd() const { return proposed; }
  bool isStopped() const;  // the battle is over, or the host waits until the guest confirms the end
  void receiveScore(const report::Score&);
  // How many reports of the end have come from the other device.
  int endReports() const { return receivedEnds; }
  report::Score scoreToSend() const;                  // for the other device, from the host or after the end
  const std::set<int>& dead() const { return gone; }  // `number` of each unit that has died or left

 private:
  void finish(EndReason);
  bool isHost() const;
  World& world;
  std::unique_ptr<WinCondition> winCondition;
  Scorer score;
  double seconds = 0, sinceSecondMs = 0;
  Outcome result;
  EndReason proposed = EndReason::none;
  double proposedAt = 0;  // battle time in ms
  int secondsWon = 0;     // for how long this device has seen its own victory, while it heard the other one
  int receivedEnds = 0;
  std::set<int> gone;
};

}
