/*
 * Tracks purchases inside the JSON value of the setting "orders", which holds a credited and an
 * owed list. No state lives here between calls: list() turns one of the lists into a plain vector,
 * the functions work on that, and put() writes it back under its name, leaving the other members
 * alone. addCredited() moves a purchase from owed to credited, and merge() works out both lists
 * anew from a loaded backup. A receipt identifies a purchase throughout.
 */
#include "player/receipts.h"

#include <algorithm>
#include <optional>

namespace player::receipts {

namespace {

constexpr const char *CREDITED = "credited", *OWED = "owed";  // names of the lists in "orders"
constexpr std::size_t MOST_PURCHASES = 500;

// Earlier versions saved only the receipt.
json write(const Purchase& purchase) {
  // A purchase that isn't whole becomes a bare string, the form that read() accepts first, so only
  // its receipt survives saving.
  if (!purchase.isWhole()) return purchase.receipt;
  return {{"receipt", purchase.receipt}, {"key", purchase.key}, {"goods", purchase.goods}};
}

std::optional<Purchase> read(const json& saved) {
  if (saved.is_string()) return Purchase{.receipt = saved};
  Purchase purchase;
  for (const auto& [name, text] :
       {std::pair("receipt", &purchase.receipt), {"key", &purchase.key}, {"goods", &purchase.goods}}) {
    const auto found = saved.find(name);  // end() if `saved` isn't an object
    // One missing or non-text field rejects the entry; list() skips it, so the next put() drops it
    // from the setting.
    if (found == saved.end() || !found->is_string()) return {};
    *text = *found;
  }
  return purchase;
}

void dropOldest(Purchases& purchases) {
  // add() appends, so the oldest purchases are in front: of 503, the first 3 go.
  if (purchases.size() > MOST_PURCHASES) purchases.erase(purchases.begin(), purchases.end() - MOST_PURCHASES);
}

Purchases list(const json& orders, const char* name) {
  Purchases purchases;
  const auto found = orders.find(name);  // end() if `orders` isn't an object
  if (found != orders.end() && found->is_array())
    for (const json& saved : *found)
      if (auto purchase = read(saved)) purchases.push_back(std::move(*purchase));
  dropOldest(purchases);
  return purchases;
}

bool contains(const Purchases& purchases, std::string_view receipt) {
  return std::ranges::find(purchases, receipt, &Purchase::receipt) != purchases.end();
}

void add(Purchases& purchases, const Purchase& purchase) {
  // The first entry with a receipt wins, and a later one doesn't update it. merge() relies on this
  // when its sources overlap.
  if (purchase.receipt.empty() || contains(purchases, purchase.receipt)) return;
  purchases.push_back(purchase);
  dropOldest(purchases);
}

void put(json& orders, const char* name, const Purchases& purchases) {
  // The loop appends to whatever is stored under the name, so without erasing, the old entries
  // would be doubled. An empty list leaves no member at all, which list() reads as empty again.
  if (orders.is_object()) orders.erase(name);
  for (const Purchase& purchase : purchases) orders[name].push_back(write(purchase));
}

}

json ordersIn(const json& backup) {
  const auto rows = backup.find("settings");
  if (rows == backup.end()) return {};
  for (const json& row : *rows) {
    if (!row.is_object() || !row.contains("text") || row.value("var", json()) != "orders") continue;
    const json& text = row["text"];  // may already be decoded
    // A hostile document can be nested so deeply that even copying it would overflow the stack.
    const auto isKept = [](int depth, json::parse_event_t, const json&) { return depth < 4; };
    // The outer object has depth 0, the lists 1, a purchase 2 and its texts 3, so the limit just
    // fits. Malformed text doesn't throw but gives a discarded value, in which list() finds
    // nothing.
    return text.is_string() ? json::parse(text.get_ref<const std::string&>(), isKept, false) : text;
  }
  return {};
}

bool isCredited(const json& orders, std::string_view receipt) {
  return contains(list(orders, CREDITED), receipt);
}

void addCredited(json& orders, const Purchase& purchase) {
  Purchases known = list(orders, CREDITED), open = list(orders, OWED);
  add(known, purchase);
  std::erase_if(open, [&](const Purchase& other) { return other.receipt == purchase.receipt; });
  put(orders, CREDITED, known);
  put(orders, OWED, open);
}

Purchases credited(const json& orders) { return list(orders, CREDITED); }
Purchases owed(const json& orders) { return list(orders, OWED); }

json merge(json own, const json& backup, const Purchases& bought) {
  const json saved = ordersIn(backup);
  // The credited list of the backup replaces the own one. If the player bought A and B but the
  // backup credited only A, then A stays credited and B becomes owed.
  const Purchases known = list(saved, CREDITED);
  Purchases open;
  for (const Purchases& purchases : {bought, list(own, OWED), list(saved, OWED)})
    for (const Purchase& purchase : purchases)
      if (purchase.isWhole() && !contains(known, purchase.receipt)) add(open, purchase);
  put(own, CREDITED, known);
  put(own, OWED, open);
  return own;
}

}
