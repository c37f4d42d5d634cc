#pragma once
#include "engine/widgets.h"
#include "kit/windows.h"
#include "player/player.h"
#include "shop/bonuses.h"
#include "shop/shop_widgets.h"

namespace shop {

// The prize box: a general for a day, rare tanks, gadgets and a resource. Drawn anew for each sale.
Product drawBox(player::Player&);

// All offers in one long list: the box, the free bonuses, medals, resources, a building, horns.
class MainShop : public SellingWindow {
 public:
  MainShop(Parent, kit::Context&, Checkout&, Bonuses&);
  void open(kit::open::Shop::Section);  // shows it, and the section; what is free to take comes first

 private:
  Group& section(float height, bool hasGround = true);  // the next one; its origin is its middle
  void addPurse();
  void addBox();
  void buyBox();
  void reveal(const Product&);
  void addTop(), drawTop();
  void askToTakeTop(kit::Button&);
  void addDaily(), drawDaily();
  void addCards(const std::vector<const Product*>&, int firstPlace = 1);
  void addMedals();
  void addBuilding();

  Bonuses& bonuses;
  engine::ScrollView* list;
  Group* purse = nullptr;
  engine::Ref<Node> horns;  // on sale, until he has endless ones
  engine::Group *ladder = nullptr, *ladderView = nullptr;
  engine::Group *week = nullptr, *weekView = nullptr;  // of daily units
  float bottom = 0;                                    // of what lies in the list
  float dailyAt = 0, medalsAt = 0, resourcesAt = 0;
};

}
