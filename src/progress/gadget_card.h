// Cards and bars that the windows about generals share.
#pragma once
#include "kit/card.h"
#include "kit/colours.h"
#include "kit/pane.h"
#include "kit/sounds.h"
#include "kit/text.h"
#include "progress/general_roster.h"
#include "store/dictionary.h"

namespace progress {

using engine::Align, engine::Colour, engine::Group, engine::Parent, engine::rgb, engine::Vec;
using kit::CREAM, kit::GOLD, kit::write;

// The card of a gadget. If the gadget changes skills of all units, a tap on the info icon shows the card's
// back, which lists the changes.
class GadgetCard : public Group {
 public:
  enum Shape { square, tall };  // 251 × 253, or 262 × 330 with room for a button
  GadgetCard(Parent, kit::Context&, int dictGadgetId, int count, Shape);
  // Adds a button to both sides of a tall card. For each side, `draw` gets a group, and adds the button's
  // pictures and action. The group's origin is the button's middle.
  void addButton(std::function<void(Group&)> draw);
  Group& front() { return *face; }

 private:
  void addTallFront(int count);
  void turn();
  void addBack();
  kit::Context& context;
  const store::dict::Gadget& gadget;
  const Shape shape;
  std::function<void(Group&)> button;
  Group *face, *back = nullptr;
};
Colour colourOf(kit::Metal);

// Adds a line such as "Infantry: damage" with its value and bar.
void addSkill(kit::Pane, kit::Context&, const Skill&);

// Adds the general's portrait, 187 × 188 at scale 1. Level 0 isn't shown.
void addPortrait(const kit::Pane&, kit::Context&, const store::dict::General&, int level, float scale);

// Adds a strip (850 × 106) with a button that opens the premium window. If the player has premium, the strip
// shows when premium ends. Otherwise it says that premium triples the experience, and adds the text
// `andMore`.
Group& addPremiumStrip(Group&, kit::Context&, const std::string& andMore);

}
