#include "clans/founding.h"

#include <nlohmann/json.hpp>

#include "api/server.h"
#include "api/text.h"
#include "base/open_base.h"
#include "core/tuning.h"
#include "kit/payments.h"
#include "player/device_data.h"
#include "player/player.h"
#include "player/wallet.h"

namespace clans {

namespace {

constexpr const char* CLAN = "new clan";

struct Owed {
  int medals = 0;
  std::int64_t clan = 0;  // the player's clan before the founding
  std::string server;     // on which the clan was founded
};
void fields(api::Fields& f, Owed& o) { f("medals", o.medals, 1)("clan", o.clan).maybe("server", o.server); }

Owed owedBy(const player::Player& player) {
  Owed owed;
  return api::read(kit::promised(player, CLAN), owed).empty() ? owed : Owed();
}

}

Founding::Founding(engine::App& app, kit::Context& context) : Owner(app), context(context) {
  listen<base::ArrivedHome>([this](const base::ArrivedHome&) {
    const Owed owed = owedBy(this->context.player);
    const bool isHere = owed.server.empty() || owed.server == this->context.player.deviceData.server;
    if (owed.medals && isHere)
      this->context.server.updateMyData([self = engine::Ref<Founding>(*this)](api::Outcome outcome) {
        if (self && outcome == api::Outcome::value) self->settle();
      });
  });
}

store::Price Founding::price() const {
  return {context.player.tuning.clan_create_price, store::Currency::badges};
}

void Founding::ask(api::NewClan clan, Done done) {
  const Owed owed{price().amount, context.player.getSetting("clan_id"), context.player.deviceData.server};
  kit::promise(context.player, CLAN, api::jsonOf(owed));
  isAsking = true;
  context.server.ask(*this, clan,
                     [this, owed, done = std::move(done)](const api::Result<api::NewClan>& answer) {
                       isAsking = false;
                       if (answer && answer->result == api::NewClan::Answer::founded)
                         pay(owed.medals);
                       else if (answer.outcome() != api::Outcome::failed)
                         kit::promise(context.player, CLAN, nullptr);
                       done(answer);
                     });
}

void Founding::pay(int medals) {
  // The player may have spent some medals meanwhile.
  const store::Price price = context.player.wallet.payablePart({medals, store::Currency::badges});
  // If the payment can't be saved, the player pays at the next visit to the base.
  std::ignore = context.player.wallet.charge(price, [this] {
    kit::promise(context.player, CLAN, nullptr);
    // Requests a new backup: the last one still contains the medals.
    return context.player.setSetting("last_save_date", 0);
  });
}

void Founding::settle() {
  if (isAsking) return;  // ask() will handle the price when the server answers
  const player::Player& player = context.player;
  const Owed owed = owedBy(player);
  const bool isFounder =
      player.getSetting("clan_id") != owed.clan && player.getSetting("player_leadership") == 1;
  if (isFounder)
    pay(owed.medals);
  else
    kit::promise(context.player, CLAN, nullptr);
}

}
