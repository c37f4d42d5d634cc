/*
 * Imitates a store within the process: requests only queue their answers, and poll() runs them, so
 * no callback comes from inside buy(), prices() or restore(). A purchase waits in `open` until
 * finish() drops it or moves it to `owned`, and keep() writes both lists to the file that start()
 * reads.
 */
#include "engine/simulated_app_store.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <random>

#include "engine/files.h"

namespace engine {

using nlohmann::json;

void SimulatedAppStore::start(std::function<void(const PurchaseReport&)> happened) {
  tell = std::move(happened);
  if (const auto text = memory.empty() ? std::nullopt : readFile(memory)) {
    // Parses without exceptions: broken JSON gives a value that is no array, so a damaged file
    // counts as empty.
    const json left = json::parse(*text, nullptr, false);
    if (left.is_array())
      for (const auto& t : left)
        if (t.is_object())
          (t.value("owned", false) ? owned : open)
              .push_back({PurchaseReport::purchased, t.value("product", std::string()),
                          t.value("receipt", std::string())});
  }
  for (const auto& t : open) answers.push_back([this, t] { tell(t); });
}

void SimulatedAppStore::keep() const {
  if (memory.empty()) return;
  json left = json::array();
  for (const auto& t : open) left.push_back({{"product", t.product}, {"receipt", t.receipt}});
  for (const auto& t : owned)
    left.push_back({{"product", t.product}, {"receipt", t.receipt}, {"owned", true}});
  writeFile(memory, left.dump());
}

void SimulatedAppStore::prices(std::vector<std::string> products,
                               std::function<void(std::map<std::string, std::string>)> got) {
  std::map<std::string, std::string> found;
  for (const auto& product : products)
    if (const auto price = priceList.find(product); price != priceList.end()) found.insert(*price);
  answers.push_back([found, got = std::move(got)] { got(found); });
}

void SimulatedAppStore::buy(std::string product) {
  PurchaseReport t{outcome, std::move(product), {}};
  if (outcome == PurchaseReport::purchased) {
    // The counter starts again in each run, so the random number keeps receipts of different runs
    // apart.
    t.receipt = "simulated-" + std::to_string(std::random_device{}()) + "-" + std::to_string(++receipts);
    open.push_back(t);
    // Saved before the answer is queued, so the purchase survives if the run ends before finish().
    keep();
  }
  answers.push_back([this, t] {
    if (tell) tell(t);
  });
}

void SimulatedAppStore::restore() {
  for (PurchaseReport t : owned) {
    t.state = PurchaseReport::restored;
    answers.push_back([this, t] {
      if (tell) tell(t);
    });
  }
}

void SimulatedAppStore::finish(const PurchaseReport& done, bool consume) {
  std::erase_if(
      open, [&](const PurchaseReport& t) { return t.receipt == done.receipt && t.product == done.product; });
  // A restored report or a product already in `owned` adds no second entry.
  const auto isSame = [&](const PurchaseReport& t) { return t.product == done.product; };
  if (done.state == PurchaseReport::purchased && !consume && std::none_of(owned.begin(), owned.end(), isSame))
    owned.push_back(done);
  keep();
}

void SimulatedAppStore::poll() {
  // Takes the list out first, because an answer may call buy() and so append to `answers` during
  // the loop. Such additions wait for the next poll().
  for (auto& answer : std::exchange(answers, {})) answer();
}

}
