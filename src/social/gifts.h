// Gifts between players: the rules, and the windows to buy, send and receive them.
#pragma once
#include <nlohmann/json_fwd.hpp>

#include "kit/card.h"
#include "kit/input_box.h"
#include "kit/pane.h"
#include "kit/payments.h"
#include "kit/window.h"
#include "player/player.h"

namespace social {

// A gift consists of gadgets of one kind, units of one kind, a general for a few days, and an award. The
// player chooses the gadget, the unit and the general. The tuning table sets the amounts.
struct GiftSet {
  std::array<int, 3> ids{};  // dictionary ids of gadget, unit and general
  bool isWhole() const { return ids[0] > 0 && ids[1] > 0 && ids[2] > 0; }
};
// The form in which a bought gift is saved until it is sent.
nlohmann::json writeGiftSet(const player::Player&, const GiftSet&);
GiftSet readGiftSet(const nlohmann::json&);  // all ids are 0 if there is no gift
std::array<kit::Card::Props, 4> cardsOf(const player::Player&, const GiftSet&);
// Skips parts that this version of the game doesn't know.
[[nodiscard]] bool credit(player::Player&, const GiftSet&);

// The player buys a gift and sends it to a friend. Shown as a page of the units shop, or as a window.
class SendGiftWindow : public kit::Window {
 public:
  SendGiftWindow(engine::Parent, kit::Context&, kit::Payments&, bool isEmbedded);

 private:
  void rebuild();
  void addChoice(), addSending();
  void addSelector(int part, kit::Pane column);
  void chooseNext(int part, int step);
  void setWaiting(bool);
  void buy(), send();

  kit::Payments& payments;
  GiftSet set;
  engine::Group* view;
  std::array<engine::Group*, 3> cards{};
  kit::InputBox* name = nullptr;
  engine::Group* cover = nullptr;  // covers the window during a payment or a request to the server
};

// Shows a gift that was already credited: its sender, and its cards, which come out of a golden box.
class ReceivedGiftWindow : public kit::Window {
 public:
  struct Gift {
    GiftSet set;
    std::string sender;
    int stars = 0;
  };
  ReceivedGiftWindow(engine::Parent, kit::Context&, const Gift&);

 private:
  engine::Group& addBack(engine::Group& back, int part);
};

// Registers the windows for gifts, and the gift as a product of the app store.
void addGiftWindows(kit::Context&, kit::Payments&);

}
