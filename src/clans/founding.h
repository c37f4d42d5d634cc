#pragma once
#include "api/clans.h"
#include "kit/context.h"
#include "store/goods.h"

namespace clans {

// Founds a clan. The server does that, the game takes the price afterwards. Answers get lost and games end, so
// what is owed is written down first, and settled as soon as the server has told whether the clan exists.
class Founding : public engine::Owner {
 public:
  Founding(engine::App&, kit::Context&);
  using Done = std::function<void(const api::Result<api::NewClan>&)>;
  void ask(api::NewClan, const store::Price&, Done);

 private:
  void pay(int medals);
  void settle();
  kit::Context& context;
  bool isAsking = false;
};

}
