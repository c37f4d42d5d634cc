// Keeps time and score, and ends the battle when the win condition (WinCondition) is met.
#pragma once
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "battle/ids.h"
#include "battle/outcome.h"
#include "battle/peer/report.h"
#include "battle/scorer.h"
#include "battle/script_triggers.h"

namespace battle {

class WinCondition;
struct World;
struct Unit;
struct UnitType;

// In an online battle the host decides about the end. Its battle stops until the guest has confirmed, so that
// both end alike (report::Score). A guest who is beaten or surrenders reports that and waits for the host.
class Referee {
 public:
  explicit Referee(World&);
  ~Referee();
  void start();  // after the armies have taken their places
  void step(double frameMs);
  void unitDied(const Unit&);
  void planeShotDown(const UnitType&, Side);
  void unitMoved(const Unit&);  // stands on a new cell

  void end(EndReason);
  void surrender(Side);

  bool over() const { return result.reason != EndReason::none; }
  const Outcome& outcome() const { return result; }
  const Scorer& scorer() const { return score; }
  const Tally& tally() const { return score.tally(); }
  double clock() const { return seconds; }
  std::optional<double> timeLeft() const;  // none: no time limit

  // Between two devices
  // The end that takes effect when the other device has confirmed it.
  EndReason pending() const { return wish; }
  bool standsStill() const;  // the battle has stopped: it is over, or waits for that confirmation
  void receiveScore(const report::Score&);
  // How often the other device has reported its end and waits for ours.
  int endReports() const { return heard; }
  std::optional<report::Score> scoreToSend() const;   // for the other device; none: nothing to say now
  const std::set<int>& dead() const { return gone; }  // numbers of all who have died or left

 private:
  void finish(EndReason);
  void claim(EndReason);
  bool isHost() const;
  World& world;
  std::unique_ptr<WinCondition> winCondition;
  Scorer score;
  ScriptTriggers events;
  double seconds = 0, toTick = 0;
  Outcome result;
  EndReason wish = EndReason::none;
  double wished = 0, claimed = 0, claimedSince = 0;  // battle time in milliseconds
  int heard = 0;
  std::set<int> gone;
};

}
