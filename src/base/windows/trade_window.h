// Orders several units of one kind, or sells them for half their price.
#pragma once
#include "kit/window.h"

namespace base {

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
