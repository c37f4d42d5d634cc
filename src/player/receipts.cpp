#include "player/receipts.h"

#include <algorithm>
#include <array>
#include <iterator>

namespace player::receipts {

namespace {

constexpr const char *CREDITED = "credited", *OWED = "owed";  // names of the lists in "orders"
constexpr std::size_t MOST_PURCHASES = 500;

bool isWhole(const json& purchase) {
  return purchase.is_object() &&
         std::ranges::all_of(std::array{"receipt", "key", "goods"}, [&](const char* part) {
           return purchase.contains(part) && purchase[part].is_string();
         });
}

json list(const json& orders, const char* name) {
  json purchases = json::array();
  const auto found = orders.find(name);  // end() if `orders` isn't an object
  if (found != orders.end() && found->is_array())
    std::ranges::copy_if(*found, std::back_inserter(purchases),
                         [](const json& purchase) { return purchase.is_string() || isWhole(purchase); });
  if (purchases.size() > MOST_PURCHASES) purchases.erase(purchases.begin(), purchases.end() - MOST_PURCHASES);
  return purchases;
}

std::string_view receiptOf(const json& purchase) {
  return (purchase.is_string() ? purchase : purchase["receipt"]).get_ref<const std::string&>();
}

bool contains(const json& purchases, std::string_view receipt) {
  return std::ranges::any_of(purchases, [&](const json& purchase) { return receiptOf(purchase) == receipt; });
}

void add(json& purchases, const json& purchase) {
  if (receiptOf(purchase).empty() || contains(purchases, receiptOf(purchase))) return;
  purchases.push_back(purchase);
  if (purchases.size() > MOST_PURCHASES) purchases.erase(purchases.begin());
}

void put(json& orders, const char* name, const json& purchases) {
  if (!purchases.empty())
    orders[name] = purchases;
  else if (orders.is_object())
    orders.erase(name);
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
    return text.is_string() ? json::parse(text.get_ref<const std::string&>(), isKept, false) : text;
  }
  return {};
}

bool isCredited(const json& orders, std::string_view receipt) {
  return contains(list(orders, CREDITED), receipt);
}

void addCredited(json& orders, const json& purchase) {
  json known = list(orders, CREDITED), open = json::array();
  add(known, purchase);
  for (const json& other : list(orders, OWED))
    if (receiptOf(other) != receiptOf(purchase)) open.push_back(other);
  put(orders, CREDITED, known);
  put(orders, OWED, open);
}

json credited(const json& orders) { return list(orders, CREDITED); }
json owed(const json& orders) { return list(orders, OWED); }

json merge(json own, const json& backup, const json& bought) {
  const json saved = ordersIn(backup), known = list(saved, CREDITED);
  json open = json::array();
  for (const json& purchases : {bought, list(own, OWED), list(saved, OWED)})
    for (const json& purchase : purchases)
      if (purchase.is_object() && !contains(known, receiptOf(purchase))) add(open, purchase);
  put(own, CREDITED, known);
  put(own, OWED, open);
  return own;
}

}
