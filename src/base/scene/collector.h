// Shows what the economy has produced: pins, smoke, trains and the amounts in the resource bars. The player
// collects the goods by tapping the pins.
#pragma once
#include <map>

#include "base/scene/hud.h"
#include "base/scene/notices.h"
#include "base/scene/pin.h"
#include "base/scene/traffic.h"
#include "player/player.h"
#include "store/table.h"

namespace player {
struct Barrel;
struct Building;
struct Research;
struct Unit;
}

namespace base {

class Collector : public engine::Owner {
 public:
  Collector(Site&, Hud&, Traffic&, NoticeScheduler&);
  void refresh();
  void forget(int building);  // removes the pin of a building that was torn down

 private:
  // Keys of the pins for the railway station's cargo. The key of any other pin is the id of its building.
  enum Key { STEEL = -1, SOLDIERS = -2 };
  Pin* pin(int key) const;
  void drop(int key);  // removes the pin

  void hear(const store::SettingChanged&);
  void hear(const store::Changed<player::Unit>&);
  void hear(const store::Changed<player::Barrel>&);
  void hear(const store::Changed<player::Research>&);
  void hear(const store::Changed<player::Building>&);
  void leaveThere(const home::TreasuryFull&);
  void standingTrains();
  void oil(const player::Building&);
  void units(int building);
  void collectUnits(int building);
  void researched(const player::Research&);
  void news(const BuildingView& laboratory);  // shows a pin if finished research waits there
  void gift(const player::Building&);
  void cargo(int track, bool isStanding);
  void unload();
  void upgradeBegan(BuildingView&);
  void upgradeEnded(BuildingView&);
  void tellFinished();
  void showProduction(int building);  // lets a factory smoke while it produces units
  Pin& set(int key, Pin::Style, Vec at, std::function<void(int)> collected);

  Site& site;
  Hud& hud;
  Traffic& traffic;
  NoticeScheduler& notices;
  kit::Context& context;
  player::Player& player;
  std::map<int, engine::Ref<Pin>> pins;
  std::vector<int> finished;  // oil rigs and stations whose upgrades have ended in this frame
};

}
