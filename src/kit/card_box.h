// A prize box with cards. Each call of showNextCard() opens the lid, and the next card flies up. A tap or the
// back key sends the card away. The box only shows the prizes, it doesn't credit them.
#pragma once
#include "kit/card.h"

namespace kit {

class CardBox : public Group {
 public:
  struct Event {
    enum Phase { began, ended } phase;
    int number;  // number of the card, from 1
    Card::Props props;
    CardBox& box;
  };
  CardBox(Parent, Context&, std::vector<Card::Props> cards, std::function<void(const Event&)> listener = {},
          std::string kind = "golden");
  bool showNextCard();  // shows the next card; false: none is left
  void openLid(), closeLid();

 private:
  void rise(Card&, int number);
  const std::function<void(const Event&)> listener;
  std::vector<Card*> cards;
  std::size_t dealt = 0;
  engine::Sprite *box, *glow;
  engine::Clip* mouth;
};

}
