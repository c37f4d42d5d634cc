// The windows to buy, send and receive gifts between players.
#pragma once
#include "kit/card.h"
#include "kit/input_box.h"
#include "kit/pane.h"
#include "kit/payments.h"
#include "kit/window.h"
#include "social/gift_rules.h"

namespace social {

// The player buys a gift and sends it to a friend. Shown as a page of the units shop, or as a window.
class SendGiftWindow : public kit::Window {
 public:
  SendGiftWindow(engine::Parent, kit::Context&, kit::Payments&, bool isEmbedded);

 private:
  void rebuild();
  void addChoice(), addSending();
  void addSelector(std::size_t part, kit::Pane column);
  void chooseNext(std::size_t part, int step);
  void setWaiting(bool);
  void buy(), send();
  void showSent(const std::string& receiver);

  kit::Payments& payments;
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

// Registers the windows for gifts, and the gift as a product of the app store.
void addGiftWindows(kit::Context&, kit::Payments&);

}
