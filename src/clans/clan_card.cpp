#include "clans/clan_card.h"

#include "clans/clan_growth.h"
#include "clans/page_widgets.h"
#include "kit/animations.h"
#include "kit/emblems.h"
#include "kit/icon.h"
#include "kit/press.h"
#include "kit/support.h"
#include "kit/window.h"
#include "kit/windows.h"

namespace clans {

using namespace engine;

namespace {
constexpr std::int64_t LEVEL_LASTS = 3 * core::DAY;  // without victories it falls

Node& addPrizeIcon(Group& to, kit::Context& context, int line, int id) {
  using store::Currency;
  if (line == 1) return to.add<kit::Icon>(context, kit::Icon::unit, id);
  if (line == 2) return to.add<kit::Icon>(context, kit::Icon::gadget, id);
  return to.add<kit::Icon>(context, id == 2   ? Currency::steel
                                    : id == 3 ? Currency::soldiers
                                              : Currency::balance);
}

void addCount(Group& to, int number, Vec at) {
  to.add<Picture>("gui/basescene/count", Vec{34, 36}).place(at);
  write(to, std::to_string(number), 19, at + Vec{0, -1}, CREAM, 28);
}
}

ClanCard::ClanCard(Parent parent, kit::Context& context, Vec size)
    : Group(parent),
      context(context),
      size(size),
      plate(&add<Picture>("gui/kit/row-bg", size)),
      face(&add<Group>()) {
  kit::block(*this);
}

void ClanCard::clear(bool isOwn) {
  face->clear();
  plate->visible = isOwn;
  face->scale(isOwn ? 0.92f : 1);  // within the plate's frame
}

void ClanCard::offer(const api::ClanPlace& clan, std::function<void()> join) {
  clear(false);
  const Vec half{size.x / 2 - 7, size.y};  // the war board stands beside it
  Group& card = face->add<Group>();
  card.x = half.x / 2 + 7;
  card.add<Picture>("gui/kit/plate", half);
  card.add<kit::ClanLogo>(context, clan.flag, 112).x = 70 - half.x / 2;
  card.add<kit::RichText>(
          context.texts["clan"] + " @" + clan.name + '@',
          kit::RichStyle{
              .size = 30, .width = half.x - 150, .height = 66, .colour = CREAM, .highlight = rgb(0xFDBF44)})
      .place({62, -38});
  auto& button = card.add<kit::Button>(context, kit::plateButton(context.texts["join_clan"]));
  button.place({62, 34});
  button.listener = [&button, join = std::move(join)] {
    button.setActive(false);
    join();
  };
  joinButton = button;
}

void ClanCard::allowJoin(bool isAllowed) {
  if (joinButton) joinButton->setActive(isAllowed);
}

void ClanCard::showOwn(const api::ClanPlace& clan) {
  clear(true);
  addLogo(clan.flag, 0, {62 - size.x / 2, 0});
  face->add<kit::Spinner>(context);
}

void ClanCard::showGrowth(const api::GetClanFullInfo::Answer& clan) {
  const api::ClanGrowth& growth = clan.growth;
  const auto line = std::size_t(growth.line - 1);
  clear(true);
  const float left = -size.x / 2;
  addLogo(growth.flag, clan.members.empty() ? 0 : clan.members.front().id, {left + 62, -14});
  write(*face, clan.name, 22, {left + 62, size.y / 2 - 24}, CREAM, 112);

  write(*face, context.texts["current_specialization"], 18, {left + 186, -50}, SAND, 124);
  write(*face, context.texts[LINES[line]], 25, {left + 186, -24}, GOLD, 124);
  write(*face, context.texts["clan_level"], 18, {left + 186, 12}, SAND, 124);
  auto& laurels = face->add<Picture>("gui/kit/laurels", Vec{70, 59});
  laurels.place({left + 186, 46});
  kit::shake(laurels, 1500, {0, 1});
  write(*face, std::to_string(growth.level.level), 28, {left + 186, 45}, GOLD, 44);

  for (int i = 1; i <= 3; ++i) addLine(i, growth, {left + 446, float(i - 2) * 50});

  const float right = size.x / 2 - 92;
  write(*face, context.texts["your_prize"], 20, {right, 20 - size.y / 2}, SAND, 160);
  const auto& [id, number] = growth.level.prizes[line];
  kit::fitInto(addPrizeIcon(*face, context, growth.line, id), {92, 70}, {right, -6});
  addCount(*face, number, {right + 48, 22});
  auto& timer = face->add<kit::Timer>(context, nullptr, core::HOUR, kit::Timer::inHours);
  timer.scale(0.8f);
  timer.place({right, size.y / 2 - 22});
  timer.start(growth.prizeDate + LEVEL_LASTS - context.player.now());
}

// Points towards the next level, and what it will bring.
void ClanCard::addLine(int line, const api::ClanGrowth& growth, Vec at) {
  const auto index = std::size_t(line - 1);
  const std::string name = LINES[index];
  face->add<Picture>("gui/clans/clan-spec-" + name, Vec{40, 40}).place(at + Vec{-164, 0});
  write(*face, context.texts[name], 22, at + Vec{-138, 0}, line == growth.line ? GOLD : CREAM, 104,
        Align::left);
  write(*face, std::to_string(growth.points[index]) + '/' + std::to_string(growth.level.needWins), 22,
        at + Vec{14, 0}, SAND, 92);
  const auto& [id, number] = growth.next.prizes[index];
  if (!id && line < 3) return;
  face->add<Picture>("gui/kit/arrow-right", Vec{20, 20}).place(at + Vec{76, 0});
  kit::fitInto(addPrizeIcon(*face, context, line, id), {58, 44}, at + Vec{120, 0});
  write(*face, std::to_string(number), 20, at + Vec{166, 0}, CREAM, 34);
}

void ClanCard::addLogo(int logo, std::int64_t leader, Vec at) {
  auto& sign = face->add<kit::ClanLogo>(context, logo, 104);
  sign.place(at);
  const bool isLeader = leader > 0 && leader == context.player.getSetting("id");
  if (!isLeader || !context.windows.has<kit::open::Support>()) return;
  auto& pen = face->add<Picture>("gui/popups/edit-btn", Vec{36, 38});
  pen.place(at + Vec{40, -36});
  kit::onPress(context, pen, [this] { askForLogo(); }, kit::Press::push);
}

// A logo of its own is drawn by people: the leader sends them his picture.
void ClanCard::askForLogo() {
  auto& box = app().stage().add<kit::Window>(context, kit::WindowStyle{.kind = kit::WindowKind::info,
                                                                       .title = context.texts["information"],
                                                                       .removeOnClose = true});
  box.body()
      .add<kit::RichText>(context.texts["send_logo_info"],
                          kit::RichStyle{.size = 28, .width = 460, .height = 120})
      .y = -24;
  box.body()
      .add<kit::Button>(
          context, kit::plateButton(context.texts["send"]),
          [&box, &context = context] {
            context.windows.open(kit::open::Support{
                "Change clan logo", "Hi, I want to change clan logo. The picture in attachment. REQUEST: " +
                                        std::to_string(context.player.getSetting("id"))});
            box.hide();
          })
      .y = 118;
  box.show();
}

}
