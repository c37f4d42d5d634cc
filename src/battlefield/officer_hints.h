// Short messages of the officer who advises the player during a battle. Most of them explain why a unit
// doesn't do what the player ordered.
#pragma once
#include <map>
#include <optional>
#include <vector>

#include "battle/battle.h"
#include "battlefield/camera.h"
#include "battlefield/picking.h"
#include "engine/node.h"
#include "kit/context.h"
#include "kit/overlays.h"

namespace battlefield {

class Field;

// Name of a text, and of the entry in Context::vars that says that it was shown.
constexpr const char* PLANES_TOLD = "planes_on_their_way";

// Shows one message at a time. The message doesn't cover the place that it explains: `about`, or the last
// order's target if no place is given.
class OfficerHints {
 public:
  OfficerHints(Field&, kit::Context&);

  void say(const char* text, std::optional<Vec> about = {}, engine::Ms least = 0);
  // Like say(), but waits for the current message to end. A newer message replaces one that waits.
  void sayThen(const char* text, std::optional<Vec> about = {});
  // Shows the words for as long as it takes to read them, or at least for `least`. They stand near the lower
  // or the upper edge, because units fight in the middle.
  kit::Hint& put(engine::Group& parent, const std::string& words, bool isLow = true, engine::Ms least = 0);
  void moveAboveControls();  // moves the message up when something new stands at the lower edge

  // The current message. Scenes and the group bar also store theirs here. Until it is gone, say() shows
  // nothing.
  engine::Ref<engine::Node> hint;
  engine::Ref<engine::Node> news;        // the current message of ObjectiveAlerts
  engine::Ref<engine::Node> objectives;  // set while the objectives stand at the lower edge
  std::optional<Vec> tapped;             // target of the last order, until the battle has answered it

  using Squad = std::vector<battle::UnitId>;
  void explainStay(const Squad&, bool isAttack);
  void buttonChanges();  // removes the message that suggests to press a button
  void explainPlace(const Squad&, const PickedTarget&, Vec at);
  void explainFull(const Squad&, battle::TrenchId, Vec at);
  void explainRefusal();
  void explainDark();  // explains why tanks don't fire at an enemy that only its shots betray
  // Remembers that the player knows this lesson, so that no message teaches it again.
  void learned(int lesson);
  void attacks(battle::UnitId enemy);  // after an attack into the fog, explainDark() says no more

  void hear(const battle::Event&);
  void tellOfPlanes();  // says when all planes of a kind that the player called were shot down

 private:
  float lowest() const;  // y of a message at the lower edge
  Field& field;
  kit::Context& context;
  // Kinds of the player's planes that have left the map; true: one of them came home.
  std::map<int, bool> flown;
  engine::Task waiting;                   // the next message
  engine::Ref<engine::Node> aboutButton;  // a message that suggests to press a button
};

}
