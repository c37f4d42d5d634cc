#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "../kit/game.h"
#include "campaign/open_campaign.h"
#include "campaign/placement_scene.h"
#include "core/units.h"
#include "player/army.h"

// Somebody calls while he places his army, and the phone ends the game: the same army stands there again, once. In the
// third mission of the Soviets it stands beside the planes that he is lent.
TEST(Placement, OutlivesACall) {
  constexpr int TANK = core::unit::T_26;
  for (const int mission : {2, 3}) {
    const int group = mission == 3 ? 2 : 1;
    nlohmann::json kept{{"battle", "mission " + std::to_string(mission)},
                        {"units", {{TANK, group, 10, 10}, {TANK, group, 11, 10}}}};
    for (const bool isFirst : {true, false}) {  // when they have found free cells
      kit::Game game(1);
      game.player.setSetting("no_tutorial", 1);
      game.player.army.addUnitsNumber(TANK, 2);
      game.app.scenes.add<campaign::OpenPlacement, campaign::PlacementScene>("placement", game.context);
      game.player.settings.setJson("kept_army", kept);
      game.app.scenes.go(campaign::OpenPlacement{mission});
      game.run(3000);
      EXPECT_EQ(game.player.getText("kept_army"), "") << "the next army is another one";
      game.app.feed({engine::InputEvent::suspend});
      game.app.frame();
      const nlohmann::json again = game.player.settings.getJson("kept_army");
      if (isFirst)
        kept = again;
      else
        EXPECT_EQ(again, kept);
      EXPECT_EQ(again["units"].size(), 2u);
      EXPECT_EQ(again["units"][1][1], group);
      game.app.feed({engine::InputEvent::resume});
      game.run(100);
      EXPECT_EQ(game.player.getText("kept_army"), "") << "he went on";
    }
  }
}
