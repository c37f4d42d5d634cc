#include "net/deliveries.h"

#include <nlohmann/json.hpp>

#include "api/goods.h"
#include "player/device_data.h"
#include "player/wallet.h"
#include "store/dictionary.h"

namespace net {

using nlohmann::json;
using store::Goods;

namespace {

constexpr int MOST_MONEY = 1'000'000'000, MOST_COPIES = 1'000, MOST_HOURS = 24 * 365 * 10;

constexpr std::pair<const char*, Goods::Kind> AMOUNTS[] = {{"badges", Goods::badges},
                                                           {"balance", Goods::balance},
                                                           {"steel", Goods::steel},
                                                           {"soldiers", Goods::soldiers},
                                                           {"horns", Goods::horns}};

struct Delivery {
  std::array<int, std::size(AMOUNTS)> amounts{};
  std::string hash;
  std::vector<int> units, gadgets, packs;
  int copies = 0;   // of each unit
  int railway = 0;  // 1: the railway gets its second track
  int general = 0, hours = 0;
  std::int64_t parcel = 0;
};
void fields(api::Fields& f, Delivery& d) {
  for (std::size_t i = 0; i < d.amounts.size(); ++i)
    f(AMOUNTS[i].first, d.amounts[i], -MOST_MONEY, MOST_MONEY);
  f("hash", d.hash)("units", d.units);
  if (!d.units.empty()) f("units_multiplier", d.copies, 1, MOST_COPIES);
  f("general_id", d.general)("general_hours", d.hours, 0, MOST_HOURS);
  f.maybe("gadgets", d.gadgets).maybe("mission_packs", d.packs);
  f.maybe("railway", d.railway).maybe("parcel", d.parcel, 0);
}

// The text for deliveryHash(): the amounts as the server wrote them, and the number of the parcel.
std::string signedPart(const json& answer, const Delivery& delivery) {
  std::string text;
  for (const auto& [name, kind] : AMOUNTS) {
    const json& written = answer[name];
    text += written.is_string() ? written.get<std::string>() : written.dump();
  }
  return delivery.parcel ? text + ' ' + std::to_string(delivery.parcel) : text;
}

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

Deliveries::Deliveries(api::Gateway& gateway, Connection& connection)
    : Owner(connection.app()), gateway(gateway), connection(connection), player(connection.player) {}

// Leaves out goods that this version of the game doesn't know. Returns false if the parcel was credited
// before, and nullopt if the goods couldn't be stored.
std::optional<bool> Deliveries::credit(std::int64_t parcel, store::GoodsList goods) {
  std::erase_if(goods, [this](const Goods& item) {
    if (player.wallet.isValid(item)) return false;
    connection.logFailure(
        "parcel", "holds unknown goods: kind " + std::to_string(item.kind) + ", " + std::to_string(item.id));
    return true;
  });
  bool isNew = true;
  const auto result =
      player.wallet.credit(goods, [&] { return isNew = player.deviceData.takeParcel(parcel); });
  return result || !isNew ? std::optional(isNew) : std::nullopt;
}

void Deliveries::checkDelivery(Done done) {
  const Owners owners{player.getSetting("id"), player.getSetting("gc"), player.getSetting("gp")};
  const auto read = [this, owners, done = std::move(done)](const Connection::Answer& answer) {
    const json& body = answer.body;
    Outcome outcome = answer.outcome;
    if (outcome == Outcome::failed) {
      connection.logFailure("delivery", answer.problem);
    } else if (outcome == Outcome::value && !body.empty()) {  // the body is empty if there is no delivery
      Delivery delivery;
      const auto isOurs = [&] {
        return delivery.hash ==
                   deliveryHash(connection.access.deliveryKey, signedPart(body, delivery), owners) ||
               (!connection.access.deliveryOverride.empty() &&
                delivery.hash == connection.access.deliveryOverride);
      };
      if (const std::string problem = api::read(body, delivery); !problem.empty())
        outcome = connection.logFailure("delivery", problem);
      else if (!isOurs())
        outcome = connection.logFailure("delivery", "has a wrong digest");
      else if (!credit(delivery.parcel, contentOf(delivery, player.dict)))
        outcome = connection.logFailure("delivery", "can't be stored");
    }
    if (done) done(outcome);
  };
  connection.post({.path = DELIVERY,
                   .agent = Connection::STARTING,
                   .form = Form(connection.profileFields()).add("gc", owners.gc).add("gp", owners.gp),
                   .done = read});
}

void Deliveries::checkGifts(std::function<void(const Gift&)> received) {
  gateway.ask(*this, api::CheckGifts{},
              [this, received = std::move(received)](const api::Result<api::CheckGifts>& list) {
                if (!list || list->empty()) return;
                const api::CheckGifts::Gift& gift = list->front();
                const auto taken = credit(gift.parcel, {{Goods::buildingParts, gift.parts, gift.building}});
                if (!taken)
                  connection.logFailure("checkGifts", "can't be stored");
                else if (*taken && received && player.dict.buildings.find(gift.building))
                  received({gift.building, gift.parts, gift.text});
              });
}

}
