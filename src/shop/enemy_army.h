// Sells the army of the last online opponent, with its gadgets, and a general for some days. The player can buy
// these amounts, or three or five times as much. The base offers this after three defeats in online battles.
#pragma once
#include "shop/shop_widgets.h"

namespace shop {

struct EnemyArmy {
  store::GoodsList goods;  // units and gadgets of one army, and a general for DAYS days
  static constexpr int DAYS = 3;
  store::GoodsList times(int factor) const;
};
// Reads the army that was stored when the last online battle began. Empty: there is none.
std::optional<EnemyArmy> readEnemyArmy(player::Player&);

class EnemyArmyWindow : public kit::Popup {
 public:
  EnemyArmyWindow(engine::Parent, kit::Context&, kit::Payments&, EnemyArmy);

 private:
  void rebuild();
  void buy();
  kit::Payments& payments;
  const EnemyArmy army;
  int factor;
  engine::Group* content;
};

void addEnemyArmyWindow(kit::Context&, kit::Payments&);

}
