#include "campaign/reinforcement_offer.h"

#include <array>

#include "battlefield/open_battle.h"
#include "kit/pane.h"
#include "kit/window.h"
#include "player/player.h"

namespace campaign {

using engine::Picture, engine::rgb, engine::Vec;

namespace {

constexpr int CALLS = 10;  // in the smallest pack
struct Pack {
  int rate;  // size relative to the smallest pack
  const char *key, *price, *oldPrice;
};
constexpr Pack PACKS[] = {{1, "backupx1", "0.99 USD", "2.99$"},
                          {3, "backupx3", "2.99 USD", "8.99$"},
                          {5, "backupx5", "4.99 USD", "14.99$"}};

class ReinforcementOffer : public kit::Popup {
 public:
  ReinforcementOffer(engine::Parent parent, kit::Context& context, kit::Payments& payments)
      : Popup(parent, context,
              {.frame = "gui/popups/popup-small", .title = context.texts["get_backups"], .titleY = 42}),
        payments(payments) {
    text = &body().add<engine::Group>();
    text->place({26, -88});
    addRibbon();
    kit::Pane packs(body(), {512, 98}, {0, 38});
    for (std::size_t i = 0; i < std::size(PACKS); ++i) addPack(i, packs.left(164, 10));
    // The more purchases the player has made, the larger is the pack that is selected at first.
    const auto bought = context.player.getSetting("pches");
    choose(bought == 0 ? 0 : bought <= 10 ? 1 : 2);
  }

 private:
  void addRibbon() {
    auto& ribbon = body().add<engine::Group>();
    ribbon.place({-228, -163});
    ribbon.add<Picture>("gui/store/discount-tape", Vec{84, 130});
    auto& label = ribbon.add<kit::Label>(context.texts["old_price"], engine::TextStyle{.size = 17});
    label.y = -34;
    label.fit(70);
    oldPrice = &ribbon.add<kit::Label>("", engine::TextStyle{.size = 24});
    oldPrice->y = -4;
    auto& stroke = ribbon.add<engine::Box>(Vec{66, 4}, rgb(0x3B0B07));
    stroke.y = -3;
    stroke.rotation = -6;
  }

  void addPack(std::size_t number, const kit::Pane& place) {
    auto& pack = place.add<engine::Group>();
    kit::Pane rest(pack, place.size());
    rest.add<Picture>("gui/popup-win-new/reward-bg", rest.size());
    rest.left(84).add<Picture>("gui/battle/help-btn", Vec{64, 64});
    rest.left(60).write(std::to_string(CALLS * PACKS[number].rate), 38);
    pack.add<Picture>("gui/kit/check-bg", Vec{40, 40}).place({62, -38});
    ticks[number] = &pack.add<Picture>("gui/kit/check", Vec{38, 38});
    ticks[number]->place({62, -38});
    kit::onPress(context, pack, [this, number] { choose(number); });
  }

  void choose(std::size_t number) {
    const Pack& pack = PACKS[number];
    for (std::size_t i = 0; i < ticks.size(); ++i) ticks[i]->visible = i == number;
    oldPrice->setText(context.texts.number(pack.oldPrice));
    text->clear();
    text->add<kit::RichText>(context.texts["do_you_want_reinforcements"],
                             kit::RichStyle{.size = 30, .width = 420, .height = 112, .colour = rgb(0xFFF1BB)},
                             std::initializer_list<core::Placeholder>{
                                 {"##BOXES##", std::to_string(CALLS * pack.rate)}, {"##BACKUPS##", "3"}});
    if (purchase) purchase->remove();
    purchase = &body().add<kit::Button>(
        context,
        kit::plateButton(context.texts["buy"] + "  " + payments.priceText(pack.key), kit::ButtonColour::green,
                         kit::ButtonSize::wide),
        [this, &pack] {
          payments.buy(pack.key, "popup-buy-backup",
                       [self = engine::Ref<ReinforcementOffer>(*this)](bool isBought) {
                         if (isBought && self) self->hide();
                       });
        });
    purchase->y = 152;
  }

  kit::Payments& payments;
  engine::Group* text;
  kit::Label* oldPrice = nullptr;
  std::array<Picture*, 3> ticks{};
  kit::Button* purchase = nullptr;
};

}

void sellReinforcements(kit::Payments& payments, engine::App& app, player::Player& player) {
  for (const Pack& pack : PACKS)
    payments.addProduct({pack.key, pack.price}, [&app, &player, calls = CALLS * pack.rate](const auto&) {
      if (!player.addSettingValue("backups_left", calls)) return false;
      player.whenSaved([&app] { app.bus.send(battlefield::ReinforcementsBought{}); });
      return true;
    });
}

void showReinforcementOffer(kit::Context& context, engine::App& app, kit::Payments& payments) {
  app.stage().add<ReinforcementOffer>(context, payments).place(app.stage().centre());
}

}
