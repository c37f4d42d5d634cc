#pragma once
#include "kit/box_cards.h"
#include "kit/windows.h"
#include "player/player.h"
#include "shop/shop_widgets.h"
#include "store/goods.h"

namespace clans {

// What an award brings, and why.
struct Award {
  store::GoodsList own;         // in the free box
  store::GoodsList premium;     // in the other one: the same table, drawn once more
  store::GoodsList given = {};  // his already; comes out of the free box first
  std::string banner = {};      // words above the boxes
  int place = 1;
  std::string stage = {};  // of the cup, which was won
  bool isDemo = false;     // shows what could be won
};
Award drawAward(player::Player&, const kit::open::Award&);
// For a place in a war of clans or players, or a won stage of the cup. `goods`: what the server adds.
Award drawAward(player::Player&, std::string_view battle, int place, const store::GoodsList& goods = {});
[[nodiscard]] bool payAward(player::Player&, const Award&);  // all that is open to him

// Two boxes of prizes; the second is for players with premium time, who may buy it here. The prizes are the
// player's before the window opens. As a demonstration it shows empty boxes and leads to an online battle.
class AwardWindow : public shop::SellingWindow {
 public:
  AwardWindow(engine::Parent, kit::Context&, shop::Checkout&, Award);

 private:
  struct Box {
    engine::Group* place = nullptr;
    kit::BoxCards* cards = nullptr;
    kit::Button* button = nullptr;
    kit::TextShadow* title = nullptr;
    engine::Group* ribbon = nullptr;  // on the premium one
    store::GoodsList left;            // in it
    bool isLocked = false;
  };
  Box addBox(float x, const store::GoodsList&, bool isLocked);
  void tellLeft(Box&);  // how many prizes
  void unlock(Box&);
  void openNext(Box&);
  void showRest();
  void addOffer();
  const Award award;
  Box free, premium;
  engine::Group* offer = nullptr;
  engine::Picture* plus = nullptr;
};

void addAwards(kit::Context&, shop::Checkout&);

}
