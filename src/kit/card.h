// The card of one prize or product.
#pragma once
#include "kit/icon.h"
#include "kit/text.h"
#include "store/goods.h"

namespace kit {

class Card : public Group {
 public:
  struct Props {
    enum Kind { resource, unit, gadget, building, general, reward, other } kind = resource;
    store::Currency currency = store::Currency::balance;  // for Kind resource
    int dict_id = 0;                                      // for all other kinds: id in the dictionary
    std::optional<int> num;                               // unset: no amount is shown
    bool isSpecial = false;                               // for generals: a golden wreath around the portrait
    // If the kind is `other`: what the prize is, such as research or land.
    store::Goods::Kind goods = store::Goods::research;
  };
  Card(Parent, Context&, Props);
  Card(Parent, Context&, const store::Goods&);

  static Props propsOf(const store::Goods&);

  const Props props;
  void pulseAmount();  // from now on, the number on a resource card pulses

  // The scale at which cards of different kinds look equally large.
  static float evenScale(Props::Kind);

 private:
  void drawResource(), drawUnit(Context&), drawGadget(Context&), drawBuilding(Context&),
      drawGeneral(Context&), drawReward(Context&), drawOther(Context&);
  Label* amount = nullptr;
};

}
