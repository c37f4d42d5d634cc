#include "social/friends.h"

#include "api/server.h"
#include "base/news.h"
#include "kit/colours.h"
#include "kit/icon.h"
#include "kit/message_box.h"
#include "kit/open_windows.h"
#include "kit/overlays.h"
#include "player/player.h"
#include "player/wallet.h"
#include "shop/shop_widgets.h"
#include "social/small_popup.h"

namespace social {

using namespace engine;
using kit::CREAM, kit::GOLD, kit::Pane;

namespace {

constexpr Vec ROW{400, 92};
constexpr int INVITE_REWARD_BADGES = 8;

void drawPlayer(Pane row, kit::Context& context, const api::Friend& person, bool isSelf) {
  auto& ground = row.add<Picture>("gui/popups/friend-item", row.size());
  if (isSelf) ground.look.hue = -40;
  row = row.inside(0, 12);
  row.left(80).inside(8, 0).write(std::to_string(person.position), 34, GOLD);
  row.left(68, 16).add<kit::Avatar>(std::to_string(person.avatar), 74);
  row.right(16);
  row.top(36).write(person.name, 25, {}, Align::left);
  row.right(24);
  row.left(row.write(context.texts.withColon("wins_count"), 19, CREAM, Align::left).width + 20);
  row.left(28).add<Picture>("gui/popups/cup", Vec{28, 28});
  row.write(std::to_string(person.wins), 21, GOLD, Align::right);
}

api::Friend ownProfile(const player::Player& player) {
  return {player.getSetting("id"), player.getText("username"), int(player.getSetting("last_rating")),
          int(player.getSetting("wins")), int(player.getSetting("avatar"))};
}

std::string rewardText(const kit::Context& context) {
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
  addClose({34 - frame().x / 2, 34 - frame().y / 2}, "gui/popups/back-btn");
  Pane left(body(), {838, 548}, {0, 14}), right = left.right(410, 18);
  left.top(48).write(context.texts["profile"], 27, GOLD);
  right.top(48).write(context.texts["friendslist"], 27, GOLD);
  profile = &left.top(ROW.y, 13).add<Group>();
  drawProfile(ownProfile(context.player));
  addOffer(left.top(230));
  Pane info = left.bottom(130);
  info.add<Picture>("gui/popups/bottom-info-bg", Vec{ROW.x, info.height()});
  info.left(88).add<Picture>("gui/nii/info-icon-big", Vec{46, 47});
  info.right(32);
  info.text(context.texts["only_first_inviter"],
            {.size = 22, .height = 90, .align = Align::left, .colour = CREAM});

  constexpr float NEXT = 30;  // this much of the sixth row shows that the list goes on
  list = &right.add<ScrollView>(right.size() + Vec{0, NEXT});
  list->y += NEXT / 2;
  auto& waiting = list->content().add<kit::Spinner>(context);
  waiting.place({ROW.x / 2, 120});
  context.server.ask(*this, api::GetAllFriends{},
                     [this, &waiting](const api::Result<api::GetAllFriends>& friends) {
                       if (!friends) return waiting.giveUp(360);
                       fill(*friends);
                     });
}

void FriendsWindow::addOffer(Pane offer) {
  offer.add<Picture>("gui/popups/invite-bg", Vec{ROW.x, offer.height()});
  offer = offer.inside(30, 20);
  const core::Placeholder medals[] = {{"##1", rewardText(context)}};
  offer.top(96).text(context.texts["you_can_get_badges"], {.size = 27, .height = 90, .colour = CREAM},
                     medals);
  shop::addMedalsButton(offer.add<Group>(), context, context.texts["to_invite"],
                        [this] { app().stage().add<InviteWindow>(context); });
}

void FriendsWindow::drawProfile(const api::Friend& player) {
  profile->clear();
  drawPlayer({*profile, ROW}, context, player, false);
}

void FriendsWindow::fill(const std::vector<api::Friend>& friends) {
  list->content().clear();
  Pane rest(*list);
  const auto next = [&rest] { return rest.top(ROW.y, 8).inside(5); };
  for (const api::Friend& person : friends) {
    const bool isSelf = person.id == context.player.getSetting("id");
    if (isSelf) {
      context.player.setSetting("last_rating", person.position);
      drawProfile(person);
      // Leaves the player out of the list if there are no friends to compare with.
      if (friends.size() == 1) continue;
    }
    drawPlayer(next(), context, person, isSelf);
  }
  if (list->content().count() == 0) next().inside(20).write(context.texts["none_so_far"], 23, CREAM);
  if (friends.empty() || !context.windows.has<kit::open::Community>()) return;
  Group& search = next().add<Group>();
  Pane line(search, ROW);
  line.add<Picture>("gui/popups/vk-search", ROW);
  line.left(100).add<Picture>("gui/popups/vk-group", Vec{62, 62});
  line.right(40);
  const core::Placeholder network[] = {{"##1", context.texts.language == "ru" ? "VK" : "FB"}};
  line.text(context.texts["find_friends_in_vk"], {.size = 23, .height = 70, .align = Align::left}, network);
  kit::onPress(context, search, [this] { context.windows.open(kit::open::Community{}); });
}

InviteWindow::InviteWindow(Parent parent, kit::Context& context)
    : Popup(parent, context,
            {.frame = "gui/popups/popup-small", .title = context.texts["invite"], .isSilent = true}) {
  Pane field = addField(*this);
  field.top(108).text(context.texts["invite_input_desc"], {.size = 26, .colour = CREAM});
  name = &field.add<kit::InputBox>(
      context, kit::InputStyle{.placeholder = context.texts["invite_placeholder"], .limit = 40});
  name->submitted = [this] { name->leave(); };
  addButton(*this, context, kit::plateButton(context.texts["to_invite"]), [this] { send(); });
}

void InviteWindow::send() {
  if (closing() || !name->finish()) return;
  using api::SendInvite;
  context.server.ask(app().stage(), SendInvite{name->value()},
                     [&context = context, &app = app()](const api::Result<SendInvite>& answer) {
                       if (!answer) {
                         kit::showMessageWindow(context, app, kit::Message::disconnect);
                         return;
                       }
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

ReceivedInviteWindow::ReceivedInviteWindow(Parent parent, kit::Context& context, const api::Friend& friend_)
    : Popup(parent, context,
            {.frame = "gui/popups/popup-small", .title = context.texts["invite"], .isSilent = true}) {
  Pane field = addField(*this);
  field.top(120).add<kit::Avatar>(std::to_string(friend_.avatar), 110);
  const core::Placeholder who[] = {{"##1", friend_.name}};
  field.text(context.texts["friend_invited_you"], {.size = 27, .height = 80, .colour = CREAM}, who);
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
    // Then shows the next invitation, unless the answer was late and the player has gone to a battle.
    context.server.ask(app.stage(), api::DeclineInvite{friend_.id},
                       [&context, &app](const api::Result<api::DeclineInvite>& answer) {
                         if (answer && app.scenes.at<base::OpenBase>()) showInvites(context, app, true);
                       });
  };
}

namespace {

// Tells the server that the player has seen the message about an accepted invitation. Medals for the
// invitation are credited after the server's confirmation.
void claim(kit::Context& context, App& app, std::int64_t invite, bool isRewarded) {
  context.server.ask(app.stage(), api::ProcessReward{invite},
                     [&context, isRewarded](const api::Result<api::ProcessReward>& answer) {
                       if (isRewarded && answer && answer->isYes() && answer->isRewarded)
                         std::ignore =
                             context.player.wallet.credit({{store::Goods::badges, INVITE_REWARD_BADGES}});
                     });
}

}

void showInvite(kit::Context& context, App& app, const api::GetNewInvites::Invite& invite) {
  if (!invite.isOwn) return void(app.stage().add<ReceivedInviteWindow>(context, invite.other));
  const auto done = [&context, &app, id = invite.id, isRewarded = invite.isRewarded] {
    claim(context, app, id, isRewarded);
  };
  if (invite.isRewarded)
    notify(context, app, context.texts["invite_accepted"], invite.other.name,
           context.texts["get"] + " +" + rewardText(context), {}, done, invite.other.avatar);
  else
    notify(context, app, context.texts["friends_now"] + "\n" + context.texts["sorry_not_first"],
           invite.other.name, {}, {}, done, invite.other.avatar);
}

void showInvites(kit::Context& context, App& app, bool isPatient) {
  const auto answered = [&context, &app, isPatient](const api::Result<api::GetNewInvites>& invites) {
    if (!invites || invites->empty()) return;
    const auto& invite = invites->front();
    // Shows the answer to an invitation only once, although two places ask for it: the home base when the
    // player arrives, and the window of the headquarters.
    if (!context.inbox.seenInvites.insert(invite.id).second && invite.isOwn) return;
    const auto show = [&context, &app, invite] { showInvite(context, app, invite); };
    // If the player has left the base meanwhile, the invitation waits for their return.
    if (isPatient)
      base::whenHome(app.stage(), context, show);
    else
      show();
  };
  context.server.ask(app.stage(), api::GetNewInvites{}, answered);
}

void addFriendWindows(kit::Context& context) {
  context.windows.add<kit::open::Invites>(
      [&context](Group& view, const kit::open::Invites& request) -> Node* {
        if (request.isAbove) {
          showInvites(context, view.app());
          return nullptr;
        }
        // The server sends an invitation from another player only once. So the game asks for invitations only
        // after the lessons and offers that open when the player arrives at the base.
        constexpr Ms ARRIVAL_TIME = 1500;
        context.windows.whenFree(view, [&context, &view] {
          view.after(ARRIVAL_TIME, [&context, &view] {
            context.windows.whenFree(view, [&context, &view] { showInvites(context, view.app(), true); });
          });
        });
        return nullptr;
      });
}

}
