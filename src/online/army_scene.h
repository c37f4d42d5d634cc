#pragma once
#include "campaign/draft_scene.h"
#include "core/tuning.h"
#include "online/opponent_search.h"
#include "player/player.h"
#include "store/goods.h"

namespace online {

// The army for a battle against another player. Some groups are there already and cost nothing; the player
// adds units of his own, or takes a whole army. Then the search begins.
class ArmyScene : public campaign::DraftScene {
 public:
  ArmyScene(engine::Parent, kit::Context&, const OpenArmy&);
  void didShow() override;
  void willHide() override;

  // The army with which he fought last; empty: he hasn't, or has lost too much of it.
  static api::Army lastArmy(const player::Player&);
  // The army for coins: better and dearer with the headquarters. A big quest may ask for victories with
  // another.
  static core::ReadyArmy baseArmy(const player::Player&);
  // Five of each kind.
  static api::Army readyArmy(std::span<const int> kinds, engine::Random&);

 private:
  std::string battle() const override { return isWar() || !terms.units.empty() ? "" : "online"; }
  void leave() override;
  void begin() override;
  void drawStart(engine::Group& face, bool isFresh) override;
  float addLastCards(float x) override;
  void decorate(engine::Group& button, int group) override;

  void show(std::shared_ptr<const battle::LevelMap>);
  void checkRights();
  void addLastArmy();
  void tellOfLastArmy();
  void addSkirmish();     // for developers
  api::Army everybody();  // who is there, free groups and the player's own units
  float addPack(float x, const std::string& title, const std::string& price, std::span<const int> kinds,
                const Hire&);
  void teach();
  void complain(const store::Price&);
  bool isWar() const { return terms.war != OpenArmy::none || terms.targetId > 0; }

  const OpenArmy terms;
  OpponentSearch search;
  engine::Ref<engine::Group> pack;  // the last of the armies on offer
  std::vector<bool> lent;           // by group, from 1: it is of the free army
  bool arePlacedSent = false;       // to search: neither a hired army nor the last one
};

}
