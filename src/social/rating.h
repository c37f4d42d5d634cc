// Asks whether the player likes the game, and leads to the page for ratings or to the support.
#pragma once
#include "kit/window.h"
#include "social/addresses.h"

namespace social {

class RateWindow : public kit::Popup {
 public:
  RateWindow(engine::Parent, kit::Context&, const Addresses&);

 private:
  void rate(int medals);
  const Addresses& addresses;
  std::array<engine::Picture*, 5> medals{};
  bool isRated = false;
};

// Offers ways to contact the makers. The short version only leads to the page for ratings.
class FeedbackWindow : public kit::Popup {
 public:
  FeedbackWindow(engine::Parent, kit::Context&, const Addresses&, bool isShort);
};

void addRateWindow(kit::Context&, Addresses);

}
