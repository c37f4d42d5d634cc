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
  void refresh(BuildingView&);
  void removePin(int building);

 private:
  // Keys of the pins for the railway station's cargo. The key of any other pin is the id of its building.
  enum Key { STEEL = -1, SOLDIERS = -2 };
  Pin* pin(int key) const;
  // Shows pins again that were tapped in vain, but not at once: first the player can open the building's window.
  void bringPinsBack();
  Pin& setPin(int key, Pin::Style, Vec at, std::function<void(int)> collected);

  void hear(const store::SettingChanged&);
  void hear(const store::Changed<player::Unit>&);
  void hear(const store::Changed<player::Barrel>&);
  void hear(const store::Changed<player::Research>&);
  void hear(const store::Changed<player::Building>&);
  void hear(const home::TreasuryFull&);
  void finished(const player::Research&);
  void showOil(const player::Building&);
  void showProduction(int building);  // lets a factory smoke while it produces units
  void showUnits(int building);
  void collectUnits(int building);
  void showResearch(const BuildingView& laboratory);
  void showGift(const player::Building&);
  void showTrains();
  void showTrain(int track, bool isStanding);
  void hideTrains();
  bool unloadTrains(int agreedLoss = 0);  // if it fails, the pins come back after a while
  void takeSteel(int agreedLoss = 0);     // unloads the trains; then the officer may tell what steel is for

  Site& site;
  Hud& hud;
  Traffic& traffic;
  NoticeScheduler& notices;
  kit::Context& context;
  player::Player& player;
  std::map<int, engine::Ref<Pin>> pins;
  engine::Task comingBack;  // see bringPinsBack()
};

}
