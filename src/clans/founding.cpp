#include "clans/founding.h"

#include <nlohmann/json.hpp>

#include "api/server.h"
#include "api/text.h"
#include "base/open_base.h"
#include "core/tuning.h"
#include "player/device_data.h"
#include "player/orders.h"
#include "player/player.h"

namespace clans {

namespace {

constexpr const char* CLAN = "new clan";

struct Order {
  int medals = 0;
  std::int64_t clan = 0;  // the player's clan before the founding
  std::string server;     // on which the clan was founded
};
void fields(api::Fields& f, Order& o) { f("medals", o.medals, 1)("clan", o.clan).maybe("server", o.server); }

Order orderOf(const player::Player& player) {
  Order order;
  return api::read(player::findOrder(player, CLAN), order).empty() ? order : Order();
}

}

Founding::Founding(engine::App& app, kit::Context& context) : Owner(app), context(context) {
  listen<base::ArrivedHome>([this](const base::ArrivedHome&) {
    if (orderOf(this->context.player).medals)
      this->context.server.updateMyData([self = engine::Ref<Founding>(*this)](api::Outcome outcome) {
        if (self && outcome == api::Outcome::value) self->settle();
      });
  });
}

store::Price Founding::price() const {
  return {context.player.tuning.clan_create_price, store::Currency::badges};
}

void Founding::foundClan(api::NewClan clan, Done done) {
  const Order order{price().amount, context.player.getSetting("clan_id"), context.player.deviceData.server};
  if (!player::saveOrder(context.player, CLAN, api::jsonOf(order)))
    return void(after(0, [done = std::move(done)] { done({}); }));
  isAsking = true;
  context.server.ask(*this, clan,
                     [this, order, done = std::move(done)](const api::Result<api::NewClan>& answer) {
                       isAsking = false;
                       if (answer && answer->result == api::NewClan::Answer::founded)
                         pay(order.medals);
                       else if (answer.outcome() != api::Outcome::failed)
                         player::clearOrder(context.player, CLAN);
                       done(answer);
                     });
}

void Founding::pay(int medals) {
  // If the payment can't be saved, the player pays at the next visit to the base.
  std::ignore = player::payOrder(context.player, CLAN, {medals, store::Currency::badges});
}

void Founding::settle() {
  if (isAsking) return;  // foundClan() will handle the price when the server answers
  const player::Player& player = context.player;
  const Order order = orderOf(player);
  const bool isFounder =
      player.getSetting("clan_id") != order.clan && player.getSetting("player_leadership") == 1;
  if (isFounder)
    pay(order.medals);
  else
    player::clearOrder(context.player, CLAN);
}

}
