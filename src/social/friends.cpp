#include "social/friends.h"

#include "api/server.h"
#include "kit/colours.h"
#include "kit/icon.h"
#include "kit/message_box.h"
#include "kit/overlays.h"
#include "kit/text.h"
#include "kit/windows.h"
#include "player/player.h"
#include "player/wallet.h"
#include "shop/shop_widgets.h"

namespace social {

using namespace engine;
using kit::CREAM, kit::GOLD, kit::write;

namespace {

constexpr Vec ROW{400, 92};
constexpr int INVITE_REWARD_BADGES = 8;

// A row with position, portrait, name and victories.
void drawPlayer(Group& row, kit::Context& context, const api::Friend& shown, bool isSelf) {
  auto& ground = row.add<Picture>("gui/popups/friend-item", ROW);
  if (isSelf) ground.look.hue = -40;
  write(row, std::to_string(shown.position), 34, {-160, 0}, GOLD, 70);
  row.add<kit::Avatar>(std::to_string(shown.avatar), 74).x = -86;
  write(row, shown.name, 25, {-36, -16}, {}, 220, Align::left);
  auto& words = write(row, context.texts.headed("wins_count"), 19, {-36, 18}, CREAM, 120, Align::left);
  row.add<Picture>("gui/popups/cup", Vec{28, 28}).place({-22 + words.width + 20, 18});
  write(row, std::to_string(shown.wins), 21, {160, 18}, GOLD, 80, Align::right);
}

api::Friend self(const player::Player& player) {
  return {player.getSetting("id"), player.getText("username"), int(player.getSetting("last_rating")),
          int(player.getSetting("wins")), int(player.getSetting("avatar"))};
}

std::string reward(const kit::Context& context) {
  return std::to_string(INVITE_REWARD_BADGES) + ' ' + context.texts["badges_rod"];
}

void notify(kit::Context& context, App& app, std::string text, const std::string& who = {},
            std::string button = {}, std::function<void()> pressed = {}, std::function<void()> closed = {},
            int avatar = 0) {
  kit::showNotice(context, app,
                  {.title = context.texts["invite"],
                   .text = std::move(text),
                   .button = std::move(button),
                   .values = {{"##1", who}},
                   .avatar = avatar ? std::to_string(avatar) : "",
                   .pressed = std::move(pressed),
                   .closed = std::move(closed)});
}

}

FriendsWindow::FriendsWindow(Parent parent, kit::Context& context)
    : Popup(
          parent, context,
          {.frame = "gui/basescene/popup-914x711", .title = context.texts["get_badges"], .isSilent = true}) {
  constexpr float LEFT = -214, RIGHT = 214;
  addClose({34 - frame().x / 2, 34 - frame().y / 2}, "gui/popups/back-btn");
  write(body(), context.texts["profile"], 27, {LEFT, -236}, GOLD, 380);
  write(body(), context.texts["friendslist"], 27, {RIGHT, -236}, GOLD, 380);
  profile = &body().add<Group>();
  profile->place({LEFT, -166});
  drawProfile(self(context.player));

  Group& offer = body().add<Group>();
  offer.place({LEFT, 8});
  offer.add<Picture>("gui/popups/invite-bg", Vec{400, 230});
  const core::Placeholder medals{"##1", reward(context)};
  offer
      .add<kit::RichText>(context.texts["you_can_get_badges"],
                          kit::RichStyle{.size = 27, .width = 350, .height = 90, .colour = CREAM},
                          std::span(&medals, 1))
      .y = -48;
  auto& invite = offer.add<kit::Button>(context, shop::prizeButton(context.texts["to_invite"]),
                                        [this] { app().stage().add<InviteWindow>(this->context); });
  invite.y = 52;
  invite.add<Picture>("gui/hq/icon-medals", Vec{42, 42}).place({92, -4});
  Group& info = body().add<Group>();
  info.place({LEFT, 222});
  info.add<Picture>("gui/popups/bottom-info-bg", Vec{400, 130});
  info.add<Picture>("gui/nii/info-icon-big", Vec{46, 47}).x = -160;
  info.add<kit::RichText>(
          context.texts["only_first_inviter"],
          kit::RichStyle{.size = 22, .width = 290, .height = 90, .align = Align::left, .colour = CREAM})
      .x = 28;

  list = &body().add<ScrollView>(Vec{ROW.x + 10, 500});
  list->place({RIGHT, 38});
  auto& waiting = list->content().add<kit::Spinner>(context);
  waiting.place({ROW.x / 2, 120});
  context.server.ask(*this, api::GetAllFriends{},
                     [this, &waiting](const api::Result<api::GetAllFriends>& friends) {
                       if (!friends) return waiting.giveUp(360);
                       fill(*friends);
                     });
}

void FriendsWindow::drawProfile(const api::Friend& player) {
  profile->clear();
  drawPlayer(*profile, context, player, false);
}

void FriendsWindow::fill(const std::vector<api::Friend>& friends) {
  Group& rows = list->content();
  rows.clear();
  float y = ROW.y / 2;
  for (const api::Friend& shown : friends) {
    const bool isSelf = shown.id == context.player.getSetting("id");
    if (isSelf) {
      context.player.setSetting("last_rating", shown.position);
      drawProfile(shown);
      // Without friends there is nothing to compare; otherwise the player is in the list, too.
      if (friends.size() == 1) continue;
    }
    Group& row = rows.add<Group>();
    row.place({ROW.x / 2 + 5, y});
    drawPlayer(row, context, shown, isSelf);
    y += 100;
  }
  if (rows.count() == 0) {
    write(rows, context.texts["none_so_far"], 23, {ROW.x / 2 + 5, y}, CREAM, ROW.x - 40);
    y += 100;
  }
  if (!friends.empty() && context.windows.has<kit::open::Community>()) {
    Group& search = rows.add<Group>();
    search.place({ROW.x / 2 + 5, y});
    search.add<Picture>("gui/popups/vk-search", ROW);
    search.add<Picture>("gui/popups/vk-group", Vec{62, 62}).x = -150;
    const core::Placeholder network{"##1", context.texts.lang == "ru" ? "VK" : "FB"};
    search
        .add<kit::RichText>(context.texts["find_friends_in_vk"],
                            kit::RichStyle{.size = 23, .width = 260, .height = 70, .align = Align::left},
                            std::span(&network, 1))
        .x = 30;
    kit::onPress(context, search, [this] { context.windows.open(kit::open::Community{}); });
    y += 100;
  }
  list->length = y - ROW.y / 2;
}

InviteWindow::InviteWindow(Parent parent, kit::Context& context)
    : Popup(parent, context,
            {.frame = "gui/popups/popup-small", .title = context.texts["invite"], .isSilent = true}) {
  body().add<Picture>("gui/popups/popup-small-bg", Vec{522, 252}).y = -22;
  body()
      .add<kit::RichText>(context.texts["invite_input_desc"],
                          kit::RichStyle{.size = 26, .width = 450, .height = 90, .colour = CREAM})
      .y = -82;
  name = &body().add<kit::InputBox>(
      context, kit::InputStyle{.placeholder = context.texts["invite_placeholder"], .limit = 40});
  name->y = 26;
  name->submitted = [this] { name->leave(); };
  body().add<kit::Button>(context, kit::plateButton(context.texts["to_invite"]), [this] { send(); }).y = 164;
}

void InviteWindow::send() {
  if (closing() || !name->finish()) return;
  using api::SendInvite;
  context.server.ask(app().stage(), SendInvite{name->value()},
                     [&context = context, &app = app()](const api::Result<SendInvite>& answer) {
                       if (!answer)
                         return kit::showMessageWindow(context, app, kit::Message::disconnect), void();
                       switch (answer->result) {
                         case SendInvite::Answer::notFound:
                           return notify(context, app, context.texts["user_not_found"], {},
                                         context.texts["retry"],
                                         [&context, &app] { app.stage().add<InviteWindow>(context); });
                         case SendInvite::Answer::sentBefore:
                           return notify(context, app, context.texts["already_sent"]);
                         case SendInvite::Answer::sent:
                           return notify(context, app, context.texts["invite_sent"]);
                         case SendInvite::Answer::refused:
                           return;
                       }
                     });
  hide();
}

InvitedWindow::InvitedWindow(Parent parent, kit::Context& context, const api::Friend& friend_)
    : Popup(parent, context,
            {.frame = "gui/popups/popup-small", .title = context.texts["invite"], .isSilent = true}) {
  body().add<Picture>("gui/popups/popup-small-bg", Vec{522, 252}).y = -22;
  body().add<kit::Avatar>(std::to_string(friend_.avatar), 110).y = -76;
  const core::Placeholder who{"##1", friend_.name};
  body()
      .add<kit::RichText>(context.texts["friend_invited_you"],
                          kit::RichStyle{.size = 27, .width = 450, .height = 80, .colour = CREAM},
                          std::span(&who, 1))
      .y = 44;
  const auto isConfirmed = std::make_shared<bool>(false);
  const auto plate = [&context](const char* text, kit::ButtonColour colour) {
    return kit::plateButton(context.texts[text], colour, kit::ButtonSize::small);
  };
  auto& yes =
      body().add<kit::Button>(context, plate("confirm", kit::ButtonColour::green), [this, isConfirmed] {
        *isConfirmed = true;
        hide();
      });
  yes.place({130, 164});
  auto& no = body().add<kit::Button>(context, plate("cancel", kit::ButtonColour::grey), [this] { hide(); });
  no.place({-130, 164});
  // Confirming sends nothing: an invitation that isn't declined is accepted.
  closed = [isConfirmed, &context, &app = app(), friend_] {
    if (*isConfirmed)
      return notify(
          context, app, context.texts["friends_now"] + "\n" + context.texts["wanna_some_badges"],
          friend_.name, context.texts["get_badges"],
          [&context, &app] { app.stage().add<FriendsWindow>(context); }, {}, friend_.avatar);
    context.server.ask(app.stage(), api::DeclineInvite{friend_.id},
                       [&context, &app](const api::Result<api::DeclineInvite>& answer) {
                         if (answer) showInvites(context, app);  // shows the next invitation
                       });
  };
}

namespace {

// The medals are credited when the server confirms that this invitation earns them.
void claim(kit::Context& context, App& app, std::int64_t invite, bool isRewarded) {
  context.server.ask(
      app.stage(), api::ProcessReward{invite},
      [&context, isRewarded](const api::Result<api::ProcessReward>& answer) {
        if (isRewarded && answer && answer->isYes() && answer->isRewarded)
          std::ignore = context.player.wallet.settle({{}, {{store::Goods::badges, INVITE_REWARD_BADGES}}});
      });
}

}

void showInvite(kit::Context& context, App& app, const api::GetNewInvites::Invite& invite) {
  if (!invite.isOwn) return void(app.stage().add<InvitedWindow>(context, invite.other));
  const auto done = [&context, &app, id = invite.id, isRewarded = invite.isRewarded] {
    claim(context, app, id, isRewarded);
  };
  if (invite.isRewarded)
    notify(context, app, context.texts["invite_accepted"], invite.other.name,
           context.texts["get"] + " +" + reward(context), {}, done, invite.other.avatar);
  else
    notify(context, app, context.texts["friends_now"] + "\n" + context.texts["sorry_not_first"],
           invite.other.name, {}, {}, done, invite.other.avatar);
}

void showInvites(kit::Context& context, App& app, Group* quiet) {
  const Ref<Group> place(quiet ? *quiet : app.stage());
  context.server.ask(
      *place, api::GetNewInvites{},
      [&context, &app, place, isQuiet = quiet != nullptr](const api::Result<api::GetNewInvites>& invites) {
        if (!invites || invites->empty()) return;
        const auto& invite = invites->front();
        const std::string key = "invite" + std::to_string(invite.id);
        // Both the base and the headquarters call this.
        if (!context.vars.insert(key).second && invite.isOwn) return;
        const auto show = [&context, &app, invite] { showInvite(context, app, invite); };
        isQuiet ? context.windows.whenFree(*place, show) : show();
      });
}

void addFriends(kit::Context& context) {
  context.windows.add<kit::open::Invites>([&context](Group& view, const kit::open::Invites& wish) -> Node* {
    if (wish.isAbove) return showInvites(context, view.app()), nullptr;
    // The server counts an invitation as delivered when it has answered. So ask only when the player can see
    // it: after the lessons and offers that open soon after the player's return.
    constexpr Ms SETTLED = 1500;
    context.windows.whenFree(view, [&context, &view] {
      view.after(SETTLED, [&context, &view] {
        context.windows.whenFree(view, [&context, &view] { showInvites(context, view.app(), &view); });
      });
    });
    return nullptr;
  });
}

}
