/*
 * Shows one row for telling friends and one for joining the community, and a button that pays out
 * once both are done. The state is in the settings is_telled, is_joined and is_locked, and
 * rebuild() draws everything from them, so a change is stored first and drawn afterwards. When the
 * social network reports success, the callback stores 1 and has the window rebuilt. takeReward()
 * sets is_locked as part of the credit.
 */
#include "social/share.h"

#include "kit/colours.h"
#include "kit/open_windows.h"
#include "player/player.h"
#include "player/wallet.h"
#include "shop/shop_widgets.h"

namespace social {

using namespace engine;
using kit::CREAM;

constexpr int SHARE_REWARD_BADGES = 10;

ShareWindow::ShareWindow(Parent parent, kit::Context& context, SocialNet& network)
    : Popup(parent, context, {.frame = "gui/basescene/popup-663x519", .title = context.texts["share"]}),
      network(network) {
  const core::Placeholder medals{"##1",
                                 std::to_string(SHARE_REWARD_BADGES) + ' ' + context.texts["badges_rod"]};
  body()
      .add<kit::RichText>(context.texts["wanna_some_badges_for_repost"],
                          kit::RichStyle{.size = 27, .width = 520, .height = 70, .colour = CREAM},
                          std::span(&medals, 1))
      .y = -150;
  rows = &body().add<Group>();
  rebuild();
}

void ShareWindow::rebuild() {
  rows->clear();
  // Saves that the player has shared the game or joined the community, even if the window closes before the
  // social network answers.
  const auto done = [this](store::NumberKey key) {
    // The window is held by Ref because it may be gone when the answer comes. The rebuild is
    // delayed because it clears the rows, and the press handler of one of them may still be
    // running if the network answers at once.
    return [&player = context.player, key, self = Ref<ShareWindow>(*this)](bool isDone) {
      if (!isDone) return;
      player.setSetting(key, 1);
      if (self) self->after(100, [window = self.get()] { window->rebuild(); });
    };
  };
  const core::Placeholder medals{"##1",
                                 std::to_string(SHARE_REWARD_BADGES) + ' ' + context.texts["badges_rod"]};
  const core::Placeholder community{"##1", context.texts["join_group_2"]};
  // Two rows of 88 with a gap of 14 fill the height: 88 + 14 + 88 = 190.
  kit::Pane rest(*rows, {540, 190}, {0, -13});
  addRow(rest.top(88, 14), "send-icon", "tell_friends", medals, "is_telled", [this, done] {
    // share() ignores calls while this is true, so without the reset a player whose first try
    // failed couldn't share from here again.
    network.alreadyShared = false;
    network.share(done("is_telled"));
  });
  addRow(rest, "vk-group", "join_group_1", community, "is_joined",
         [this, done] { network.joinCommunity(done("is_joined")); });

  const player::Player& player = context.player;
  const bool isDue = player.getSetting("is_telled") == 1 && player.getSetting("is_joined") == 1 &&
                     player.getSetting("is_locked") == 0;
  auto& button =
      shop::addMedalsButton(*rows, context, context.texts["get"] + "  " + std::to_string(SHARE_REWARD_BADGES),
                            [this] { takeReward(); });
  button.y = 170;
  button.setActive(isDue);
}

void ShareWindow::addRow(const kit::Pane& place, const std::string& icon, const char* text,
                         const core::Placeholder& value, store::NumberKey key, std::function<void()> act) {
  const bool isDone = context.player.getSetting(key) == 1;
  Group& row = place.add<Group>();
  kit::Pane line(row, place.size());
  line.add<Picture>(isDone ? "gui/kit/btn-wide-grey" : "gui/kit/btn-wide-green", line.size());
  line.left(22);
  line.left(60, 12).inside(0, 16).fit<Picture>("gui/popups/" + icon).look.saturation = isDone ? 0 : 1;
  // The room for the check is cut off before the text is laid out, also in a row that isn't done,
  // so the text keeps its width when the check appears.
  const kit::Pane sign = line.right(88);
  line.text(context.texts[text], {.size = 25, .height = 66, .align = Align::left}, {&value, 1});
  if (isDone)
    sign.add<Picture>("gui/kit/check", Vec{44, 44});
  else
    kit::onPress(context, row, std::move(act), kit::Press::push);
}

void ShareWindow::takeReward() {
  // The function given to credit() looks at is_locked again before setting it, so it returns false
  // if the reward has been taken already. The window closes whatever the result.
  std::ignore = context.player.wallet.credit({{store::Goods::badges, SHARE_REWARD_BADGES}}, [this] {
    return context.player.getSetting("is_locked") == 0 && context.player.setSetting("is_locked", 1);
  });
  hide();
}

void addShareWindow(kit::Context& context, SocialNet& network) {
  if (!network.isAvailable()) return;
  context.windows.add<kit::open::Share>([&context, &network](Group& view, const kit::open::Share&) -> Node* {
    return &view.add<ShareWindow>(context, network);
  });
}

}
