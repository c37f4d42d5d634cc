// The base class of scenes in which the player places an army on a map, unit by unit, within the battle's
// weight limits.
#pragma once
#include <set>

#include "campaign/army_draft.h"
#include "campaign/placement_map.h"
#include "engine/scenes.h"
#include "engine/widgets.h"
#include "store/goods.h"

namespace campaign {

// The next visit to the scene begins without the army that was saved under this name.
void forgetSavedArmy(player::Player&, const std::string& name);

// Derived scenes provide the map, the cards of ready armies, and what the buttons do.
class DraftScene : public engine::Scene {
 public:
  DraftScene(engine::Parent, kit::Context&, ArmyDraft::WeightLimits);

 protected:
  void build(std::shared_ptr<const battle::LevelMap>);  // creates everything visible
  void refresh();                                       // shows the army after a change, and saves it

  // The name under which the unfinished army is saved. The next visit to the scene places this army again.
  // "": the army isn't saved.
  virtual std::string savedArmyName() const { return {}; }
  // Places the saved army. If the scene lends units to the player, do that first. `canRefuseLent`: the player may
  // have removed lent groups to make room for the saved units.
  void restoreArmy(bool canRefuseLent = false);
  void forgetArmy();         // the army goes into battle, so it is no longer saved
  virtual void leave() = 0;  // the back button
  virtual void begin() = 0;  // the start button
  // Draws the start button into `face`. `isFresh`: the army has just become able to fight.
  virtual void drawStartButton(engine::Group& face, bool isFresh) = 0;
  // Adds cards of ready armies before or after the player's units. Returns the x of the next card.
  virtual float addFirstCards(float x) { return x; }
  virtual float addLastCards(float x) { return x; }
  virtual bool tanksFirst() const { return false; }  // do the cards begin with tanks?
  virtual void decorate(engine::Group& button, int group) { (void)button, (void)group; }
  virtual void unitChosen() {}
  virtual void armyChanged() {}   // called by refresh() when everything is drawn
  engine::Insets insets() const;  // extra distance of the controls from the left and right edge, for notches
  bool canPlaceSelected() const { return selectedKind && hasRoomFor(selectedKind); }
  void showHint(const std::string& words);  // shows a message from the officer

  // `price`: the text below the title. With a currency, its icon stands before the text.
  engine::Group& addArmyCard(float x, const std::string& title, const std::string& price,
                             std::optional<store::Currency>, std::function<void()> taken);
  static constexpr float ARMY_CARD = 200;
  // Calls `agreed` to take a ready army. If the army costs something, or if units that the player has placed
  // would stay at home, the player is asked first. `goods`: a description of the army.
  void confirmReadyArmy(const std::string& title, const store::Price&, const std::string& goods,
                        std::function<void()> agreed);

  kit::Context& context;
  ArmyDraft draft;
  int selectedGroup = 1;
  PlacementMap* placementMap = nullptr;
  engine::Group *stock = nullptr, *startButton = nullptr;
  engine::ScrollView* cards = nullptr;
  engine::Ref<engine::Group> hint;       // the officer's message on the screen
  engine::Ref<engine::Group> firstCard;  // the first unit card in the row; null if no units are left

 private:
  void saveArmy();
  void tapped(core::Cell);
  void explainNoRoom();
  void erase(core::Cell);
  bool erasePlane(int group);
  void remove(std::size_t unit);  // an index in `draft.units`
  void drawStatus();
  void drawGroups();
  void drawStock(const std::vector<int>& kinds);
  std::vector<int> kindsInStock() const;
  void selectNext(const std::vector<int>& kinds);
  bool hasRoomFor(int kind) const;
  void addUnitCard(float x, int kind);
  void announceNextKind(engine::Ms haste);

  engine::Task counting;                    // the task that counts the player's units again
  engine::Ref<engine::Group> nextKindHint;  // `hint`, if announceNextKind() has shown it
  // `nextSeenAt`: by then, the player has noticed that the game selected the next kind of units; `tapsCountFrom`:
  // until then, taps place no unit.
  engine::Ms nextSeenAt = 0, tapsCountFrom = 0;
  bool takesNext = false;  // the game selected the current kind, because another one had run out
  std::set<int> gaps;      // kinds that have run out and whose cards still keep their places
  int selectedKind = 0;
  bool savesChanges = false;  // true: every change of the army is saved
  bool isErasing = false;
  float stockPosition = 0;
  engine::Group *status = nullptr, *groups = nullptr;
  engine::Picture* eraser = nullptr;
  int shownTotal = 0;
};

}
