// The window with two boxes of prizes: for the first victory of a day, a quest, or success in a war, in the
// cup or on the leaderboard. The player already has these prizes (see player/prizes.h). Without premium time,
// the second box is locked, and the player can buy premium time here to get it. A demonstration shows what
// could be won, and leads to an online battle.
#pragma once
#include "kit/card_box.h"
#include "kit/windows.h"
#include "player/player.h"
#include "player/prizes.h"
#include "shop/shop_widgets.h"

namespace clans {

struct Award {
  player::PrizeBoxes prizes;
  std::string banner;      // key of the text above the boxes
  std::string place = {};  // replaces "#" in this text: the place, or the won stage of the cup, such as "1/8"
  bool isDemo = false;
};

class AwardWindow : public shop::SellingWindow {
 public:
  AwardWindow(engine::Parent, kit::Context&, shop::Checkout&, Award);

 private:
  struct Box {
    engine::Group* place = nullptr;
    kit::CardBox* cards = nullptr;
    kit::Button* button = nullptr;
    kit::Label* title = nullptr;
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
