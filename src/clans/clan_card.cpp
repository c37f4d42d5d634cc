#include "clans/clan_card.h"

#include "clans/clan_growth.h"
#include "clans/page_widgets.h"
#include "kit/animations.h"
#include "kit/emblems.h"
#include "kit/icon.h"
#include "kit/message_box.h"
#include "kit/open_windows.h"
#include "kit/press.h"

namespace clans {

using namespace engine;

namespace {
// The picture of a prize. Line 1 of a clan (power) brings units, line 2 (wisdom) gadgets, line 3 (wealth)
// coins, steel or soldiers.
Node& addIcon(const Pane& where, kit::Context& context, int line, int id) {
  using store::Currency;
  if (line == 1) return where.fit<kit::Icon>(context, kit::Icon::unit, id);
  if (line == 2) return where.fit<kit::Icon>(context, kit::Icon::gadget, id);
  return where.fit<kit::Icon>(context, id == 2   ? Currency::steel
                                       : id == 3 ? Currency::soldiers
                                                 : Currency::balance);
}
}

ClanCard::ClanCard(Parent parent, kit::Context& context, Vec size)
    : Group(parent),
      context(context),
      size(size),
      plate(&add<Picture>("gui/kit/row-bg", size)),
      face(&add<Group>()) {
  kit::blockTouches(*this);
}

void ClanCard::clear(bool isOwn) {
  face->clear();
  plate->visible = isOwn;
  face->scale(isOwn ? 0.92f : 1);  // fits into the frame of the plate
}

void ClanCard::showOther(const api::ClanPlace& clan, std::function<void()> join) {
  clear(false);
  const Vec half{size.x / 2 - 7, size.y};  // the right half; the war board stands in the left one
  Pane card(*face, half, {half.x / 2 + 7, 0});
  card.add<Picture>("gui/kit/plate", half);
  card = card.inside(8, 6);
  card.left(124).add<kit::ClanLogo>(context, clan.flag, 112);
  joinButton = card.bottom(79).add<kit::Button>(context, kit::plateButton(context.texts["join_clan"]),
                                                std::move(join));
  card.text(context.texts["clan"] + " @" + clan.name + '@',
            {.size = 30, .height = 66, .colour = CREAM, .highlight = rgb(0xFDBF44)});
}

void ClanCard::allowJoin(bool isAllowed) {
  if (joinButton) joinButton->setActive(isAllowed);
}

void ClanCard::showOwn(const api::ClanPlace& clan) {
  clear(true);
  addLogo(Pane(*face, size).left(124), clan.flag);
  face->add<kit::Spinner>(context);
}

void ClanCard::showGrowth(const api::GetClanFullInfo::Answer& clan) {
  clear(true);
  constexpr float CELLS[] = {124, 124, 0, 184};
  auto [emblem, level, lines, prize] = Pane(*face, size).cells(CELLS);
  emblem.top(8);
  emblem.bottom(15);
  emblem.bottom(33).inside(6, 0).text(clan.name, {.size = 22, .height = 36, .colour = CREAM});
  addLogo(emblem, clan.growth.flag, clan.members.empty() ? 0 : clan.members.front().id);
  addLevel(level, clan.growth);
  lines = lines.inside(14, 10);
  for (int line = 1; line <= 3; ++line) addLine(lines.top(46), line, clan.growth);
  addPrize(prize, clan.growth);
}

void ClanCard::addLevel(Pane rest, const api::ClanGrowth& growth) {
  rest = rest.inside(0, 10);
  rest.top(24).write(context.texts["current_specialization"], 18, SAND);
  rest.top(28, 2).write(context.texts[LINES[std::size_t(growth.line - 1)]], 25, GOLD);
  rest.top(24).write(context.texts["clan_level"], 18, SAND);
  auto& info = rest.right(36).add<Picture>("gui/basescene/info-icon", Vec{36, 36});
  kit::onPress(
      context, info, [this, canFall = growth.level.level > 1] { explainGrowth(canFall); }, kit::Press::push);
  kit::shake(rest.add<Picture>("gui/kit/laurels", Vec{70, 59}), 1500, {0, 1});
  rest.write(std::to_string(growth.level.level), 28, GOLD);
}

void ClanCard::explainGrowth(bool canFall) {
  std::string text = context.texts["clan_bars"];
  for (std::size_t line = 0; line < LINES.size(); ++line)
    text += '\n' + context.texts.withColon(LINES[line]) + ' ' + context.texts.list("clan_prizes")[line];
  if (canFall) text += '\n' + context.texts["clan_clock"];
  kit::showNotice(context, app(),
                  {.title = context.texts["clan_upgrade_header"], .text = text, .isLong = canFall});
}

// Shows the points of one specialization (`line`), and its prize at the clan's next level.
void ClanCard::addLine(const Pane& where, int line, const api::ClanGrowth& growth) {
  constexpr float CELLS[] = {46, 0, 92, 32, 58, 34};
  const auto index = std::size_t(line - 1);
  const std::string name = LINES[index];
  const auto [sign, words, points, arrow, prize, count] = where.cells(CELLS);
  sign.add<Picture>("gui/clans/clan-spec-" + name, Vec{40, 40});
  words.write(context.texts[name], 22, line == growth.line ? GOLD : CREAM, Align::left);
  points.write(std::to_string(growth.points[index]) + '/' + std::to_string(growth.level.neededPoints), 22,
               SAND);
  const auto& [id, number] = growth.next.prizes[index];
  if (!id && line < 3) return;
  arrow.add<Picture>("gui/kit/arrow-right", Vec{20, 20});
  addIcon(prize.inside(0, 3), context, line, id);
  count.write(std::to_string(number), 20, CREAM);
}

// What a victory brings at the clan's present level, and the time until the clan may lose this level.
void ClanCard::addPrize(Pane rest, const api::ClanGrowth& growth) {
  const auto& [id, number] = growth.level.prizes[std::size_t(growth.line - 1)];
  rest.bottom(8);
  rest.top(40).inside(12).write(context.texts["your_prize"], 20, SAND);
  auto& timer =
      rest.bottom(44).add<kit::CountdownPlate>(context, nullptr, core::HOUR, kit::CountdownPlate::inHours);
  timer.scale(0.8f);
  timer.start(growth.levelSince + api::CLAN_LEVEL_TIME - context.player.now());
  addIcon(rest.inside(46, 2), context, growth.line, id);
  const Pane count = rest.right(88).bottom(26);
  count.add<Picture>("gui/basescene/count", Vec{34, 36});
  count.write(std::to_string(number), 19, CREAM);
}

void ClanCard::addLogo(const Pane& where, int logo, std::int64_t leader) {
  auto& sign = where.add<Group>();
  sign.add<kit::ClanLogo>(context, logo, 104);
  const bool isLeader = leader > 0 && leader == context.player.getSetting("id");
  if (!isLeader || !context.windows.has<kit::open::AskForLogo>()) return;
  auto& pen = sign.add<Picture>("gui/popups/edit-btn", Vec{36, 38});
  pen.place({40, -36});
  kit::onPress(context, pen, [this] { context.windows.open(kit::open::AskForLogo{}); }, kit::Press::push);
}

}
