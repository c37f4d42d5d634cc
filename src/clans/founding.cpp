#include "clans/founding.h"

#include <nlohmann/json.hpp>

#include "api/server.h"
#include "base/open_base.h"
#include "player/player.h"
#include "player/wallet.h"

namespace clans {

using nlohmann::json;

namespace {
constexpr const char *ORDERS = "orders", *CLAN = "new clan";  // beside what is ordered at the device's store
}

Founding::Founding(engine::App& app, kit::Context& context) : Owner(app), context(context) {
  listen<base::ArrivedHome>([this](const base::ArrivedHome&) {
    if (owed() > 0)
      this->context.server.updateMyData([self = engine::Ref<Founding>(*this)](api::Outcome outcome) {
        if (self && outcome == api::Outcome::value) self->settle();
      });
  });
}

void Founding::ask(const api::NewClan& clan, const store::Price& price, Done done) {
  owe(price.amount);
  isAsking = true;
  context.server.ask(*this, clan,
                     [this, price, done = std::move(done)](const api::Result<api::NewClan>& answer) {
                       isAsking = false;
                       if (answer && answer->isYes())
                         pay(price.amount);
                       else if (answer.outcome() != api::Outcome::failed)
                         owe(0);
                       done(answer);
                     });
}

int Founding::owed() const {
  const json orders = context.player.settings.getJson(ORDERS);
  const auto found = orders.is_object() ? orders.find(CLAN) : orders.end();
  return found != orders.end() && found->is_number_integer() ? found->get<int>() : 0;
}

void Founding::owe(int medals) {
  json orders = context.player.settings.getJson(ORDERS);
  if (!orders.is_object()) orders = json::object();
  if (medals > 0)
    orders[CLAN] = medals;
  else
    orders.erase(CLAN);
  context.player.settings.setJson(ORDERS, orders);
}

void Founding::pay(int medals) {
  const auto his = int(context.player.wallet.amount(store::Currency::badges));  // he may have spent some
  const store::Price price{std::min(medals, his), store::Currency::badges};
  std::ignore = context.player.wallet.settle({price, {}}, [this] {  // or at the next start
    owe(0);
    return true;
  });
}

void Founding::settle() {
  if (isAsking) return;  // that answer decides
  const bool isFounder =
      context.player.getSetting("clan_id") > 0 && context.player.getSetting("player_leadership") == 1;
  isFounder ? pay(owed()) : owe(0);
}

}
