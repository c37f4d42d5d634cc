#include "online/lobby.h"

#include "api/server.h"
#include "base/news.h"
#include "base/open_base.h"
#include "campaign/open_campaign.h"
#include "kit/message_box.h"
#include "kit/open_windows.h"
#include "online/army_scene.h"
#include "online/challenges_window.h"
#include "online/duel.h"
#include "online/game_page.h"
#include "player/prizes.h"

namespace online {

Lobby::Lobby(engine::App& app, kit::Context& context) : Owner(app), context(context) {
  app.scenes.add<OpenArmy, ArmyScene>("army", context);
  addPage(Tab::game, [this, &context](engine::Group& body, OnlineWindow& window) -> Page& {
    return body.add<GamePage>(context, window, *this);
  });
  context.windows.add<kit::open::OnlineWindow>(
      [this, &context](engine::Group& view, const kit::open::OnlineWindow& request) {
        auto& window = view.add<OnlineWindow>(context, pages, request.tab);
        window.show();
        if (awardsMayWait) awardsMayWait(view);
        window.awardsMayWait = [this, place = engine::Ref<engine::Group>(view)] {
          if (awardsMayWait && place) awardsMayWait(*place);
        };
        return &window;
      });
  const auto tellLoss = [this, &context](std::optional<int> stars, const std::string& why = "") {
    if (!stars) return;
    base::whenHome<campaign::OpenMissions>(*this, context, [this, &context, why, stars = *stars] {
      const std::string price = stars > 0 ? ' ' + context.texts["duel_cost_stars"] : "";
      kit::showNotice(context, this->app(),
                      {.title = context.texts["network_lose_title"],
                       .text = why + context.texts["duel_was_broken"] + price,
                       .values = {{"##1", std::to_string(stars)}}});
    });
  };
  tellLoss(loseBrokenDuel(context.player, context.server));
  listen<store::SettingChanged>([&context, tellLoss](const store::SettingChanged& changed) {
    if (changed.is("online_loses"))
      tellLoss(loseOpenDuel(context.player), context.texts["duel_line_lost"] + ' ');
  });
  context.windows.add<kit::open::Challenges>([&context](engine::Group& view, const kit::open::Challenges&) {
    return &view.add<ChallengesWindow>(context);
  });
}

void Lobby::takeQuestReward(std::int64_t quest, std::function<void()> done) {
  context.server.ask(
      *this, api::GetQuestReward{quest}, [this, done](const api::Result<api::GetQuestReward>& reward) {
        if (reward && reward->isYes())
          std::ignore = player::givePrize(context.player, {store::Goods::unit, reward->count, reward->unit});
        done();
      });
}

}
