// Windows that each sell one thing. The base opens them now and then.
#pragma once
#include "kit/windows.h"
#include "player/player.h"
#include "shop/shop_widgets.h"

namespace shop {

// Two packs of units of different countries. Who never had premium is offered some with the second.
class TanksOfferWindow : public SellingWindow {
 public:
  TanksOfferWindow(Parent, kit::Context&, Checkout&);
  struct Packs {
    const Product *left = nullptr, *right = nullptr;
  };
  static Packs choose(player::Player&);

 private:
  void buy(const Product&);
};

// The second track of the railway station, with what it would bring.
class RailwayOfferWindow : public SellingWindow {
 public:
  RailwayOfferWindow(Parent, kit::Context&, Checkout&);
};

// What a second headquarters is good for. It is built for medals, like any building.
class SecondHQWindow : public SellingWindow {
 public:
  SecondHQWindow(Parent, kit::Context&, Checkout&);
};

// The same for money, with land.
class AdditionalHQWindow : public SellingWindow {
 public:
  AdditionalHQWindow(Parent, kit::Context&, Checkout&);
};

// Three packs of medals and a building.
class MedalsWindow : public SellingWindow {
 public:
  MedalsWindow(Parent, kit::Context&, Checkout&);
  // Of the packs: by chance, greater ones for who has bought before.
  static const char* chooseTag(player::Player&);
};

// Three packs of resources, and three of units that change from time to time.
class PacksWindow : public SellingWindow {
 public:
  PacksWindow(Parent, kit::Context&, Checkout&);
};

}
