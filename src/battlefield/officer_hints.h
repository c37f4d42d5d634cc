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

constexpr const char* PLANES_TOLD = "planes_on_their_way";  // a text, and that he has read it

// What the officer says during a battle: above all why somebody doesn't do what he was told. He says one thing at a
// time, and his words cover nothing that they are about: a place of the map, or else the one tapped last.
class OfficerHints {
 public:
  OfficerHints(Field&, kit::Context&);

  void say(const char* text, std::optional<Vec> about = {}, engine::Ms least = 0);
  // The same when his last words are gone, and nothing newer waits for that.
  void sayThen(const char* text, std::optional<Vec> about = {});
  // Puts words on the screen for as long as it takes to read them, or longer. Men fight in the middle: they stand at the
  // lower edge, above whatever else is there, or at the upper one.
  kit::Hint& put(engine::Group& parent, const std::string& words, bool isLow = true, engine::Ms least = 0);
  void moveAboveControls();  // something new stands at the lower edge: his words go above it

  // His last words, also those that a scene gives him: until they are gone, he says nothing new.
  engine::Ref<engine::Node> hint;
  engine::Ref<engine::Node> news;        // a line above the map: nobody reads two things at once
  engine::Ref<engine::Node> objectives;  // while they stand at the lower edge
  std::optional<Vec> tapped;             // where the last order went, until the battle has heard it

  using Squad = std::vector<battle::UnitId>;
  void explainStay(const Squad&, bool isAttack);
  void buttonChanges();  // that he may have spoken of: it is pressed, or others are chosen
  void explainPlace(const Squad&, const PickedTarget&, Vec at);
  void explainFull(const Squad&, battle::TrenchId, Vec at);
  void explainRefusal();
  void explainDark();                  // whom his tanks leave alone though he is seen
  void learned(int lesson);            // he has done what he was told: it isn't said again, not even tomorrow
  void attacks(battle::UnitId enemy);  // at the player's word

  void hear(const battle::Event&);
  void tellOfPlanes();  // that are gone

 private:
  float lowest() const;  // where his words can stand
  Field& field;
  kit::Context& context;
  std::map<int, bool> flown;  // kinds of planes that he has called and some are gone: has one come home?
  engine::Task waiting;       // his next words
  engine::Ref<engine::Node> aboutButton;  // words to press it
};

}
