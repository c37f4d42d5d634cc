// The scene in which the player chooses the army for an online battle and starts the search for an opponent.
#pragma once
#include "campaign/draft_scene.h"
#include "online/opponent_search.h"
#include "online/ready_armies.h"
#include "player/player.h"
#include "store/goods.h"

namespace online {

// The player gets some groups of units for free. The map doesn't show these groups; they begin at random
// places. The player can add own units, or take a ready army instead.
class ArmyScene : public campaign::DraftScene {
 public:
  ArmyScene(engine::Parent, kit::Context&, const OpenArmy&);
  void didShow() override;
  void willHide() override;

 private:
  std::string savedArmyName() const override {
    return !terms.units.empty() ? "" : isWar() ? "war" : "online";
  }
  void leave() override;
  void begin() override;
  void drawStartButton(engine::Group& face, bool isFresh) override;
  float addLastCards(float x) override;
  void decorate(engine::Group& button, int group) override;
  void armyChanged() override;

  void show(std::shared_ptr<const battle::LevelMap>);
  void checkRights();
  void addLastArmy();
  void tellOfLastArmy();
  void addSkirmish();     // a button for developers
  api::Army wholeArmy();  // the groups that the player gets for free, and the player's own units
  float addPack(float x, const ArmyOffer&);
  void teach();
  bool suggestBeginnersArmy();
  bool isWar() const { return terms.kind != api::BattleKind::ordinary || terms.targetId > 0; }

  const OpenArmy terms;
  OpponentSearch search;
  engine::Ref<engine::Group> lastArmyFace;
  engine::Ref<engine::Group> pack;  // the rightmost card; for beginners, it offers the beginner's army
  bool arePlacedSent = false;       // the search uses the placed units, not lastArmy() or a ready army
};

}
