// The card of one prize or product.
#pragma once
#include "kit/icon.h"
#include "kit/text.h"
#include "store/goods.h"

namespace kit {

class Card : public Group {  // its origin is the middle
 public:
  struct Props {
    enum Kind { resource, unit, gadget, building, general, reward, thing } kind = resource;
    store::Currency currency = store::Currency::balance;  // for Kind resource
    int dict_id = 0;                                      // for all other kinds: id in the dictionary
    std::optional<int> num;                               // unset: no amount is shown
    bool isSpecial = false;                               // a general from the shop, with another background
    // For Kind thing: research, land, a mission pack or a track.
    store::Goods::Kind goods = store::Goods::research;
  };
  Card(Parent, Context&, Props);
  Card(Parent, Context&, const store::Goods&);

  static Props propsOf(const store::Goods&);

  const Props props;
  void animate();  // the amount of a resource card pulses

  // A scale for cards of several kinds that lie side by side, so that they look equally large.
  static float evenScale(Props::Kind);

 private:
  void resource(), unit(Context&), gadget(Context&), building(Context&), general(Context&), reward(Context&),
      thing(Context&);
  engine::Picture* background(std::string_view name, Vec size);
  engine::Picture* bg = nullptr;
  TextShadow* amount = nullptr;
};

}
