/*
 * Checks what the shop sells: products, special offers and promo prizes. Products are checked one
 * by one, while their names and tags are collected. Afterwards these are compared with the names
 * that windows ask for and with the number of products each tag needs. Offers are checked last,
 * together with the texts that belong to them.
 */
#include <map>
#include <set>
#include <sstream>

#include "checks.h"
#include "core/app_store_products.h"
#include "store/dictionary.h"

namespace content {

using store::dict::Product;

namespace {

// The whole key must match, so a longer key with the same beginning doesn't count.
bool isSold(const std::string& key) {
  return std::ranges::find(core::appStoreProducts(), key, &core::AppStoreProduct::key) !=
         core::appStoreProducts().end();
}

// NAMED: products that windows request by name. GROUPS: tags, and how many products must have each tag.
constexpr std::string_view NAMED =
    "box_pack pack_special pack_ultra pack_bronze pack_starter medals_4_1 medals_4_2 medals_4_3 "
    "medals_4_4 medals_4_5 medals_4_6 gold_1_1 gold_1_2 gold_1_3 gold_1_4 gold_1_5 tanksandmedals20 "
    "tanksandmedals50 tanksandmedals200 subscr7d_tanks subscr30d_tanks subscr60d_tanks missions_pack_1 "
    "prem_general ready_army subscription7d subscription30d subscription60d subscription150d "
    "subscription360d hq_and_extension_1 hq_and_extension_2 usafactory_and_extension_1 "
    "usafactory_and_extension_2 horns_and_medals_1 horns_and_medals_2 horns_and_medals_3 "
    "ress_and_building_1 ress_and_building_2 ress_and_building_3";
// The numbers are exact: a fourth product with the tag "horns" is reported just like a missing
// third.
constexpr std::pair<std::string_view, int> GROUPS[] = {
    {"medals1", 3},    {"medals2", 3},           {"medals3", 3},           {"horns", 3},
    {"units_shop", 5}, {"units_offer_disco", 3}, {"units_offer_super", 3}, {"units_offer_subscr", 3}};

void checkProduct(const Audit& audit, const Product& product) {
  const store::Dictionary& dict = audit.dict;
  const auto wrong = [&](std::string_view column, std::string_view what) {
    audit.wrong("products", product.id, column, what);
  };
  if (product.type < 1 || product.type > 3) wrong("type", "must be 1 to 3");
  // Only products for money need a store key. The others need a price above 0 instead.
  if (product.type == Product::forMoney && !isSold(product.purchase_id))
    wrong("purchase_id", "isn't in src/core/app_store_products.cpp");
  if (product.type != Product::forMoney && product.price_1 <= 0) wrong("price_1", "must be above 0");
  // The twin has the same key with "disco" at the end, so a product "x" needs "xdisco" in the
  // store list as well.
  if (product.tag == "units_shop" && !isSold(product.purchase_id + "disco"))
    wrong("purchase_id", "has no cheaper twin for premium players");
  // Ids and numbers are parallel lists, where each number belongs to the id at the same place. If
  // the lengths differ, the ids are still looked up.
  const auto pairs = [&](const std::vector<int>& ids, const std::vector<int>& numbers, const auto& rows,
                         std::string_view column) {
    if (ids.size() != numbers.size()) wrong(column, "needs as many numbers as ids");
    for (const int id : ids) audit.refers("products", product.id, column, id, rows);
  };
  pairs(product.units_id, product.units_num, dict.units, "units_id");
  pairs(product.gadgets_id, product.gadgets_num, dict.gadgets, "gadgets_id");
  pairs(product.buildings_id, product.buildings_num, dict.buildings, "buildings_id");
  pairs(product.generals_id, product.generals_num, dict.generals, "generals_id");
}

void checkOffers(const Audit& audit) {
  const store::Dictionary& dict = audit.dict;
  // Counts the text rows of each offer before the offers are read.
  std::map<int, int> texts;
  for (const store::dict::SpecialEventText& text : dict.special_events_translation)
    ++texts[text.special_offer_id];
  for (const store::dict::SpecialOffer& offer : dict.special_offer) {
    const auto wrong = [&](std::string_view column, std::string_view what) {
      audit.wrong("special_offer", offer.id, column, what);
    };
    if (offer.date_start.empty() != offer.date_end.empty()) wrong("date_start", "both dates or none");
    // Reports when both sides are equal: an undated offer with sort 0, or a dated one with sort 2.
    // An undated offer with sort 3 passes.
    if (offer.date_start.empty() == (offer.sort == 0))
      wrong("sort", "dated offers have 0, others their place");
    // An id of 0 means that the offer has no such thing, so it isn't looked up.
    const auto refers = [&](std::string_view column, int id, const auto& rows) {
      if (id) audit.refers("special_offer", offer.id, column, id, rows);
    };
    refers("product_id", offer.product_id, dict.products);
    refers("unit_id", offer.unit_id, dict.units);
    refers("gadget_id", offer.gadget_id, dict.gadgets);
    refers("building_id", offer.building_id, dict.buildings);
    refers("general_id", offer.general_id, dict.generals);
    // Type 8 is the event. It needs exactly one text, every other type none. An offer without
    // texts reads as 0 from the map.
    if ((offer.type == 8 ? 1 : 0) != texts[offer.id])
      wrong("type", "events, and only they, have one row of special_events_translation");
  }
  if (dict.special_offer[1].type != 1)
    audit.wrong("special_offer", 1, "type", "offer 1 repeats for ever: type 1");
}

}

void checkShop(const Audit& audit) {
  // Names and tags are views of the products' own strings, so the dictionary must stay as it is
  // while they are in use.
  std::set<std::string_view> names;
  std::map<std::string_view, int> tags;
  for (const Product& product : audit.dict.products) {
    if (!names.insert(product.name).second) audit.wrong("products", product.id, "name", "stands there twice");
    ++tags[product.tag];
    checkProduct(audit, product);
  }
  // Reads the names split at spaces. Each line of NAMED but the last must therefore end with a
  // space, or two names would join into one.
  std::istringstream needed{std::string(NAMED)};
  for (std::string name; needed >> name;)
    if (!names.contains(name)) audit.problems.table("products", "needs the product " + name);
  // A tag that no product has reads as 0 and is reported too.
  for (const auto& [tag, rows] : GROUPS)
    if (tags[tag] != rows)
      audit.problems.table("products",
                           "needs " + std::to_string(rows) + " products with the tag " + std::string(tag));
  checkOffers(audit);
  for (const store::dict::PromoPrizeType& prize : audit.dict.promo_prize_type)
    if (prize.type != prize.id) audit.wrong("promo_prize_type", prize.id, "type", "must be the id");
}

}
