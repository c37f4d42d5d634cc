// Founds a clan: the server creates it, then the game takes the price. Answers can get lost, so the game
// stores the debt first. At the base it is settled: the price is taken if the clan exists, else the debt is
// dropped.
#pragma once
#include "api/clans.h"
#include "kit/context.h"
#include "store/goods.h"

namespace clans {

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
