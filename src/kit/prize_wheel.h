#pragma once
#include "kit/card.h"
#include "kit/spark.h"

namespace kit {

// Ten prize cards in a ring, seen through a window from the side. The prize is decided before it turns:
// the wheel always stops at the card PRIZE.
class PrizeWheel : public Group {
 public:
  static constexpr std::size_t CARDS = 10, PRIZE = 5;  // PRIZE: place in the list

  // size: of the cards, and of its height with them. A veiled prize is out of sight until the wheel turns.
  PrizeWheel(Parent, Context&, float size = 1, bool isVeiled = false);
  void fill(const std::vector<Card::Props>&);
  bool turn(std::function<void()> stopped);  // false: it turns already, or is empty
  bool isTurning() const { return spin.active(); }

 private:
  void place(float steps);
  void light();  // sparks run towards the pointer
  Context& context;
  const float size;
  const int steps;
  engine::Clip* window;
  std::vector<Card*> cards;
  std::vector<Spark*> sparks;
  engine::Task spin;
};

}
