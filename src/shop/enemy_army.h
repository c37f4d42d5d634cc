#pragma once
#include "shop/shop_widgets.h"

namespace shop {

// The army of the last online opponent, with his general for some days and his gadgets: what a player who
// keeps losing may buy, once, three or five times over.
struct EnemyArmy {
  store::GoodsList goods;  // of one army; the general for DAYS
  static constexpr int DAYS = 3;
  store::GoodsList times(int rate) const;
};
// From what was kept when the last online battle began. Nothing: there is no whole army.
std::optional<EnemyArmy> readEnemyArmy(player::Player&);

class EnemyArmyWindow : public kit::Popup {
 public:
  EnemyArmyWindow(engine::Parent, kit::Context&, kit::Payments&, EnemyArmy);

 private:
  void draw();
  void buy();
  kit::Payments& payments;
  const EnemyArmy army;
  int rate;
  engine::Group* content;
};

void addEnemyArmy(kit::Context&, kit::Payments&);

}
