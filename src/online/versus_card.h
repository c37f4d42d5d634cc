#pragma once
#include "kit/context.h"

namespace online {

// One of the two players as the versus screen shows him.
struct Combatant {
  std::string name, flag;
  int avatar = 1, wins = 0;  // wins: of a hundred battles
  int stars = -1;            // -1: not told
  int clanLogo = 0;
  std::vector<int> rewards;
  int general = 0, level = 0;  // dictionary id
  std::vector<int> skills;     // points by skill
  std::vector<int> gadgets;    // dictionary ids, 0: an empty slot
  bool isMe = false;           // newcomers all bear the same name
};

// A shield with two faces: the player, and what his general brings.
// Its origin is the middle of the shield (330 × 380).
class VersusCard : public kit::Group {
 public:
  VersusCard(kit::Parent, kit::Context&, const Combatant&, bool isLeft);
  bool hasBack() const { return isInformed; }
  void turn();  // to the back, once

 private:
  void addFront(const std::string& metal), addBack(const std::string& metal);
  void addMedals(kit::Group&, float y);
  kit::Context& context;
  const Combatant who;
  kit::Group &front, &back;
  bool isInformed = false;
};

}
