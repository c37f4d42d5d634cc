// Promo codes. Some are created for this player from time to time, others are given away by the operator. The
// player types in a code, meets its condition and takes the prize.
#pragma once
#include "player/offers.h"
#include "player/player.h"
#include "shop/checkout.h"

namespace shop {

class Promoter : public engine::Owner {
 public:
  Promoter(engine::App&, kit::Context&, Checkout&);

  // If a new code is due, requests it from the server and saves it. Then `issued` gets the id of its row.
  void requestCode(std::function<void(int promo)> issued);

  enum Answer {
    accepted,
    refused,     // the code is unknown, used or expired, or its condition isn't met
    usedOnce,    // each player can use only one code of this kind, and this player has used another
    unanswered,  // the server didn't answer, or saving failed; the player may try again
  };
  using Done = std::function<void(Answer)>;            // always called, in a later frame
  void activateCode(const std::string& number, Done);  // activates the code; its prize comes with takePrize()
  void takePrize(const std::string& number, Done);     // gives the prize if the code's condition is met

 private:
  void activate(const player::Promo&, Done);
  bool givePrize(const player::Promo&);
  void setStatus(const std::string& number, int status);
  void tell(const Done&, Answer);
  kit::Context& context;
  player::Player& player;
  Checkout& checkout;
};

// A kind of code that the game requests from the server.
struct CodeKind {
  const char* prefix;
  int target, prize, amount;
  player::Time time;  // seconds for which the code is valid; 0: no limit
};
const CodeKind* dueCode(const player::Player&);  // null: none is due

// Empty if the prize is premium time.
store::GoodsList prizeGoods(const player::Player&, const player::Promo&);

// Whether the player has met the condition of the code. Also true for codes without a condition.
bool isTargetMet(const player::Player&, const player::Promo&);

}
