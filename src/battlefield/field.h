#pragma once
#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "battle/battle.h"
#include "battlefield/camera.h"
#include "battlefield/effects.h"
#include "battlefield/fog.h"
#include "battlefield/landscape.h"
#include "battlefield/marks.h"
#include "battlefield/sky.h"
#include "battlefield/taps.h"
#include "battlefield/troops.h"
#include "kit/context.h"

namespace engine {
class Stopwatch;
}

namespace battlefield {

class Sketches;

constexpr const char* PLANES_TOLD = "planes_on_their_way";  // a text, and that he has read it

// In which ways the battle scenes show and command a battle.
struct FieldOptions {
  Fog::Look fog;
  bool sidePins = false;   // both armies may field the same units: a pin tells whose they are
  bool keepsPace = false;  // another device runs this battle, too: time that was lost is made up for
  engine::Stopwatch* watch = nullptr;  // adds up what frames, fog and sorting cost
  // Where orders go; empty: to the battle. Online battles tell the other device as well.
  std::function<void(const battle::Order&)> give;
};

// The battlefield on the screen: map, units, fire and smoke, fog, and the finger that commands. It steps the
// battle in even frames and shows it between two of them. All battle scenes are made of a Battle, one of
// these and their own controls above it.
class Field : public engine::Group {
 public:
  Field(engine::Parent, kit::Context&, battle::Battle&, FieldOptions = {});

  void run(engine::Ms elapsed);  // once a frame
  bool isPaused = false;
  bool isCommanded = true;  // taps select units and give orders; else a finger only moves the map

  const std::vector<battle::UnitId>& selected() const { return troops.selected; }
  // Whom a tap on the map is for: also tanks that get out of their holes, which nobody can select.
  std::vector<battle::UnitId> called() const;
  void select(std::vector<battle::UnitId>);
  // `leader`: who was tapped. What a squad can do follows from its first.
  void selectGroup(int group, battle::UnitId leader = {});
  void order(decltype(battle::Order::what));  // of the side that the player commands
  void aimAt(Aim);
  const Aim& aiming() const { return aim; }

  std::function<void()> selectionChanged;           // other units, or other states of the same
  std::function<void(int group)> groupTapped;       // a unit of this group was tapped on the map
  std::function<void(const battle::Event&)> heard;  // every event, after the field has taken it in
  std::function<void()> stepped;                    // after each step of the battle
  // A finger that began here is drawn over the map. True: the thing under it follows, and this hears every
  // step, the last one with `ended`. Unset or false: the map moves.
  std::function<bool(const Touched& from, Vec to, bool ended)> drawn;
  // A tap, before it becomes an order; true: it means nothing else.
  std::function<bool(const Touched&)> picked;
  std::function<void(bool isObeyed)> ordered;   // a tap on the map has become an order
  std::function<void(core::MapPoint)> pointed;  // the player has tapped there
  std::function<void()> tappedInVain;           // nobody is selected who could go there
  void showTap(core::MapPoint);                 // of a partner on another device

  battle::UnitId followed;  // stays in the middle of the screen
  bool showsBars = true;

  battle::Battle& battle;
  Camera& camera() { return eye; }
  void point(Vec at);                          // arrows that show a place, until they are hidden
  void point(const std::vector<Vec>& places);  // only these; arrows that stand already go there
  void hidePointers() { pointers.clear(), ++arrows; }
  bool isPointing() const { return pointers.count() > 0; }
  int arrowsShown() const { return arrows; }  // another number as soon as they show something else
  // The officer's words cover nothing that they are about: a place of the map, or else the one tapped last.
  void say(const char* text, engine::Ms reading, std::optional<Vec> about = {});
  // The same when his last words are gone, and nothing newer waits for that.
  void sayThen(const char* text, engine::Ms reading, std::optional<Vec> about = {});
  // His last words, also those that a scene gives him: until they are gone, he says nothing new.
  engine::Ref<engine::Node> hint;
  float covered = 0;       // of the screen, at its lower edge: buttons of reinforcements stand there
  float coveredRight = 0;  // at its right edge: those of the squads
  void reveal(std::vector<battle::UnitId> enemies) {
    troops.revealed = std::move(enemies);
  }  // until the next

  // For what only some battles show: pictures on the ground under everybody, things above the fog that a
  // finger can press, and prints that stand among the units, with a depth.
  engine::Group& onGround() { return floor; }
  engine::Group& aboveFog() { return signs; }
  Stamps& pictures() { return stamps; }
  std::function<void(Canvas&)> standing;

  bool hit(Vec) const override { return true; }

 private:
  bool touched(const engine::Touch&);
  void tapped(Vec at);
  Touched under(Vec at) const;
  TapAnswer answer(const Touched&) const;
  const battle::Unit* preyBeside(Vec at) const;  // of the selected battery
  bool wasPrey(Vec at) const;
  std::optional<core::Cell> beside(const Touched&, Vec at) const;
  void advance(double ms);  // one step of the battle
  void hear();
  bool goesNobody(const battle::event::NoWay&) const;
  void refuse();  // the last order
  void tellOfPlanes();
  void explainStay(bool isAttack);
  void explainPlace(const Touched&, Vec at);
  void explainFull(battle::TrenchId, Vec at);
  void explainDark();
  void draw();

  kit::Context& context;
  const FieldOptions options;
  engine::Group &map, &ground, &floor, &shelf;
  Stamps stamps;
  Canvas& below;  // under the fog
  engine::Group& fogLayer;
  Canvas& above;
  engine::Group &signs, &pointers;
  Troops troops;
  std::vector<battle::UnitId> leaving;  // chosen while they get out of their holes
  Landscape landscape;
  Effects effects;
  Fog fog;
  Sky sky;
  Marks marks;
  Camera eye;
  Sketches* sketches = nullptr;  // for engineers only
  Aim aim;
  std::vector<Vec> inSight;  // where units stand that nothing should hide
  double debt = 0;           // ms that the battle lags behind the clock
  double time = 0, lastTap = -1e9, lastLook = 0;
  float shake = 0;
  bool dragging = false;
  std::optional<Touched> held;  // what a drawing finger takes along
  int finger = -1;
  struct {
    Vec at;
    double time = -1e9;
  } fallen;                      // the enemy who died last
  std::optional<Vec> orderedAt;  // where the map was tapped since the last step
  engine::Task planes;           // their sound
  int arrows = 0;
  std::map<int, bool> flown;  // kinds of planes that he has called and some are gone: has one come home?
  engine::Task waiting;       // his next words
};

}
