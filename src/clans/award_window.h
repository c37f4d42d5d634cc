#pragma once
#include "kit/box_cards.h"
#include "kit/windows.h"
#include "player/player.h"
#include "shop/parts.h"
#include "store/goods.h"

namespace clans {

// What an award brings.
struct Award {
  store::GoodsList own;      // in the free box
  store::GoodsList premium;  // in the other one: the same table, drawn once more
};
Award drawAward(player::Player&, const kit::open::Award&);

// Two boxes of prizes; the second is for players with premium time, who may buy it here. The prizes are the
// player's before he opens a box. As a demonstration it shows empty boxes and leads to an online battle.
class AwardWindow : public shop::SellingWindow {
 public:
  AwardWindow(engine::Parent, kit::Context&, shop::Provider&, const kit::open::Award&);

 private:
  struct Box {
    engine::Group* place = nullptr;
    kit::BoxCards* cards = nullptr;
    kit::Button* button = nullptr;
    kit::TextShadow* title = nullptr;
    std::size_t left = 0;
  };
  Box addBox(float x, const store::GoodsList&, bool isLocked);
  void unlock(Box&);
  void openNext(Box&);
  void addOffer();
  const bool isDemo;
  const Award award;
  Box free, premium;
  engine::Group* offer = nullptr;
};

void addAwards(kit::Context&, shop::Provider&);

}
