#include "shop/promo.h"

#include "api/goods.h"
#include "api/server.h"
#include "core/edition.h"
#include "player/offers.h"
#include "player/player.h"
#include "player/wallet.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace shop {

using player::Player, player::Promo, store::Goods, store::dict::PromoTarget;

using Prize = store::dict::PromoPrizeType;

namespace {

constexpr player::Time MONTH = 30 * core::DAY;
constexpr int FIRST_BATTLES = 30;  // online battles before the first monthly code

// The first two numbers are the dictionary ids of the condition and the prize.
constexpr CodeKind MONTHLY{"YUB", 1, 1, 30, MONTH}, WELCOME{"REG", 3, 3, 5, 0};

int targetType(const player::Player& player, const Promo& code) {
  return player.dict.promo_targets[code.target_dict_id].type;
}
int prizeType(const player::Player& player, const Promo& code) {
  return player.dict.promo_prize_type[code.prize_dict_id].type;
}

}

const CodeKind* dueCode(const player::Player& player) {
  const Promo* newest = nullptr;
  bool isWelcomed = false;
  for (const Promo& code : player.offers.promo) {
    const int target = targetType(player, code), prize = prizeType(player, code);
    if (target == PromoTarget::purchase && prize == Prize::premiumDays &&
        (!newest || code.date > newest->date))
      newest = &code;
    isWelcomed = isWelcomed || (target == PromoTarget::oncePerPlayer && prize == Prize::medals);
  }
  if (player.offers.promo.empty() && player.getSetting("online_battles") >= FIRST_BATTLES) return &MONTHLY;
  if (newest && player.now() - newest->date >= MONTH) return &MONTHLY;
  return player.edition.party != core::SOVIETS && !isWelcomed ? &WELCOME : nullptr;
}

bool isTargetMet(const player::Player& player, const Promo& code) {
  return targetType(player, code) != PromoTarget::purchase || code.progress == 100;
}

Promoter::Promoter(engine::App& app, kit::Context& context, Checkout& checkout)
    : Owner(app), context(context), player(context.player), checkout(checkout) {
  std::vector<Promo> changed;
  for (Promo code : player.offers.promo) {
    const bool isOver = code.time > 0 && code.date + code.time < player.now();
    if (isOver ? code.status != Promo::fresh && code.status != Promo::active : code.status != Promo::expired)
      continue;
    code.status = isOver ? Promo::expired : Promo::fresh;  // fresh again if the clock was wrong before
    changed.push_back(code);
  }
  std::ignore = player.offers.promo.updateAll(std::move(changed));  // if this fails, the next start does it
}

void Promoter::tell(const Done& done, Answer answer) {
  if (done) after(0, [done, answer] { done(answer); });
}

void Promoter::setStatus(const std::string& number, int status) {
  if (const Promo* code = player.offers.promo.find(&Promo::number, number))
    std::ignore = player.offers.promo.update(code->id, [&](Promo& row) { row.status = status; });
}

void Promoter::requestCode(std::function<void(int)> issued) {
  const CodeKind* kind = dueCode(player);
  if (!kind) return;
  const api::GenPromo request{.target = kind->target,
                              .status = Promo::fresh,
                              .prefix = std::string(kind->prefix),
                              .prize = kind->prize,
                              .amount = kind->amount,
                              .time = kind->time};
  context.server.ask(*this, request,
                     [this, kind, issued = std::move(issued)](const api::Result<api::GenPromo>& made) {
                       // An earlier request may have brought the code already.
                       if (!made || made->code.empty() || dueCode(player) != kind) return;
                       const Promo code{.number = made->code,
                                        .target_dict_id = kind->target,
                                        .prize_dict_id = kind->prize,
                                        .prize_number = kind->amount,
                                        .date = made->date,
                                        .time = kind->time};
                       if (const int id = player.offers.promo.add(code); id && issued) issued(id);
                     });
}

