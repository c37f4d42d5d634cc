// Founds a clan: the server creates the clan, then the game takes the price. The server's answer can get lost,
// so the game saves the order with its price before it asks. When a player with such an order arrives at the
// base, the game takes the price if the clan exists, else it deletes the order.
#pragma once
#include "api/clans.h"
#include "kit/context.h"
#include "store/goods.h"

namespace clans {

class Founding : public engine::Owner {
 public:
  Founding(engine::App&, kit::Context&);
  store::Price price() const;
  using Done = std::function<void(const api::Result<api::NewClan>&)>;
  void foundClan(api::NewClan, Done);

 private:
  void pay(int medals);
  void settle();
  kit::Context& context;
  bool isAsking = false;
};

}
