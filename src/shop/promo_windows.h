#pragma once
#include "engine/widgets.h"
#include "kit/input_box.h"
#include "kit/window.h"
#include "player/offers.h"
#include "shop/promo.h"

namespace shop {

// A new code: what it brings, how long it is good, and how to use it.
class PromoTicketWindow : public kit::Window {
 public:
  PromoTicketWindow(engine::Parent, kit::Context&, const player::Promo&);

 private:
  void addSteps(const player::Promo&);
};

// Where codes are typed in and prizes are taken. 856 × 536, its origin in the middle.
class PromoCodesView : public engine::Group {
 public:
  PromoCodesView(engine::Parent, kit::Context&, Promoter&);

 private:
  struct Codes {  // one of the two lists, with what lies in it
    engine::ListView* view = nullptr;
    std::vector<std::string> numbers = {};
    float pitch = 0;
    engine::Group* cover = nullptr;  // while an answer is awaited
    engine::Node* none = nullptr;    // says that there are none
  };
  using Draw = void (PromoCodesView::*)(engine::Group&, const player::Promo&);
  void addInput();
  void addList(Codes&, int status, const char* heading, engine::Vec at, engine::Vec size, Draw);
  void drawActive(engine::Group&, const player::Promo&);
  void drawNew(engine::Group&, const player::Promo&);
  void leave(Codes&, const std::string& number);
  void lock(Codes&, bool);
  void repay();
  void take(const std::string& number);
  void complain(Promoter::Answer);

  kit::Context& context;
  Promoter& promoter;
  kit::InputBox* input = nullptr;
  kit::Button* use = nullptr;
  Codes active, fresh;
};

}
