#include "clans/members_list.h"

#include "api/server.h"
#include "clans/membership_notices.h"
#include "clans/page_widgets.h"
#include "kit/animations.h"
#include "kit/countdown.h"
#include "kit/emblems.h"
#include "kit/icon.h"
#include "kit/message_box.h"
#include "kit/press.h"
#include "kit/shade.h"
#include "online/leaderboard.h"
#include "player/player.h"

namespace clans {

using namespace engine;

namespace {
constexpr float MEMBER = 62, POST_ROW = 78, HEADING = 40;
constexpr int POSTS = api::CLAN_POSTS, LONG_AWAY = 7;  // LONG_AWAY in days
using core::DAY;
}

MembersList::MembersList(Parent parent, kit::Context& context, Vec size, std::function<void()> changed)
    : Group(parent),
      context(context),
      size(size),
      changed(std::move(changed)),
      list(add<ListView>(Vec{size.x - 12, size.y - HEADING - 12})) {
  auto& ground = add<Box>(Vec{size.x, size.y - HEADING}, DARK, 12);
  ground.y = HEADING / 2;
  ground.toBack();
  list.y = HEADING / 2;
  kit::shadeEnds(list);
  head = &add<Group>();
  head->y = (HEADING - size.y) / 2;
  wait();
}

void MembersList::wait() {
  list.rows({}, [](Group&, int) {});
  head->clear();
  if (request) request->remove();
  if (spinner) spinner->remove();
  spinner = add<kit::Spinner>(context);
}

void MembersList::fail() {
  if (!spinner) return;  // keeps the list that is shown
  wait();
  spinner->giveUp(size.x - 40);
}

void MembersList::show(const api::GetClanFullInfo::Answer& latest) {
  const bool isWaiting =
      context.player.getSetting("clan_id_temp") > 0 && latest.id != context.player.getSetting("clan_id");
  const auto isSame = [](const api::Member& a, const api::Member& b) {
    return a.id == b.id && a.isPending == b.isPending && a.wins == b.wins;
  };
  const bool isUpdate = !spinner && clan.id == latest.id && bool(request) == isWaiting;
  if (isUpdate && std::ranges::equal(clan.members, latest.members, isSame)) return;
  const float position = isUpdate ? list.position() : 0;  // the player may be reading the list
  wait();
  spinner->remove();
  clan = latest;
  if (isWaiting) return showRequest();

  const std::int64_t id = context.player.getSetting("id");
  post = 0;
  for (std::size_t i = 0; i < POSTS && i < clan.members.size(); ++i)
    if (clan.members[i].id == id) post = int(i) + 1;

  const auto count = std::ranges::count_if(clan.members, [](const auto& member) { return member.id > 0; });
  Pane rest(*head, {size.x, HEADING});
  rest.left(12);
  rest.left(206).write(context.texts["clan_members"], 25, CREAM, Align::left);
  rest.left(32, 3).add<Picture>("gui/popups/vk-group", Vec{32, 30});
  rest.left(70).write(std::to_string(count) + '/' + std::to_string(api::CLAN_MEMBERS), 25, GOLD);

  std::vector<float> heights(std::max<std::size_t>(clan.members.size(), POSTS), MEMBER);
  std::fill_n(heights.begin(), POSTS, POST_ROW);
  heights.insert(heights.begin(), HEADING);
  online::fillRows(list, std::move(heights), 1 + POSTS, [this](Group& row, int i) {
    if (i)
      fillRow(row, i);
    else
      drawHeading(row);
  });
  list.jumpTo(position);
  if (!isUpdate) kit::flyIn(list);
}

// Shows the days until the next war for the posts of leader and deputies.
void MembersList::drawHeading(Group& row) {
  const Vec size{list.size.x, HEADING};
  Pane rest = Pane(row, size, size * 0.5f).inside(6);
  if (clan.nextLeaderWar > 0) {
    const Pane days = rest.right(92, 6);
    days.add<Picture>("basescene/timer-red", Vec{92, 34});
    days.inside(7).write(
        kit::daysText(context.texts, std::max<std::int64_t>((clan.nextLeaderWar + DAY / 2) / DAY, 1)), 21,
        CREAM);
  }
  rest.write(context.texts["clan_leaders"], 22, GOLD, Align::left);
}

void MembersList::fillRow(Group& row, int place) {
  constexpr const char* GROUNDS[] = {"gold", "silver", "bronze", "def"};
  constexpr const char* POST_NAMES[] = {"leader", "first_deputy", "second_deputy"};
  constexpr Colour COLOURS[] = {rgb(0xFFC145), rgb(0xB5EDF7), rgb(0xFDAA7E)};
  const bool hasPost = place <= POSTS;
  const Vec size{list.size.x, hasPost ? POST_ROW : MEMBER};
  Pane rest(row, size, size * 0.5f);
  rest.add<Picture>("gui/netplay/item-" + std::string(GROUNDS[std::min(place, POSTS + 1) - 1]),
                    size - Vec{4, 4});
  rest = rest.inside(8, hasPost ? 10 : 4);
  const Pane number = rest.left(34), flag = rest.left(34), avatar = rest.left(54, 4);
  const api::Member *first = clan.members.data(),
                    *member = std::size_t(place) <= clan.members.size() ? first + place - 1 : nullptr;
  const bool isThere = member && member->id;
  if (hasPost) {
    rest.right(8);
    const auto post = std::size_t(place) - 1;
    (isThere ? rest.bottom(29) : rest).write(context.texts[POST_NAMES[post]], 19, COLOURS[post], Align::left);
    if (!isThere) number.write("–", 30, GREY);
  }
  if (!isThere) return;

  if (member->isPending)
    number.add<Picture>("gui/force/excl-icon", Vec{30, 30});
  else
    number.write(std::to_string(place - std::count_if(first, member, std::mem_fn(&api::Member::isPending))),
                 25, hasPost ? GOLD : SAND);
  kit::addCountryFlag(flag.add<Group>(), member->flag, {30, 20});
  avatar.add<kit::Avatar>(std::to_string(member->avatar), 46);
  if (member->isPremium) rest.left(26, 4).add<Picture>("gui/premium/badge", Vec{26, 26});
  if (!hasPost) drawWins(rest, *member);
  const bool isAway = !hasPost && member->daysAway >= LONG_AWAY;
  if (isAway) {
    Pane days = rest.bottom(27);
    days.left(18, 6).fit<Picture>("gui/basescene/clock-icon-blue");
    days.write(kit::daysText(context.texts, member->daysAway), 18, GREY, Align::left);
  }
  rest.write(shortened(app(), member->name, 25, rest.width()), 25, isAway ? GREY : CREAM, Align::left);
}

void MembersList::drawWins(Pane& row, const api::Member& member) {
  drawButtons(row, member);
  row.right(12);
  row.right(40).write(std::to_string(member.wins), 23, member.isPending ? GREY : SAND);
  row.right(24, 8).add<kit::Trophy>(context).setGrey(member.isPending);
}

void MembersList::drawButtons(Pane& row, const api::Member& member) {
  const auto addButton = [&](const char* plate, const char* sign, std::function<void()> pressed) {
    auto& button = row.right(46).add<Group>();
    button.add<Picture>(plate, Vec{42, 43});
    button.add<Picture>(sign, Vec{24, 24}).y = -1;
    kit::onPress(context, button, std::move(pressed), kit::Press::push);
  };
  // The buttons keep copies, because they may outlive `member`.
  const std::int64_t id = member.id;
  const auto answered = [this](const auto& answer) {
    if (!answer.isHeard()) return void(kit::showMessageWindow(context, app(), kit::Message::disconnect));
    if (answer) changed();  // also after a no: the list was out of date
  };
  if (post == 1)
    addButton("gui/kit/btn-round-red", "gui/kit/cross", [this, member, id, answered] {
      confirm(*this, context, context.texts["remove_clan_member"], member.name,
              [this, id, answered] { context.server.ask(*this, api::ExpelClanMember{id}, answered); });
    });
  if (post && member.isPending)
    addButton("gui/kit/btn-round-green", "gui/kit/check", [this, member, id, answered] {
      confirm(*this, context, context.texts["add_clan_member"], member.name,
              [this, id, answered] { context.server.ask(*this, api::AcceptClanMember{id}, answered); });
    });
}

// The player has asked to join a clan. They can withdraw the request, or remind the clan once an hour.
void MembersList::showRequest() {
  if (request) request->remove();
  auto& panel = add<Group>();
  request = panel;
  const auto redraw = [this, &panel] { panel.after(0, [this] { showRequest(); }); };
  Pane rest(panel, size);
  rest.bottom(9);
  rest.bottom(86).add<kit::Button>(context, kit::plateButton(context.texts["cancel"]),
                                   [this] { withdraw(); });
  auto& button = rest.bottom(86).add<kit::Button>(
      context, kit::plateButton(context.texts["inform_join_request"], kit::ButtonColour::orange));
  const Pane clock = rest.bottom(44);
  rest.top(30);
  auto& heading = rest.top(40).inside(20).write(context.texts["request_status"], 30, GOLD);
  // Names the clan, because the player may have opened another one meanwhile.
  context.server.ask(heading, api::GetClanFullInfo{context.player.getSetting("clan_id_temp")},
                     [this, &heading](const api::Result<api::GetClanFullInfo>& asked) {
                       if (asked)
                         heading.setText(context.texts.withColon("request_status") + ' ' + asked->name);
                     });
  addExplanation(rest, context.texts["join_request_in_moderation"]);
  const std::int64_t locked =
      context.player.getSetting("join_notification") + core::HOUR - context.player.now();
  button.setGrey(locked > 0);
  button.setLocked(locked > 0);
  if (locked > 0) clock.add<kit::CountdownPlate>(context, redraw, 0).start(locked);
  button.listener = [this, redraw] {
    context.player.setSetting("join_notification", context.player.now());
    context.server.send(api::JoinNotification{context.player.getSetting("clan_id_temp")});
    redraw();
  };
}

void MembersList::withdraw() {
  context.server.ask(*this, api::ExpelClanMember{context.player.getSetting("id")},
                     [this](const api::Result<api::ExpelClanMember>& answer) {
                       if (!answer)
                         return void(kit::showMessageWindow(context, app(), kit::Message::disconnect));
                       // Otherwise, the clan has answered before, and a notice tells how.
                       if (answer->isYes())
                         context.player.setSetting("clan_id_temp", MembershipNotices::WITHDRAWN);
                       context.server.updateMyData();
                       changed();
                     });
}

}
