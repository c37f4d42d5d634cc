// Goods that the server holds for the player. They are credited here, whole or not at all.
#include <nlohmann/json.hpp>

#include "api/goods.h"
#include "net/client.h"
#include "net/reader.h"
#include "player/device.h"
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

struct Parcel {
  std::string amounts;  // as they were written, for the digest
  std::string hash;
  store::GoodsList goods;
  std::int64_t number = 0;
  std::string problem;
};

Parcel readParcel(const json& answer, const store::Dictionary& dict) {
  Parcel parcel;
  Reader reader(answer);
  for (const auto& [name, kind] : AMOUNTS) {
    int number = 0;
    reader.number(name, number, -MOST_MONEY, MOST_MONEY);
    if (!reader) break;
    const json& written = answer[name];
    parcel.amounts += written.is_string() ? written.get<std::string>() : written.dump();
    if (number) parcel.goods.push_back({kind, number});
  }

  std::vector<int> units, gadgets, packs;
  int copies = 0, railway = 0, general = 0, hours = 0;
  reader.text("hash", parcel.hash).numbers("units", units);
  if (!units.empty()) reader.number("units_multiplier", copies, 1, MOST_COPIES);
  reader.number("general_id", general).number("general_hours", hours, 0, MOST_HOURS);
  reader.optional().numbers("gadgets", gadgets).numbers("mission_packs", packs).number("railway", railway);
  if (reader.number("parcel", parcel.number, 0); parcel.number)
    parcel.amounts += ' ' + std::to_string(parcel.number);

  for (const int unit : units) parcel.goods.push_back({Goods::unit, copies, unit});
  for (const int gadget : gadgets) {
    const auto* row = dict.gadgets.find(gadget);
    parcel.goods.push_back({Goods::gadget, row ? row->count : 0, gadget});
  }
  for (const int pack : packs) parcel.goods.push_back({Goods::missionPack, 1, pack});
  if (railway == 1) parcel.goods.push_back({Goods::secondTrack});
  if (general > 0 && hours > 0) parcel.goods.push_back({Goods::general, hours, general});
  parcel.problem = reader.problem();
  return parcel;
}

}

// What this game doesn't know is left out: the rest of the parcel is his all the same. False: it came before.
// Nothing: it couldn't be stored, and comes again.
std::optional<bool> Client::take(std::int64_t parcel, store::GoodsList goods) {
  std::erase_if(goods, [this](const Goods& one) {
    if (player.wallet.knows(one)) return false;
    wrong("parcel", "holds unknown goods: kind " + std::to_string(one.kind) + ", " + std::to_string(one.id));
    return true;
  });
  bool isNew = true;
  const auto receipt =
      player.wallet.settle({.goods = goods}, [&] { return isNew = player.device.takeParcel(parcel); });
  return receipt || !isNew ? std::optional(isNew) : std::nullopt;
}

void Client::checkDelivery(Done done) {
  const Owners owners{player.getSetting("id"), player.getSetting("gc"), player.getSetting("gp")};
  const auto read = [this, owners, done = std::move(done)](const Came& answer, bool) {
    Outcome outcome = answer.outcome;
    if (outcome == Outcome::failed) {
      wrong("delivery", answer.body.get<std::string>());
    } else if (outcome == Outcome::value && !answer.body.empty()) {  // "[]" and "{}": nothing waits
      const Parcel parcel = readParcel(answer.body, player.dict);
      const bool isOurs = parcel.hash == deliveryHash(access.deliveryKey, parcel.amounts, owners) ||
                          (!access.deliveryOverride.empty() && parcel.hash == access.deliveryOverride);
      if (!parcel.problem.empty())
        outcome = wrong("delivery", parcel.problem);
      else if (!isOurs)
        outcome = wrong("delivery", "has a wrong digest");
      else if (!take(parcel.number, parcel.goods))
        outcome = wrong("delivery", "can't be stored");
    }
    if (done) done(outcome);
  };
  post(std::make_shared<Post>(Post{.path = DELIVERY,
                                   .agent = STARTING,
                                   .form = Form(authString()).add("gc", owners.gc).add("gp", owners.gp),
                                   .done = read}));
}

void Client::checkGifts(std::function<void(const Gift&)> received) {
  ask(*this, api::CheckGifts{},
      [this, received = std::move(received)](const api::Result<api::CheckGifts>& list) {
        if (!list || list->empty()) return;
        const api::CheckGifts::Gift& gift = list->front();
        const auto taken = take(gift.parcel, {{Goods::buildingParts, gift.parts, gift.building}});
        if (!taken)
          wrong("checkGifts", "can't be stored");
        else if (*taken && received && player.dict.buildings.find(gift.building))
          received({gift.building, gift.text});
      });
}

}
