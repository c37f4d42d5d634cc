#pragma once
#include "player/offers.h"
#include "player/player.h"
#include "shop/checkout.h"

namespace shop {

// Codes that bring a prize. The server makes them: for this player now and then, and for whoever runs it to
// hand out. Typed in, a code becomes active; when its condition is met, the player closes it and has the
// prize.
class Promoter : public engine::Owner {
 public:
  Promoter(engine::App&, kit::Context&, Checkout&);

  // Asks for the code that is due, if one is. `issued` gets its row.
  void generateNewCode(std::function<void(int promo)> issued);

  enum Answer {
    done,
    refused,     // unknown, used or expired
    usedOnce,    // of this kind a player may use only one
    unanswered,  // nothing has changed; it may be tried again
  };
  using Done = std::function<void(Answer)>;  // always called, in a later frame
  void repayCode(const std::string& number, Done);
  void closeCode(const std::string& number, Done);

 private:
  void activate(const std::string& number, Done);
  bool givePrize(const player::Promo&);
  void setStatus(const std::string& number, int status);
  void answer(const Done&, Answer);
  kit::Context& context;
  player::Player& player;
  Checkout& checkout;
};

// What the server is asked for.
struct CodeKind {
  const char* prefix;
  int target, prize, number;
  player::Time time;  // 0: no limit
};
const CodeKind* dueCode(const player::Player&);  // none: not now

store::GoodsList prizeGoods(const player::Player&, const player::Promo&);  // premium time is none

// Of a code that waits for a purchase: has there been one?
bool isTargetMet(const player::Player&, const player::Promo&);

}
