// A prize wheel: its cards run from right to left, until the won prize stops between the two arrows.
#pragma once
#include "kit/card.h"
#include "kit/spark.h"
#include "player/prizes.h"

namespace kit {

class PrizeWheel : public Group {
 public:
  // `size`: scale of the cards and of the wheel's height. `isVeiled`: the prize is out of sight until the
  // wheel turns.
  PrizeWheel(Parent, Context&, float size = 1, bool isVeiled = false);
  void fill(const player::Wheel&);
  bool turn(std::function<void()> stopped);  // false: the wheel is already turning, or empty
  bool isTurning() const { return spin.active(); }

 private:
  void placeCards(float steps);
  void addSparks();  // starts the sparks that run towards the arrows
  Context& context;
  const float size;
  const int steps;
  engine::Clip* window;
  std::vector<Card*> cards;
  std::vector<Spark*> sparks;
  engine::Task spin;
};

}
