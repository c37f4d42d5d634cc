// Shop windows that each show one kind of offer. The home base opens some of them without a tap.
#pragma once
#include "kit/windows.h"
#include "player/player.h"
#include "shop/shop_widgets.h"

namespace shop {

// Sells two packs of units. For players without premium, the second pack includes premium time.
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

// Sells a second railway track. Shows how much steel and how many soldiers trains bring now, and with two
// tracks.
class RailwayOfferWindow : public SellingWindow {
 public:
  RailwayOfferWindow(Parent, kit::Context&, Checkout&);
};

// Shows the advantages of a second headquarters, which the player can build for medals.
class SecondHQWindow : public SellingWindow {
 public:
  SecondHQWindow(Parent, kit::Context&, Checkout&);
};

// Sells a pack for real money: a second headquarters and more land for the base.
class HQPackWindow : public SellingWindow {
 public:
  HQPackWindow(Parent, kit::Context&, Checkout&);
};

// Sells three packs of medals, and a building that comes with new land for the base.
class MedalsWindow : public SellingWindow {
 public:
  MedalsWindow(Parent, kit::Context&, Checkout&);
  // The tag of the packs to offer, chosen at random. Players who have bought something before don't get the
  // smallest packs.
  static const char* chooseTag(player::Player&);
};

// Sells three packs of resources, and three packs of units that are chosen at random.
class PacksWindow : public SellingWindow {
 public:
  PacksWindow(Parent, kit::Context&, Checkout&);
};

}
