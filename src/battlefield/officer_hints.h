// Short messages of the officer who advises the player during a battle. Many of them explain why a unit
// doesn't do what the player ordered.
#pragma once
#include <map>
#include <optional>

#include "battle/battle.h"
#include "battlefield/camera.h"
#include "battlefield/refusal.h"
#include "engine/node.h"
#include "kit/context.h"
#include "kit/overlays.h"

namespace battlefield {

class Field;

class OfficerHints {
 public:
  OfficerHints(Field&, kit::Context&);

  // The message doesn't hide `about`, a place on the map. By default, this is the target of the order that
  // the player has just given.
  void say(const char* text, std::optional<Vec> about = {}, engine::Ms least = 0);
  bool isSilent() const;  // no message or lesson is on the screen
  // Tells news: like say(), but waits for the current message to end. The next sayThen() replaces news that wait.
  // News that have `waited` too long aren't told any more.
  void sayThen(const char* text, std::optional<Vec> about = {}, engine::Ms least = 0, engine::Ms waited = 0);
  // Shows the words for the time that it takes to read them, but at least for `least`. `isLow`: near the
  // lower edge of the screen, else near the upper edge.
  kit::Hint& showWords(engine::Group& parent, const std::string& words, bool isLow = true,
                       engine::Ms least = 0);
  void moveAboveControls();  // moves the message up when something new stands at the lower edge

  // The current message. Scenes and the group bar also store theirs here. Until it is gone, say() shows
  // nothing.
  engine::Ref<engine::Node> hint;
  engine::Ref<engine::Node> news;        // the current message of ObjectiveAlerts
  engine::Ref<engine::Node> objectives;  // the mission's objectives, while they are on the screen

  // Explains why a tap at this place was refused; no place: the press of a button. Replaces an older answer or
  // news at once, but no lesson or warning: those come only once.
  void answer(const Refusal&, std::optional<Vec> at = {});
  bool suggestsButton() const { return bool(aboutButton); }  // a message asks the player to press a button
  bool removeButtonHint();                                   // removes that message; false: there is none
  void tellOfNoTarget();                                     // for planes
  void explainDark();      // explains why tanks don't fire back at an enemy in the fog
  void explainIdleGuns();  // explains why guns that aren't set up don't fire at an enemy in range
  // Remembers that the player knows this lesson, so that no message teaches it again.
  void rememberLesson(int lesson);
  // The player tapped this enemy. A player who taps an enemy in the fog doesn't need explainDark() any more.
  void rememberAttack(battle::UnitId enemy);
  void rememberOrder(Vec at);  // until endStep()
  // The player has selected units or begun to aim, and will tap the map next. Until the order is given, the current
  // message doesn't keep taps from the map.
  void expectOrder(bool isDue = true);

  void hear(const battle::Event&);
  void endStep();  // also tells the player if all their planes of a kind were shot down

 private:
  void sayWords(const std::string& words, std::optional<Vec> about, engine::Ms least = 0);
  float lowest() const;  // y of a message directly above the controls or objectives
  Field& field;
  kit::Context& context;
  // By kind: the player's planes that were shot down or flew home. True: at least one flew home. A kind is
  // removed when none of its planes is left in the battle.
  std::map<int, bool> flown;
  // The player's guns that aren't set up, and for how many seconds each has stood still.
  std::map<battle::UnitId, int> packedGuns;
  bool areIdleGunsExplained = false;
  std::optional<Vec> orderPlace;
  engine::Task waiting;                   // the next message
  engine::Ref<engine::Node> passing;      // the current message, if it is an answer or news
  engine::Ref<engine::Node> aboutButton;  // a message that suggests to press a button
  engine::Ref<engine::Node> aboutDark;    // the message of explainDark()
};

}
