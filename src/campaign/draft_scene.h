#pragma once
#include <set>

#include "campaign/army_draft.h"
#include "campaign/placement_map.h"
#include "engine/scenes.h"
#include "engine/widgets.h"
#include "store/goods.h"

namespace campaign {

// Puts an army on a map before a battle, unit by unit within the weights that the battle allows. What is
// fought, which ready armies are on offer and where the ways lead is up to the scene that derives from it.
class DraftScene : public engine::Scene {
 public:
  DraftScene(engine::Parent, kit::Context&, ArmyDraft::Budgets);

 protected:
  void build(std::shared_ptr<const battle::LevelMap>);  // everything that is seen
  void refresh();                                       // after the army has changed

  // The game may end at any moment. For the battle that this names, his half placed army stands there again.
  virtual std::string battle() const { return {}; }
  // With each change. No eraser reaches planes: those alone wait for him only if he has sent them out.
  void keep(bool areSent = false);
  void takeUp();             // after units that don't come from him
  void sendOut();            // his army fights: the next one is another one
  virtual void leave() = 0;  // the back button
  virtual void begin() = 0;  // the start button
  // Fills the start button, which lies in the lower left corner. `isFresh`: there was no army before.
  virtual void drawStart(engine::Group& face, bool isFresh) = 0;
  // Cards of ready armies, before and after the player's units; each answers where the next one goes.
  virtual float addFirstCards(float x) { return x; }
  virtual float addLastCards(float x) { return x; }
  virtual bool tanksFirst() const { return false; }  // among the cards
  // What else lies on the button of a group.
  virtual void decorate(engine::Group& button, int group) { (void)button, (void)group; }
  virtual void unitChosen() {}
  void tell(const std::string& words);  // from the officer

  // `price`: what stands below the name; the caller adds an icon before it when it is money.
  engine::Group& addArmyCard(float x, const std::string& name, const std::string& price,
                             std::optional<store::Currency>, std::function<void()> taken);
  static constexpr float ARMY_CARD = 200;  // its share of the row
  // Asks first where it costs something, or where men whom he has placed would stay at home. `goods`: who comes.
  void hireArmy(const std::string& title, const store::Price&, const std::string& goods,
                std::function<void()> agreed);

  kit::Context& context;
  ArmyDraft draft;
  std::vector<battle::PlacedUnit> army;
  int group = 1;
  PlacementMap* placementMap = nullptr;
  engine::Group *stock = nullptr, *start = nullptr;
  engine::ScrollView* strip = nullptr;
  engine::Ref<engine::Group> firstCard;  // of the units in stock

 private:
  void tapped(core::Cell);
  void erase(core::Cell);
  void drawStatus();
  void drawGroups();
  void drawStock();
  void tellNext(engine::Ms haste);
  void leaveGap(int kind);

  engine::Ref<engine::Group> hint, next;  // the same, while it names the next kind of units
  engine::Ms changed = 0, hasteEnds = 0;  // to that kind
  std::set<int> gaps;                     // kinds that have run out while the finger was busy
  engine::Task closing;                   // them
  int unit = 0;
  bool isKept = false;  // whatever he places from here on
  bool isErasing = false;
  float stockPosition = 0;
  engine::Group *status = nullptr, *groups = nullptr;
  engine::Picture* eraser = nullptr;
  int shownTotal = 0;
};

}