void Promoter::activateCode(const std::string& number, Done done) {
  const Promo* own = player.offers.promo.find(&Promo::number, number);
  if (own && own->status != Promo::fresh) return tell(done, refused);
  context.server.ask(*this, api::CheckPromo{number},
                     [this, number, done](const api::Result<api::CheckPromo>& known) {
                       if (!known) return done(unanswered);
                       Promo code{.number = number,
                                  .target_dict_id = known->target,
                                  .prize_dict_id = known->prize,
                                  .prize_number = known->amount,
                                  .date = known->date};
                       player::Time end = known->end;
                       if (!known->exists || known->status > Promo::fresh) {
                         setStatus(number, Promo::closed);
                         return done(refused);
                       }
                       if (!player.dict.promo_targets.find(code.target_dict_id) ||
                           !player.dict.promo_prize_type.find(code.prize_dict_id))
                         return done(refused);  // the code needs a later version of the game
                       if (targetType(player, code) == PromoTarget::oncePerPlayer)
                         for (const Promo& used : player.offers.promo)
                           if (targetType(player, used) == PromoTarget::oncePerPlayer &&
                               (used.status == Promo::active || used.status == Promo::closed)) {
                             setStatus(number, Promo::closed);
                             return done(usedOnce);
                           }

                       if (end == code.date) end = code.date + MONTH;
                       code.time = end - code.date;
                       if (const Promo* row = player.offers.promo.find(&Promo::number, number)) code = *row;
                       if (code.time != 0 && code.date + code.time < player.now()) return done(refused);
                       activate(code, done);
                     });
}

void Promoter::activate(const Promo& code, Done done) {
  const api::UpdatePromo request{code.number, api::UpdatePromo::active};
  context.server.ask(*this, request, [this, code, done](const api::Result<api::UpdatePromo>& answer) {
    if (!answer) return done(unanswered);
    // Saves another player's code only if the server accepts it. If that player was faster, the refused code
    // would count as used, and this player couldn't use their own code of that kind.
    if (answer->isValid && !code.id && !player.offers.promo.add(code)) return done(unanswered);
    setStatus(code.number, answer->isValid ? Promo::active : Promo::closed);
    done(answer->isValid ? Answer::accepted : refused);
  });
}

void Promoter::takePrize(const std::string& number, Done done) {
  const Promo* own = player.offers.promo.find(&Promo::number, number);
  if (!own || own->status != Promo::active || !isTargetMet(player, *own)) return tell(done, refused);
  const api::UpdatePromo request{number, api::UpdatePromo::closed};
  context.server.ask(*this, request, [this, number, done](const api::Result<api::UpdatePromo>& answer) {
    const Promo* code = player.offers.promo.find(&Promo::number, number);
    if (!answer || !code || code->status != Promo::active) return done(unanswered);
    if (!answer->isValid) {
      setStatus(number, Promo::closed);
      return done(refused);
    }
    const Promo prize = *code;
    const bool isGiven = player.transaction([&] {
      return givePrize(prize) &&
             player.offers.promo.update(prize.id, [](Promo& row) { row.status = Promo::closed; });
    });
    done(isGiven ? Answer::accepted : unanswered);
  });
}

bool Promoter::givePrize(const Promo& code) {
  if (player.dict.promo_prize_type[code.prize_dict_id].type == Prize::premiumDays) {
    checkout.orderPremium(code.prize_number, code.number);
    return true;
  }
  return player.wallet.credit(prizeGoods(player, code), [&] { return player.requestBackup(); });
}

store::GoodsList prizeGoods(const player::Player& player, const Promo& code) {
  const Prize& prize = player.dict.promo_prize_type[code.prize_dict_id];
  const int count = code.prize_number;
  switch (prize.type) {
    case Prize::coins:
      return {{Goods::balance, count}};
    case Prize::medals:
      return {{Goods::badges, count}};
    case Prize::steel:
      return {{Goods::steel, count}};
    case Prize::soldiers:
      return {{Goods::soldiers, count}};
    case Prize::general:
      return {store::generalFor(count, prize.dict_id)};
    case Prize::units:
      return {{Goods::unit, count, prize.dict_id}};
    case Prize::horns:
      return {{Goods::horns, count}};
    default:
      return {};
  }
}

}
