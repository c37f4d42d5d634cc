#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

#include "base/open_base.h"
#include "core/tuning.h"
#include "kit/open_windows.h"
#include "net/protocol.h"
#include "player/army.h"
#include "player/device_data.h"
#include "player/generals.h"
#include "player/player.h"
#include "social/gifts.h"
#include "tests/kit/game.h"

using nlohmann::json;

namespace {

struct Friend : kit::Game {
  kit::Payments payments{app, context};
  social::Gifts gifts{app, context, payments};
  Friend() {
    payments.start();
    run(200);
  }
};

struct Base : engine::Scene {
  Base(engine::Parent parent, const base::OpenBase&) : Scene(parent) {}
};

}

TEST(Gifts, AreChosenBoughtAndSentOnce) {
  Friend game;
  const auto& offered = game.player.tuning.gifts;
  game.windows.open(kit::open::SendGift{});
  game.run(700);
  game.press("gui/kit/arrow-down");  // from the first gadget to the last
  const auto& unit = game.player.dict.units[offered[1].ids[0]].name.text;
  game.tap({game.shows(unit)->boundsOnScreen().centre().x,
            game.shows("gui/kit/arrow-up")->boundsOnScreen().centre().y});  // the next unit
  game.run(700);
  game.press("0.99 USD");
  const auto bought = social::unsentGift(game.player);
  ASSERT_TRUE(bought);
  EXPECT_EQ(bought->gadget, offered[0].ids.back());
  EXPECT_EQ(bought->unit, offered[1].ids[1]);
  EXPECT_EQ(bought->general, offered[2].ids[0]);

  const auto send = [&] { game.press("Send", 2200); };  // after the pause, the button accepts taps again
  send();
  EXPECT_EQ(game.server.count("sendPresent"), 0) << "a gift without a recipient must not be sent";
  game.press("gui/kit/input");
  game.type("Ann & Bob");
  send();  // the connection fails
  EXPECT_TRUE(social::unsentGift(game.player));
  game.press("OK");
  game.server.answers["sendPresent"] = {{"result", 1}};
  send();
  EXPECT_FALSE(social::unsentGift(game.player));
  const std::string& sent = game.server.asked.back();
  EXPECT_TRUE(sent.ends_with("&target_name=Ann & Bob")) << sent;
  EXPECT_TRUE(sent.find("\"unit_id\":" + std::to_string(offered[1].ids[1])) != sent.npos) << sent;
}

// The server inside the game has no other players. A gift that was bought before stays.
TEST(Gifts, AreSoldOnlyWhereSomebodyCanReceiveThem) {
  Friend game;
  const auto isInShop = [&] { return game.windows.open(kit::open::SendGift{true}) != nullptr; };
  EXPECT_TRUE(isInShop());
  game.player.deviceData.server = net::EMBEDDED_SERVER;
  EXPECT_FALSE(isInShop());
  game.player.settings.setJson("gift_purchased", social::writeGift(game.player, {1, 1, 1}));
  EXPECT_TRUE(isInShop());
}

TEST(Gifts, AreCreditedWhenTheServerDeliversThem) {
  Friend game;
  const json gift{{"id", 4},
                  {"gadget_id", 1},
                  {"unit_id", 5},
                  {"general_id", 9999},
                  {"sender_info", {{"name", "Ann"}, {"stars", 7}}}};
  game.server.answers["checkPresents"] = json::array({gift, gift});
  const auto visit = [&] {
    game.windows.open(kit::open::ReceiveGift{});
    game.run(1200);
    return game.player.army.units.size();
  };
  EXPECT_EQ(visit(), 0) << "a gift must not be credited before the server hands it over";
  game.server.answers["getPresent"] = {{"result", 0}};
  EXPECT_EQ(visit(), 0) << "another device has the gift";
  game.server.answers["getPresent"] = {{"result", 1}};
  auto& other = game.stage.add<kit::Popup>(game.context);
  EXPECT_EQ(visit(), 0) << "the player may leave the base before the gift's window can open";
  other.remove();
  game.run(1200);
  EXPECT_EQ(game.player.army.units.size(), game.player.tuning.gifts[1].num);
  EXPECT_EQ(game.player.generals.gadgets.size(), 1);
  EXPECT_EQ(game.player.generals.rewards.size(), 1);
  EXPECT_TRUE(game.player.generals.generals_enabled.empty())
      << "an unknown general must be left out of the gift";
  EXPECT_EQ(game.server.asked.back(), "getPresent?present_id=4");

  EXPECT_FALSE(game.shows(game.texts["you_got_gift"])) << "the player has left the base";
  game.app.scenes.add<base::OpenBase, Base>("base");
  game.app.scenes.go(base::OpenBase{});
  game.run(3000);
  EXPECT_TRUE(game.shows(game.texts["you_got_gift"]));
}
