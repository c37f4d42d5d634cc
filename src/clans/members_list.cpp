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
#include "player/player.h"

namespace clans {

using namespace engine;

namespace {
constexpr float MEMBER = 62, POST_ROW = 78, HEADING = 40;
constexpr int POSTS = api::CLAN_POSTS, LONG_AWAY = 7;  // days
using core::DAY;
}

MembersList::MembersList(Parent parent, kit::Context& context, Vec size, std::function<void()> changed)
    : Group(parent),
      context(context),
      size(size),
      changed(std::move(changed)),
      list(add<ListView>(Vec{size.x - 12, size.y - HEADING - 12})) {
  auto& ground = add<Box>(Vec{size.x, size.y - HEADING}, FIELD, 12);
  ground.y = HEADING / 2;
  ground.toBack();
  list.y = HEADING / 2;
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
  if (!spinner) return;  // what he sees may still be true
  wait();
  spinner->giveUp(size.x - 40);
}

void MembersList::show(const api::GetClanFullInfo::Answer& given) {
  const bool isWaiting =
      context.player.getSetting("clan_id_temp") > 0 && given.id != context.player.getSetting("clan_id");
  const auto isSame = [](const api::Member& a, const api::Member& b) {
    return a.id == b.id && a.isPending == b.isPending && a.wins == b.wins;
  };
  if (!spinner && clan.id == given.id && bool(request) == isWaiting &&
      std::ranges::equal(clan.members, given.members, isSame))
    return;  // it stays where he has scrolled it
  wait();
  spinner->remove();
  clan = given;
  if (isWaiting) return showRequest();

  const std::int64_t id = context.player.getSetting("id");
  post = 0;
  for (std::size_t i = 0; i < POSTS && i < clan.members.size(); ++i)
    if (clan.members[i].id == id) post = int(i) + 1;

  const auto count = std::ranges::count_if(clan.members, [](const auto& member) { return member.id > 0; });
  write(*head, context.texts["clan_members"], 25, {12 - size.x / 2, 0}, CREAM, 210, Align::left);
  head->add<Picture>("gui/popups/vk-group", Vec{32, 30}).x = 24;
  write(*head, std::to_string(count) + '/' + std::to_string(api::CLAN_MEMBERS), 25, {78, 0}, GOLD, 70);

  std::vector<float> heights(std::max<std::size_t>(clan.members.size(), POSTS), MEMBER);
  std::fill_n(heights.begin(), POSTS, POST_ROW);
  const bool hasLine = heights.size() > POSTS;
  if (hasLine) heights.insert(heights.begin() + POSTS, DIVIDER);
  heights.insert(heights.begin(), HEADING);
  list.rows(std::move(heights), [this, hasLine](Group& row, int i) {
    if (i-- == 0)
      drawHeading(row);
    else if (hasLine && i == POSTS)
      row.add<Picture>("gui/kit/divider-h", Vec{list.size.x - 30, 4}).place({list.size.x / 2, DIVIDER / 2});
    else
      draw(row, i + 1 - (hasLine && i > POSTS));
  });
  list.jumpTo(0);
  kit::arrange(list);
}

// The posts are fought for: here stands when the next time will be.
void MembersList::drawHeading(Group& row) {
  write(row, context.texts["clan_leaders"], 22, {8, HEADING / 2}, GOLD, 240, Align::left);
  if (clan.nextLeaderWar <= 0) return;
  const Vec at{list.size.x - 50, HEADING / 2};
  row.add<Picture>("basescene/timer-red", Vec{92, 34}).place(at);
  write(row, kit::dayCount(context.texts, std::max<std::int64_t>((clan.nextLeaderWar + DAY / 2) / DAY, 1)),
        21, at - Vec{0, 1}, CREAM, 78);
}

void MembersList::draw(Group& row, int place) {
  constexpr const char* GROUNDS[] = {"gold", "silver", "bronze", "def"};
  const bool hasPost = place <= POSTS;
  const float width = list.size.x, height = hasPost ? POST_ROW : MEMBER, middle = height / 2;
  row.add<Picture>("gui/netplay/item-" + std::string(GROUNDS[std::min(place, POSTS + 1) - 1]),
                   Vec{width - 4, height - 4})
      .place({width / 2, middle});
  const api::Member *first = clan.members.data(),
                    *who = std::size_t(place) <= clan.members.size() ? first + place - 1 : nullptr;
  const auto isPending = [](const api::Member& one) { return one.isPending; };
  const bool isThere = who && who->id;
  if (hasPost) drawPost(row, place, middle + (isThere ? 15 : 0));
  if (!isThere) {
    if (place > POSTS) return;
    write(row, "–", 30, {26, middle - 1}, GREY, 30);
    return;
  }
  if (who->isPending)
    row.add<Picture>("gui/force/excl-icon", Vec{30, 30}).place({26, middle});
  else
    write(row, std::to_string(place - std::count_if(first, who, isPending)), 25, {26, middle - 1},
          place <= POSTS ? GOLD : SAND, 34);
  kit::addCountryFlag(row, who->flag, {30, 20}).place({60, middle});
  row.add<kit::Avatar>(std::to_string(who->avatar), 46).place({104, middle});
  constexpr float NAME = 134;
  if (who->isPremium)
    row.add<Picture>("gui/premium/badge", Vec{26, 26}).place({NAME + 12, middle - 12 * hasPost});
  const float name = NAME + (who->isPremium ? 30.f : 0.f);
  const bool mayAct = (post > 0 && who->isPending) || post == 1;
  const float wins = width - (mayAct ? post == 1 && who->isPending ? 150.f : 104.f : 58.f);
  const float room = (hasPost ? width - 16 : wins - 34) - name;
  const bool isAway = !hasPost && who->daysAway >= LONG_AWAY;
  write(row, shortened(app(), who->name, 25, room), 25, {name, middle - 1 - 12 * (hasPost || isAway)},
        isAway ? GREY : CREAM, room, Align::left);
  if (isAway) {
    kit::fitInto(row.add<Picture>("gui/basescene/clock-icon-blue"), {18, 18}, {name + 9, middle + 15});
    write(row, kit::dayCount(context.texts, who->daysAway), 18, {name + 24, middle + 14}, GREY, room - 24,
          Align::left);
  }
  if (hasPost) return;
  auto& cup = row.add<kit::Cup>(context);
  cup.place({wins - 14, middle});
  cup.grayscale(who->isPending);
  write(row, std::to_string(who->wins), 23, {wins + 18, middle - 1}, who->isPending ? GREY : SAND, 40);
  if (mayAct) drawButtons(row, *who);
}

void MembersList::drawPost(Group& row, int place, float y) {
  constexpr const char* POST_NAMES[] = {"leader", "first_deputy", "second_deputy"};
  constexpr Colour COLOURS[] = {rgb(0xFFC145), rgb(0xB5EDF7), rgb(0xFDAA7E)};
  write(row, context.texts[POST_NAMES[place - 1]], 19, {134, y}, COLOURS[place - 1], 220, Align::left);
}

void MembersList::drawButtons(Group& row, const api::Member& who) {
  float x = list.size.x - 30;
  const auto addButton = [&](const char* plate, const char* sign, std::function<void()> pressed) {
    auto& button = row.add<Group>();
    button.place({x, MEMBER / 2});
    button.add<Picture>(plate, Vec{42, 43});
    button.add<Picture>(sign, Vec{24, 24}).y = -1;
    kit::onPress(context, button, std::move(pressed), kit::Press::push);
    x -= 46;
  };
  // The buttons outlive the row's record: they carry their own.
  const std::int64_t id = who.id;
  const auto told = [this](const auto& answer) {
    if (!answer.isHeard()) return void(kit::showMessageWindow(context, app(), kit::Message::disconnect));
    if (answer && answer->isYes()) changed();
  };
  if (post == 1)
    addButton("gui/kit/btn-round-red", "gui/kit/cross", [this, who, id, told] {
      confirm(*this, context, context.texts["remove_clan_member"], who.name,
              [this, id, told] { context.server.ask(*this, api::ExpelClanMember{id}, told); });
    });
  if (who.isPending)
    addButton("gui/kit/btn-round-green", "gui/kit/check", [this, who, id, told] {
      confirm(*this, context, context.texts["add_clan_member"], who.name,
              [this, id, told] { context.server.ask(*this, api::AcceptClanMember{id}, told); });
    });
}

// He has asked a clan and waits. Once an hour he may remind it, and he may think better of it.
void MembersList::showRequest() {
  auto& panel = add<Group>();
  request = panel;
  write(panel, context.texts["request_status"], 30, {0, 70 - size.y / 2}, GOLD, size.x - 40);
  panel.add<Picture>("gui/basescene/info-icon", Vec{40, 41}).place({40 - size.x / 2, -56});
  panel
      .add<kit::RichText>(
          context.texts["join_request_in_moderation"],
          kit::RichStyle{.size = 25, .width = size.x - 120, .height = 130, .align = Align::left})
      .place({24, -56});
  auto& button = panel.add<kit::Button>(
      context, kit::plateButton(context.texts["inform_join_request"], kit::ButtonColour::orange));
  button.y = size.y / 2 - 138;
  const bool isReminded = context.player.now() - context.player.getSetting("join_notification") < core::HOUR;
  button.setGrey(isReminded);
  button.setLocked(isReminded);
  button.listener = [this, &button] {
    button.setGrey(true);
    button.setLocked(true);
    context.player.setSetting("join_notification", context.player.now());
    context.server.send(api::JoinNotification{context.player.getSetting("clan_id_temp")});
  };
  panel.add<kit::Button>(context, kit::plateButton(context.texts["cancel"]), [this] { withdraw(); }).y =
      size.y / 2 - 52;
}

void MembersList::withdraw() {
  context.server.ask(*this, api::ExpelClanMember{context.player.getSetting("id")},
                     [this](const api::Result<api::ExpelClanMember>& answer) {
                       if (!answer)
                         return void(kit::showMessageWindow(context, app(), kit::Message::disconnect));
                       context.player.setSetting("clan_id_temp", MembershipNotices::WITHDRAWN);
                       context.server.updateMyData();
                       changed();
                     });
}

}
