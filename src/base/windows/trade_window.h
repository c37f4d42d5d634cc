#pragma once
#include "kit/window.h"

namespace base {

// Several units of one kind at once: ordered, or sold for half their price.
class TradeWindow : public kit::Popup {
 public:
  enum Deal { buy, sell };
  TradeWindow(engine::Parent, kit::Context&, Deal, int dictUnitId);

 private:
  void confirm();
  const Deal deal;
  const int unit;
  int number = 1;
};

}
