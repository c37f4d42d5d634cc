// The main shop: one long list with the prize box, free bonuses, medals, resources, a building and horns.
#pragma once
#include "engine/widgets.h"
#include "kit/open_windows.h"
#include "player/player.h"
#include "shop/bonuses.h"
#include "shop/shop_widgets.h"

namespace shop {

class MainShop : public SellingWindow {
 public:
  MainShop(Parent, kit::Context&, Checkout&, Bonuses&);
  void open(kit::open::Shop::Section);  // shows a free bonus if one is due, otherwise the section

 private:
  Group& addSection(float height, bool hasGround = true);  // its origin is its middle
  void addPurse();
  void addBox();
  void buyBox(const store::Price&);
  void showPrizes(const store::GoodsList&);
  void addTop(), drawTop();
  void askToTakeTop(kit::Button&);
  void addDaily(), drawDaily();
  void addRows(const std::vector<const Product*>&, int firstNumber = 1);
  void explain(std::string_view words);
  void addMedals();
  void addBuilding();

  Bonuses& bonuses;
  engine::ScrollView* list;
  Group* purse = nullptr;
  engine::Ref<Node> horns;  // the cards that sell horns; removed when the player has endless horns
  // The sections of Bonuses::Top and Bonuses::Daily, and their content.
  Group *topSection = nullptr, *topView = nullptr;
  Group *dailySection = nullptr, *dailyView = nullptr;
  float bottom = 0;  // y below the last section
  float dailyAt = 0, medalsAt = 0, resourcesAt = 0;
};

}
