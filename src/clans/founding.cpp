#include "clans/founding.h"

#include <nlohmann/json.hpp>

#include "api/server.h"
#include "api/text.h"
#include "base/open_base.h"
#include "core/tuning.h"
#include "player/debts.h"
#include "player/device_data.h"
#include "player/player.h"

namespace clans {

namespace {

constexpr const char* CLAN = "new clan";

struct Debt {
  int medals = 0;
  std::int64_t clan = 0;  // the player's clan before the founding
  std::string server;     // on which the clan was founded
};
void fields(api::Fields& f, Debt& d) { f("medals", d.medals, 1)("clan", d.clan).maybe("server", d.server); }

Debt debtOf(const player::Player& player) {
  Debt debt;
  return api::read(player::findDebt(player, CLAN), debt).empty() ? debt : Debt();
}

}

Founding::Founding(engine::App& app, kit::Context& context) : Owner(app), context(context) {
  listen<base::ArrivedHome>([this](const base::ArrivedHome&) {
    if (debtOf(this->context.player).medals)
      this->context.server.updateMyData([self = engine::Ref<Founding>(*this)](api::Outcome outcome) {
        if (self && outcome == api::Outcome::value) self->settle();
      });
  });
}

store::Price Founding::price() const {
  return {context.player.tuning.clan_create_price, store::Currency::badges};
}

void Founding::foundClan(api::NewClan clan, Done done) {
  const Debt debt{price().amount, context.player.getSetting("clan_id"), context.player.deviceData.server};
  if (!player::saveDebt(context.player, CLAN, api::jsonOf(debt)))
    return void(after(0, [done = std::move(done)] { done({}); }));
  isAsking = true;
  context.server.ask(*this, clan,
                     [this, debt, done = std::move(done)](const api::Result<api::NewClan>& answer) {
                       isAsking = false;
                       if (answer && answer->result == api::NewClan::Answer::founded)
                         pay(debt.medals);
                       else if (answer.outcome() != api::Outcome::failed)
                         player::clearDebt(context.player, CLAN);
                       done(answer);
                     });
}

void Founding::pay(int medals) {
  // If the payment can't be saved, the player pays at the next visit to the base.
  std::ignore = player::payDebt(context.player, CLAN, {medals, store::Currency::badges});
}

void Founding::settle() {
  if (isAsking) return;  // foundClan() will handle the price when the server answers
  const player::Player& player = context.player;
  const Debt debt = debtOf(player);
  const bool isFounder =
      player.getSetting("clan_id") != debt.clan && player.getSetting("player_leadership") == 1;
  if (isFounder)
    pay(debt.medals);
  else
    player::clearDebt(context.player, CLAN);
}

}
