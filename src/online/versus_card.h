// The card of a player on the versus screen, and the data that it shows.
#pragma once
#include "kit/context.h"

namespace online {

struct Combatant {
  std::string name, flag;
  int avatar = 1, wins = 0;  // `wins`: victories, in per cent
  int stars = -1;            // -1: unknown
  int clanLogo = 0;
  std::vector<int> rewards;
  int general = 0, level = 0;  // `general`: dictionary id
  std::vector<int> skills;     // points of each skill
  std::vector<int> gadgets;    // dictionary ids; 0: an empty slot
  bool isMe = false;           // adds the word "you", because many new players have the same name
};

// A shield with two sides: the player, and the general's bonuses. The group's origin is the middle of the
// shield (330 × 380).
class VersusCard : public kit::Group {
 public:
  VersusCard(kit::Parent, kit::Context&, const Combatant&, bool isLeft);
  bool hasSkills() const { return isBackFilled; }
  void turn();  // hides the front and shows the back

 private:
  void addFront(const std::string& metal), addBack(const std::string& metal);
  void addMedals(kit::Group&, float y);
  kit::Context& context;
  const Combatant who;
  kit::Group &front, &back;
  bool isBackFilled = false;
};

}
