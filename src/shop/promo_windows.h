// The window for a new promo code, and the page of the settings where the player uses promo codes.
#pragma once
#include "engine/widgets.h"
#include "kit/input_box.h"
#include "kit/window.h"
#include "player/offers.h"
#include "shop/promo.h"

namespace shop {

class PromoTicketWindow : public kit::Window {
 public:
  PromoTicketWindow(engine::Parent, kit::Context&, const player::Promo&);

 private:
  void addSteps(const player::Promo&);
};

// The page of the settings where the player types in promo codes and takes their prizes. Its size is 856 × 536.
class PromoCodesView : public engine::Group {
 public:
  PromoCodesView(engine::Parent, kit::Context&, Promoter&);

 private:
  struct Codes {  // one of the two lists: active codes or new ones
    engine::ListView* view = nullptr;
    std::vector<std::string> numbers = {};
    float pitch = 0;
    engine::Group* cover = nullptr;     // covers the list while the server is asked
    engine::Node* emptyText = nullptr;  // the words for an empty list
  };
  using Draw = void (PromoCodesView::*)(engine::Group&, const player::Promo&);
  void addInput();
  void addList(Codes&, int status, const char* heading, engine::Vec at, engine::Vec size, Draw);
  void drawActive(engine::Group&, const player::Promo&);
  void drawNew(engine::Group&, const player::Promo&);
  void removeCode(Codes&, const std::string& number);
  void lock(Codes&, bool);
  void activate();
  void take(const std::string& number);
  void showRefusal(Promoter::Answer);

  kit::Context& context;
  Promoter& promoter;
  kit::InputBox* input = nullptr;
  kit::Button* useButton = nullptr;
  Codes active, fresh;
};

}
