// An app store that needs no money: purchases succeed, unless a test sets `outcome`. start() also reports
// purchases of earlier runs for which finish() wasn't called.
#pragma once
#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/ports.h"

namespace engine {

class SimulatedAppStore : public AppStore {
 public:
  // `memory`: the file that keeps unfinished and permanent purchases for the next run; {}: none.
  explicit SimulatedAppStore(std::filesystem::path memory = {}) : memory(std::move(memory)) {}
  PurchaseReport::State outcome = PurchaseReport::purchased;
  // Prices by product. A product without an entry keeps the game's own price.
  std::map<std::string, std::string> priceList;

  void start(std::function<void(const PurchaseReport&)>) override;
  void prices(std::vector<std::string>, std::function<void(std::map<std::string, std::string>)>) override;
  void buy(std::string product) override;
  void restore() override;
  void finish(const PurchaseReport&, bool consume = true) override;
  void poll() override;

 private:
  void keep() const;
  std::filesystem::path memory;
  std::function<void(const PurchaseReport&)> tell;
  std::vector<std::function<void()>> answers;
  std::vector<PurchaseReport> open;   // paid, but finish() wasn't called yet
  std::vector<PurchaseReport> owned;  // purchases that the player keeps; `restore` reports them
  int receipts = 0;
};

}
