// Goods that the server holds for the player. They are credited here, whole or not at all.
#include <nlohmann/json.hpp>

#include "api/goods.h"
#include "net/client.h"
#include "player/device.h"
#include "player/wallet.h"
#include "store/dictionary.h"

namespace net {

using nlohmann::json;
using store::Goods;

namespace {

constexpr int MOST_MONEY = 1'000'000'000, MOST_COPIES = 1'000, MOST_HOURS = 24 * 365 * 10;

// The order counts twice: it links each name to its place in Delivery::amounts, and signedPart()
// joins the amounts in this order.
constexpr std::pair<const char*, Goods::Kind> AMOUNTS[] = {{"badges", Goods::badges},
                                                           {"balance", Goods::balance},
                                                           {"steel", Goods::steel},
                                                           {"soldiers", Goods::soldiers},
                                                           {"horns", Goods::horns}};

struct Delivery {
  std::array<int, std::size(AMOUNTS)> amounts{};
  std::string hash;
  std::vector<int> units, gadgets, packs;
  int copies = 0, railway = 0, general = 0, hours = 0;  // of each unit; 1: the second track; his service
  std::int64_t parcel = 0;                              // its number
};
// Checks the ranges while reading; amounts may be negative. The units must be read before
// units_multiplier, which is expected only if there are units.
void fields(api::Fields& f, Delivery& d) {
  for (std::size_t i = 0; i < d.amounts.size(); ++i)
    f(AMOUNTS[i].first, d.amounts[i], -MOST_MONEY, MOST_MONEY);
  f("hash", d.hash)("units", d.units);
  if (!d.units.empty()) f("units_multiplier", d.copies, 1, MOST_COPIES);
  f("general_id", d.general)("general_hours", d.hours, 0, MOST_HOURS);
  f.maybe("gadgets", d.gadgets).maybe("mission_packs", d.packs);
  f.maybe("railway", d.railway).maybe("parcel", d.parcel, 0);
}

// What the digest covers: the amounts as they were written, and the number.
std::string signedPart(const json& answer, const Delivery& delivery) {
  // Amounts written as 5, 0, "10", 0 and 0 with parcel 42 give "501000 42"; for parcel 0, the
  // space and the number are left out. The texts come from the answer itself, so it must have
  // passed api::read(), which finds missing amounts.
  std::string text;
  for (const auto& [name, kind] : AMOUNTS) {
    const json& written = answer[name];
    text += written.is_string() ? written.get<std::string>() : written.dump();
  }
  return delivery.parcel ? text + ' ' + std::to_string(delivery.parcel) : text;
}

// Amounts of 0 are left out. A gadget that the dictionary doesn't have stays in the list with a
// count of 0, so that creditParcel() can judge it. A general needs both his id and his hours.
store::GoodsList contentOf(const Delivery& delivery, const store::Dictionary& dict) {
  store::GoodsList goods;
  for (std::size_t i = 0; i < delivery.amounts.size(); ++i)
    if (delivery.amounts[i]) goods.push_back({AMOUNTS[i].second, delivery.amounts[i]});
  for (const int unit : delivery.units) goods.push_back({Goods::unit, delivery.copies, unit});
  for (const int gadget : delivery.gadgets) {
    const auto* row = dict.gadgets.find(gadget);
    goods.push_back({Goods::gadget, row ? row->count : 0, gadget});
  }
  for (const int pack : delivery.packs) goods.push_back({Goods::missionPack, 1, pack});
  if (delivery.railway == 1) goods.push_back({Goods::secondTrack});
  if (delivery.general > 0 && delivery.hours > 0)
    goods.push_back({Goods::general, delivery.hours, delivery.general});
  return goods;
}

}

// What this game doesn't know is left out: the rest of the parcel is his all the same. False: it came before.
// Nothing: it couldn't be stored, and comes again.
std::optional<bool> Client::creditParcel(std::int64_t parcel, store::GoodsList goods) {
  std::erase_if(goods, [this](const Goods& one) {
    if (player.wallet.knows(one)) return false;
    wrong("parcel", "holds unknown goods: kind " + std::to_string(one.kind) + ", " + std::to_string(one.id));
    return true;
  });
  // settle() runs the callback as part of the transaction, so the parcel's number and the goods
  // are stored together. A receipt gives true. Without one, isNew decides: if takeParcel() refused
  // the number, the result is false; if isNew is still true, the storing failed, and the result is
  // empty.
  bool isNew = true;
  const auto receipt =
      player.wallet.settle({.goods = goods}, [&] { return isNew = player.device.takeParcel(parcel); });
  return receipt || !isNew ? std::optional(isNew) : std::nullopt;
}

void Client::checkDelivery(Done done) {
  // Read once and captured, so that the digest is checked with the same ids that were sent, even
  // if the settings change before the answer comes.
  const Owners owners{player.getSetting("id"), player.getSetting("gc"), player.getSetting("gp")};
  const auto read = [this, owners, done = std::move(done)](const RawAnswer& answer, bool) {
    Outcome outcome = answer.outcome;
    if (outcome == Outcome::failed) {
      wrong("delivery", answer.body.get<std::string>());
    } else if (outcome == Outcome::value && !answer.body.empty()) {  // "[]" and "{}": nothing waits
      Delivery delivery;
      const auto isOurs = [&] {
        return delivery.hash == deliveryHash(access.deliveryKey, signedPart(answer.body, delivery), owners) ||
               (!access.deliveryOverride.empty() && delivery.hash == access.deliveryOverride);
      };
      // The order matters: isOurs() needs the fields that api::read() fills, and nothing may be
      // credited before the digest fits. A parcel that came before is no error here, because
      // creditParcel() then returns an optional that holds false.
      if (const std::string problem = api::read(answer.body, delivery); !problem.empty())
        outcome = wrong("delivery", problem);
      else if (!isOurs())
        outcome = wrong("delivery", "has a wrong digest");
      else if (!creditParcel(delivery.parcel, contentOf(delivery, player.dict)))
        outcome = wrong("delivery", "can't be stored");
    }
    if (done) done(outcome);
  };
  post(std::make_shared<Post>(Post{.path = DELIVERY,
                                   .agent = STARTING,
                                   .form = Form(authString()).add("gc", owners.gc).add("gp", owners.gp),
                                   .done = read}));
}

// Takes only the first gift of the list at each call. `received` hears of it after the parts are
// stored, and only if the gift is new and its building is in the dictionary; so a gift that comes
// twice shows its message once.
void Client::checkGifts(std::function<void(const Gift&)> received) {
  ask(*this, api::CheckGifts{},
      [this, received = std::move(received)](const api::Result<api::CheckGifts>& list) {
        if (!list || list->empty()) return;
        const api::CheckGifts::Gift& gift = list->front();
        const auto taken = creditParcel(gift.parcel, {{Goods::buildingParts, gift.parts, gift.building}});
        if (!taken)
          wrong("checkGifts", "can't be stored");
        else if (*taken && received && player.dict.buildings.find(gift.building))
          received({gift.building, gift.text});
      });
}

}
