// Cards and bars that the windows of generals share.
#pragma once
#include "kit/card.h"
#include "kit/colours.h"
#include "kit/sounds.h"
#include "kit/text.h"
#include "progress/general_roster.h"
#include "store/dictionary.h"

namespace progress {

using engine::Align, engine::Colour, engine::Group, engine::Parent, engine::rgb, engine::Vec;
using kit::CREAM, kit::GOLD, kit::write;

// A gadget. Where it works on skills, its card turns over and tells how much.
class GadgetCard : public Group {
 public:
  enum Shape { square, tall };  // 251 × 253; 262 × 330, with room for a button
  GadgetCard(Parent, kit::Context&, int dictGadgetId, int count, Shape);
  // Lies on both sides of a tall card. What it draws is centred on the origin it is given.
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

// "Infantry: damage", its value and its bar, from the upper left corner.
Group& addSkill(Group&, kit::Context&, const Skill&, Vec at, float width);

// The portrait in the frame of his grade, with his level unless it is 0 (187 × 188).
Group& addPortrait(Group&, kit::Context&, const store::dict::General&, int level, Vec at, float scale);

// What premium adds to points that are given out, or how long it lasts, and the way to more of it (850 ×
// 106).
Group& addPremiumStrip(Group&, kit::Context&, const std::string& andMore);

}
