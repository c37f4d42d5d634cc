// A capture zone of an online map. It gives units to its owner, the last side that stood there alone. The flag
// needs some seconds to change.
#pragma once
#include <array>
#include <optional>
#include <vector>

#include "battle/ids.h"
#include "battle/random.h"
#include "core/geometry.h"
#include "core/units.h"

namespace battle {
struct World;

struct Zone {
  int number = 0;  // from 1
  core::Cell centre;
  core::MapPoint centrePoint;

  Side owner = Side::none;
  // The last side that this device saw alone in the zone. `owner` comes from the host.
  Side lastAlone = Side::none;
  int seconds = 0;     // since the owner took the zone, or last got units from it
  int readyAt = 0;     // value of `seconds` at which the next unit is ready
  bool isDue = false;  // `seconds` has reached `readyAt`
  int level = 1;       // 1 to 3: how good a unit it gives; grows each time its flag is lowered
  int unitKind = 0;    // the kind it gives the player next
  int safeFor = 0;     // seconds for which nobody else can take the zone

  Side flag = Side::none;  // the side whose flag is up or sinking; a rising flag doesn't count yet
  enum Motion : std::uint8_t { still, sinking, down, rising } motion = still;
  Side nextFlag = Side::none;  // while the flag changes: the side of the next flag
  double motionMs = 0;         // since this motion began
  static constexpr double FLAG_MS = 2000, CHANGE_MS = 500;
  float flagHeight() const;                                              // height of the flag, from 0 to 1
  Side shownFlag() const { return motion == rising ? nextFlag : flag; }  // the side whose flag is shown
};

// The five zones of an online battle: their owners, the units that they give, and the clocks that end the
// battle. While two devices play, the host decides who owns the zones.
class Zones {
 public:
  using Owners = std::array<Side, 5>;
  // Units given by the zones at sea.
  static inline const std::vector<int> SHIPS{core::unit::LANDING_CRAFT, core::unit::MO_4, core::unit::S_BOAT,
                                             core::unit::PT_BOAT};
  // On maps at sea: planes given by zone 1, the only one on land.
  static inline const std::vector<int> PLANES{core::unit::JU_87, core::unit::HE_111, core::unit::IL_2,
                                              core::unit::PE_8,  core::unit::PO_2,   core::unit::LI_2,
                                              core::unit::JU_52};
  explicit Zones(World&);
  void start();          // call it when the armies have taken their places
  void step(double ms);  // moves the flags
  void secondPassed();   // updates the owners and the clocks
  void receiveOwners(const Owners&, int heldFor);

  const std::array<Zone, 5>& all() const { return zones; }
  const Zone& zone(int number) const { return zones[std::size_t(number - 1)]; }
  bool isAtSea(int number) const;  // the zone lies at sea and gives ships
  Owners owners() const;
  int owned(Side) const;
  int flagsOf(Side) const;  // zones with the flag of this side
  // The number of a side's camp: zone 2 or 3, near the place where its army starts.
  int camp(Side side) const { return camps[std::size_t(side)]; }
  // The side that owns at least four of the five zones; otherwise Side::none.
  Side holder() const;
  int heldFor() const { return holdTime; }  // seconds for which the holder has owned four zones
  // Seconds until the holder wins; 0 also if nobody owns four zones.
  int holdLeft() const;
  bool isReady(int number, Side) const;  // the side can call units from the zone
  // Seconds until the zone's next unit is ready. None: it is ready, or nothing is being prepared.
  std::optional<int> secondsToUnit(int number) const;
  // Seconds until the battle ends in a draw, if no flag moves before. None: this battle can't end in a draw.
  std::optional<int> secondsToDraw() const;

  // Adds the units that are ready in the zone to this group: three units, one ship, or a wing of three
  // planes. False: no units are ready for this side.
  bool callUnits(int number, Side, int group);
  // A unit of this kind has joined the other player's army in this zone. If the zone gave it, its clock begins anew.
  void unitJoined(int number, int kind);

 private:
  void setOwner(Zone&, Side);
  void moveFlag(Zone&, double ms);
  void startMotion(Zone&, Zone::Motion);
  void chooseUnit(Zone&);
  void prepareNextUnits(Zone&);
  World& world;
  std::array<Zone, 5> zones;
  std::array<int, 3> camps{0, 2, 3};
  Random random{1};
  Side lastHolder = Side::none;
  int holdTime = 0;
  double quietMs = 0;   // no flag has begun to move for this long
  double secondMs = 0;  // since the last call of secondPassed()
};

}
