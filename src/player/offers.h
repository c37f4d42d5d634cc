// What the player is offered: special offers, products, promo codes and the daily bonus.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "player/offer.h"
#include "player/player_module.h"
#include "store/columns.h"
#include "store/table.h"

namespace player {

struct SpecialOffer {  // all rows except the newest are offers that have ended
  int id = 0;
  int offer_id = 0;
  Time time_start = 0, time_end = 0;
  int used = 0;  // number of purchases
  COLUMNS("special_offers", offer_id, time_start, time_end, used)
};
struct Promo {
  int id = 0;
  std::string number;  // the promo code
  enum { expired = 0, fresh = 1, active = 2, closed = 3 };
  int status = fresh;
  int target_dict_id = 0, prize_dict_id = 0, prize_number = 0;
  Time date = 0, time = 0;
  int progress = 0;
  COLUMNS("promo", number, status, target_dict_id, prize_dict_id, prize_number, date, time, progress)
};

class Offers : PlayerModule {
 public:
  Offers(Player&, store::Store&);

  store::Table<SpecialOffer> special_offers;
  store::Table<Promo> promo;

  int addNextSpecialOffer();  // returns the id of the new row; 0: none was added
  std::optional<Offer> getCurrentSpecialOffer() const;
  bool isForSale(const Offer&) const;
  // The offer that the base shows now. When an offer has ended, this also chooses the next one, which usually
  // starts later.
  std::optional<Offer> chooseOffer();
  std::vector<const dict::Product*> getProducts(std::string_view tag) const;
  const dict::Product* getProduct(std::string_view name) const;
  GoodsList goodsOf(const dict::Product&) const;
  bool isOfOneCountry(const store::dict::Product&) const;  // all its units belong to one country
  // The product's key in the app store. While the player has premium, products with the tag "units_shop" have
  // a cheaper key, which ends with CHEAPER_ENDING.
  static constexpr const char* CHEAPER_ENDING = "disco";
  std::string purchaseKey(const dict::Product&) const;
  // The player's purchases with real money: 0 for none, 1 for up to three, 2 for more.
  std::size_t purchaseTier() const;
  // Call it after a purchase with real money. Of the active promo codes that require such a purchase, it marks
  // the oldest as fulfilled. Returns false if saving fails.
  [[nodiscard]] bool fulfilPromoCode();
  struct DailyBonus {
    int day = 1;  // number of the next bonus: 1 to 70, then 1 again
    bool isActive = false;
    std::int64_t timeLeft = 0;
  };
  DailyBonus getDailyBonusStatus() const;

 private:
  // Starts an offer of this type, or returns the running one. After its end, the same type starts again only if
  // the game has shown another type in between.
  std::optional<Offer> startOffer(int type, Time duration, const dict::Product*);
  std::vector<const dict::General*> successorsOf(const dict::General& leaving) const;
  std::optional<Offer> offerSuccessor(const dict::General& leaving,
                                      const std::vector<const dict::General*>& successors);
  std::optional<Offer> offerReadyArmy();
};

Price priceOf(const dict::Product&);  // only for products that cost medals or gold

}
