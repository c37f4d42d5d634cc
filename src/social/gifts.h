#pragma once
#include <nlohmann/json_fwd.hpp>

#include "kit/card.h"
#include "kit/input_box.h"
#include "kit/payments.h"
#include "kit/window.h"
#include "player/player.h"

namespace social {

// What one player buys for another: a gadget, some units, a general for a few days, and a medal. He chooses
// the first three; how many there are is written in the tuning table, for both sides.
struct GiftSet {
  std::array<int, 3> ids{};  // gadget, unit, general of the dictionary
  bool isWhole() const { return ids[0] > 0 && ids[1] > 0 && ids[2] > 0; }
};
// As the player's file keeps a set that is bought and not sent yet.
nlohmann::json write(const player::Player&, const GiftSet&);
GiftSet readGiftSet(const nlohmann::json&);  // empty ids: none
std::array<kit::Card::Props, 4> cardsOf(const player::Player&, const GiftSet&);
[[nodiscard]] bool credit(player::Player&, const GiftSet&);  // parts that this game doesn't know are left out

// Chooses and buys a set, then asks for whom it is. Stands in the units shop or by itself.
class GiftsBuyWindow : public kit::Window {
 public:
  GiftsBuyWindow(engine::Parent, kit::Context&, kit::Payments&, bool isEmbedded);

 private:
  void rebuild();
  void addChoice(), addSending();
  void addSelector(int part, float x);
  void turn(int part, int step);
  void wait(bool);
  void buy(), send();

  kit::Payments& payments;
  GiftSet set;
  engine::Group* view;
  std::array<engine::Group*, 3> cards{};
  kit::InputBox* name = nullptr;
  engine::Group* cover = nullptr;  // while store or server are asked
};

// A gift that is already credited: who sent it, and its cards, dealt from a golden box.
class GiftsReceiveWindow : public kit::Window {
 public:
  struct Gift {
    GiftSet set;
    std::string sender;
    int stars = 0;
  };
  GiftsReceiveWindow(engine::Parent, kit::Context&, const Gift&);

 private:
  engine::Group& addBack(int part);
  void turned(int card);
};

// The buying and sending windows, and the way in which gifts come home.
void addGifts(kit::Context&, kit::Payments&);

}
