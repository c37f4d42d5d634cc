#include "social/rating.h"

#include "kit/colours.h"
#include "kit/open_windows.h"
#include "player/player.h"
#include "social/small_popup.h"

namespace social {

using namespace engine;
using kit::CREAM, kit::Pane;

namespace {

enum Rated { declined = 2, rated = 1 };  // values of the setting `rated`; 3: the game still has to ask

kit::PopupStyle smallPopup(const std::string& title) {
  return {.frame = "gui/popups/popup-small", .title = title};
}

}

RateWindow::RateWindow(Parent parent, kit::Context& context, const Addresses& addresses)
    : Popup(parent, context, smallPopup(context.texts["rate_game_alter"])), addresses(addresses) {
  Pane field = addField(*this);
  field.top(100).inside(21, 0).text(context.texts["rate_game_please"], {.size = 27, .colour = CREAM});
  const float share = field.width() / 5;
  for (int n = 1; n <= 5; ++n) {
    auto& medal = field.left(share).add<Picture>("gui/hq/icon-medals", Vec{92, 92});
    medals[std::size_t(n - 1)] = &medal;
    medal.look.saturation = 0;
    const float size = 0.795f + 0.04f * float(n - 1);
    medal.scale(0.2f);
    medal.to({.scale = 1.1f}, {200, 60.f * float(n), ease::inOutCubic},
             [&medal, size] { medal.to({.scale = size}, {70, 0, ease::inOutCubic}); });
    kit::onPress(context, medal, [this, n] { rate(n); });
  }
  addButton(*this, context, kit::plateButton(context.texts["not_now"], kit::ButtonColour::grey),
            [this] { hide(); });
  closed = [&context, &app = app(), &addresses] {
    context.player.setSetting("rated", declined);
    app.stage().add<FeedbackWindow>(context, addresses, true);
  };
}

void RateWindow::rate(int count) {
  if (std::exchange(isRated, true) || closing()) return;
  App& game = app();
  if (count <= 3) {
    closed = {};
    hide();
    game.stage().add<FeedbackWindow>(context, addresses, false);
    return;
  }
  for (int k = 1; k <= count; ++k) {
    Picture& medal = *medals[std::size_t(k - 1)];
    medal.look.saturation = 1;
    const float size = medal.xScale;
    medal.to({.scale = 1.2f}, {200, 60.f * float(k), ease::inOutCubic},
             [&medal, size] { medal.to({.scale = size}, {70, 0, ease::inOutCubic}); });
  }
  closed = [&context = context, &game, &addresses = addresses] {
    context.player.setSetting("rated", rated);
    if (!addresses.review.empty()) game.ports().system.openUrl(addresses.review);
  };
  after(1000, [this] { hide(); });
}

FeedbackWindow::FeedbackWindow(Parent parent, kit::Context& context, const Addresses& addresses, bool isShort)
    : Popup(parent, context, smallPopup(context.texts["feedback"])) {
  Pane field = addField(*this);
  field.top(112).text(context.texts["help_review"], {.size = 25, .colour = CREAM});
  const auto leadTo = [this](const std::string& address) {
    return [this, address] {
      closed = [&system = app().ports().system, address] {
        if (!address.empty()) system.openUrl(address);
      };
      hide();
    };
  };
  if (isShort) {
    field.add<kit::Button>(context, kit::plateButton(context.texts["rate_game"]), leadTo(addresses.review));
  } else {
    const std::pair<const char*, const std::string*> ways[] = {{"gui/popups/rate-vk", &addresses.vk},
                                                               {"gui/popups/rate-fb", &addresses.fb},
                                                               {"gui/popups/rate-mail", &addresses.support}};
    field = field.inside(36);
    for (const auto& [picture, address] : ways) {
      auto& icon = field.left(130).add<Picture>(picture, Vec{100, 100});
      if (address->empty())
        icon.look.saturation = 0;
      else
        kit::onPress(context, icon, leadTo(*address));
    }
  }
  addButton(*this, context, kit::plateButton(context.texts["not_now"], kit::ButtonColour::grey),
            [this] { hide(); });
  closed = [&player = context.player] { player.setSetting("rated", declined); };
}

void addRateWindow(kit::Context& context, Addresses addresses) {
  if (addresses.review.empty() && !context.isDeveloper)
    return;  // no page for ratings, so the player isn't asked
  context.windows.add<kit::open::Rate>(
      [&context, addresses = std::make_shared<const Addresses>(std::move(addresses))](
          Group& view, const kit::open::Rate&) -> Node* {
        return &view.add<RateWindow>(context, *addresses);
      });
}

}
