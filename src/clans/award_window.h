// The window with two boxes of prizes: for the first victory of a day, a quest, or success in a war, in the
// cup or on the leaderboard. The prizes of the first box are paid before the window opens. If the player has
// premium time, those of the second box are paid, too. Otherwise the player can buy premium time here to get
// them. A demonstration pays nothing: it shows what could be won and leads to an online battle.
#pragma once
#include "kit/box_cards.h"
#include "kit/windows.h"
#include "player/player.h"
#include "shop/shop_widgets.h"
#include "store/goods.h"

namespace clans {

struct Award {
  store::GoodsList own;         // in the free box
  store::GoodsList premium;     // in the second box, which needs premium time
  store::GoodsList given = {};  // the player already has these goods; the free box shows them first
  std::string banner = {};      // key of the text above the boxes
  int place = 1;
  std::string stage = {};  // name of the won stage of the cup, such as "1/8"
  bool isDemo = false;     // only shows what could be won
};
Award drawAward(player::Player&, const kit::open::Award&);
// Chooses the prizes for a place in a war, or for a won stage of the cup. `goods`: those prizes that the
// server has already chosen.
Award drawAward(player::Player&, std::string_view battle, int place, const store::GoodsList& goods = {});
// Gives the player the prizes of the free box, and with premium time also those of the second box.
[[nodiscard]] bool payAward(player::Player&, const Award&);

class AwardWindow : public shop::SellingWindow {
 public:
  AwardWindow(engine::Parent, kit::Context&, shop::Checkout&, Award);

 private:
  struct Box {
    engine::Group* place = nullptr;
    kit::BoxCards* cards = nullptr;
    kit::Button* button = nullptr;
    kit::TextShadow* title = nullptr;
    engine::Group* ribbon = nullptr;  // only on the premium box
    store::GoodsList left;            // not taken out yet
    bool isLocked = false;
  };
  Box addBox(float x, const store::GoodsList&, bool isLocked);
  void tellLeft(Box&);  // shows on the button how many prizes are left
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
