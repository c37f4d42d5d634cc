// The card of one prize or product.
#pragma once
#include "kit/icon.h"
#include "kit/text.h"
#include "store/goods.h"

namespace kit {

class Card : public Group {
 public:
  struct Props {
    enum Kind { resource, unit, gadget, building, general, reward, thing } kind = resource;
    store::Currency currency = store::Currency::balance;  // for Kind resource
    int dict_id = 0;                                      // for all other kinds: id in the dictionary
    std::optional<int> num;                               // unset: no amount is shown
    bool isSpecial = false;                               // for generals: a golden wreath around the portrait
    // If the kind is `thing`: what the prize is, such as research or land.
    store::Goods::Kind goods = store::Goods::research;
  };
  Card(Parent, Context&, Props);
  Card(Parent, Context&, const store::Goods&);

  static Props propsOf(const store::Goods&);

  const Props props;
  void animate();  // from now on, the number on a resource card pulses

  // The scale at which cards of different kinds look equally large.
  static float evenScale(Props::Kind);

 private:
  void resource(), unit(Context&), gadget(Context&), building(Context&), general(Context&), reward(Context&),
      thing(Context&);
  engine::Picture* background(std::string_view name, Vec size);
  engine::Picture* bg = nullptr;
  TextShadow* amount = nullptr;
};

}
