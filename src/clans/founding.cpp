#include "clans/founding.h"

#include <nlohmann/json.hpp>

#include "api/server.h"
#include "base/open_base.h"
#include "kit/payments.h"
#include "player/player.h"
#include "player/wallet.h"

namespace clans {

namespace {
constexpr const char* CLAN = "new clan";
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
  kit::promise(context.player, CLAN, price.amount);
  isAsking = true;
  context.server.ask(*this, clan,
                     [this, price, done = std::move(done)](const api::Result<api::NewClan>& answer) {
                       isAsking = false;
                       if (answer && answer->isYes())
                         pay(price.amount);
                       else if (answer.outcome() != api::Outcome::failed)
                         kit::promise(context.player, CLAN, nullptr);
                       done(answer);
                     });
}

int Founding::owed() const {
  const nlohmann::json medals = kit::promised(context.player, CLAN);
  return medals.is_number_integer() ? medals.get<int>() : 0;
}

void Founding::pay(int medals) {
  const auto his = int(context.player.wallet.amount(store::Currency::badges));  // he may have spent some
  const store::Price price{std::min(medals, his), store::Currency::badges};
  std::ignore = context.player.wallet.settle({price, {}}, [this] {  // or at the next start
    kit::promise(context.player, CLAN, nullptr);
    return true;
  });
}

void Founding::settle() {
  if (isAsking) return;  // that answer decides
  const bool isFounder =
      context.player.getSetting("clan_id") > 0 && context.player.getSetting("player_leadership") == 1;
  isFounder ? pay(owed()) : kit::promise(context.player, CLAN, nullptr);
}

}
