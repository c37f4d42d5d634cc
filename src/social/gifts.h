// The windows to buy, send and receive gifts between players.
#pragma once
#include "kit/card.h"
#include "kit/input_box.h"
#include "kit/pane.h"
#include "kit/payments.h"
#include "kit/window.h"
#include "social/gift_rules.h"

namespace social {

// Sells a gift as a product of the app store, and opens the windows for gifts. The requests that send or take a gift
// belong to this service, so their answers arrive even if the player has closed the window.
class Gifts : public engine::Owner {
 public:
  Gifts(engine::App&, kit::Context&, kit::Payments&);
  kit::Payments& payments;

 private:
  // Takes a friend's gift only when its window can open. If the player leaves the base before, the gift waits for
  // the next visit.
  void fetch(engine::Group& view);
  // The player gets the gift as soon as the server confirms it. If they have left the base meanwhile, they see it
  // when they are back.
  void take(const api::CheckPresents::Present&);
  kit::Context& context;
};

// The player buys a gift and sends it to a friend. Shown as a page of the units shop, or as a window.
class SendGiftWindow : public kit::Window {
 public:
  SendGiftWindow(engine::Parent, kit::Context&, Gifts&, bool isEmbedded);

 private:
  void rebuild();
  void addChoice(), addSending();
  void addSelector(std::size_t part, kit::Pane column);
  void chooseNext(std::size_t part, int step);
  void setWaiting(bool);
  void buy(), send();
  void showSent(const std::string& receiver);

  Gifts& gifts;
  Gift gift;
  engine::Group* view;
  std::array<engine::Group*, std::size(CHOICES)> cards{};  // of `gift`, while the player chooses
  kit::InputBox* name = nullptr;
  engine::Group* cover = nullptr;  // covers the window during a payment or a request to the server
};

// Shows a gift that was already credited: its sender, and its cards, which come out of a golden box.
class ReceivedGiftWindow : public kit::Window {
 public:
  ReceivedGiftWindow(engine::Parent, kit::Context&, const api::CheckPresents::Present&);

 private:
  engine::Group& addBack(engine::Group& back, kit::Card::Props::Kind);
};

}
