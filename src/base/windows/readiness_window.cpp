#include "base/windows/readiness_window.h"

#include <algorithm>

#include "base/open_base.h"
#include "kit/colours.h"
#include "kit/icon.h"
#include "kit/message_box.h"
#include "kit/price_button.h"
#include "kit/windows.h"
#include "player/records.h"
#include "player/wallet.h"
#include "store/dictionary.h"

namespace base {

using namespace engine;
using kit::Pane;

namespace {

using kit::CREAM, kit::GOLD;

}

ReadinessWindow::ReadinessWindow(Parent parent, kit::Context& context, const store::dict::HForce& wanted)
    : Popup(parent, context,
            {.frame = "gui/basescene/popup-914x711", .title = context.texts["army_outdated"]}),
      now(home::readinessFor(context.player, wanted)) {
  const core::Texts& texts = context.texts;
  const char* words[] = {"update_note1", "update_note2", "update_note3"};
  const core::Placeholder value{
      "##1", now.step == home::Readiness::research
                 ? '"' + std::string(context.player.dict.research[wanted.research_id].name) + "\"."
                 : texts.numbered("level_rod", now.level)};
  Pane rest(body(), {810, 612}, {0, 41});
  rest.top(90).inside(25).text(texts[words[now.step]], {.size = 28, .colour = CREAM}, std::span(&value, 1));
  addCards(rest.top(220));
  addStep(rest);
}

// Shows first what the player has reached, then what is missing. The sign between two cards is green if the
// player has reached both.
void ReadinessWindow::addCards(Pane rest) {
  const bool isMet[] = {now.hasHeadquarters, now.hasLaboratory, now.hasResearch};
  std::vector<int> order{0, 1, 2};
  std::ranges::stable_partition(order, [&](int i) { return isMet[i]; });
  for (const int i : order) {
    if (i != order.front()) {
      const bool isGreen = i == order[1] && now.met() == 2;
      rest.left(0).add<Picture>(isGreen ? "gui/kit/btn-round-green" : "gui/kit/btn-round-red", Vec{34, 34});
    }
    addCard(rest.left(270).inside(25, 0), i, isMet[i]);
  }
}

void ReadinessWindow::addCard(Pane rest, int step, bool isMet) {
  const player::Player& player = context.player;
  const store::dict::HForce& wanted = *now.wanted;
  rest.add<Picture>(isMet ? "gui/kit/card-bg" : "gui/kit/card-bg-sel", rest.size());
  if (!isMet) Pane(rest).right(36).top(36).add<Picture>("gui/kit/excl", Vec{40, 40});
  rest = rest.inside(15, 25);
  Pane picture = rest.top(110);
  if (step == home::Readiness::research) {
    picture.inside(20, 0).fit<kit::Icon>(context, kit::Icon::research, wanted.research_id);
    rest.write(player.dict.research[wanted.research_id].name, 23, GOLD);
    return;
  }
  const bool isHQ = step == home::Readiness::headquarters;
  picture.inside(10, 0).fit<kit::Icon>(context, kit::Icon::building,
                                       isHQ ? player.edition.hqId : player.edition.labId);
  rest.top(40).write(context.texts["required_level"], 20, CREAM);
  rest.write(core::roman(isHQ ? wanted.hp_level : wanted.lab_level), 30, GOLD);
}

void ReadinessWindow::addStep(Pane rest) {
  const core::Texts& texts = context.texts;
  player::Player& player = context.player;
  if (player.wallet.canPay(now.price)) {
    const char* words = now.step == home::Readiness::research ? "to_research" : "upgrade";
    rest.add<kit::PriceButton>(context, kit::PriceStyle{.size = {320, 79}, .words = texts[words]}, now.price,
                               [this] {
                                 if (now.price.currency != store::Currency::badges) return take();
                                 kit::askToPay(this->context, app(),
                                               {.title = this->context.texts["upgrade"],
                                                .price = now.price,
                                                .agreed = [self = Ref<ReadinessWindow>(*this)] {
                                                  if (self) self->take();
                                                }});
                               });
    return;
  }
  Pane words = rest.left(355, 45);
  if (now.step == home::Readiness::headquarters) return addMission(words, rest.add<Group>());

  // Offers a pack of resources for real money. After the purchase, the upgrade or research begins at once.
  words.right(80).add<kit::Icon>(context, now.price.currency, 0.6f);
  words.write(texts.withColon("required") + ' ' + std::to_string(now.price.amount), 26, GOLD, Align::right);
  context.windows.open(ResourcesOffer{[self = Ref<ReadinessWindow>(*this), &player, step = now] {
                         if (home::takeStep(player, step) && self) self->hide();
                       }},
                       &rest.add<Group>());
}

void ReadinessWindow::take() {
  if (home::takeStep(context.player, now)) hide();
}

void ReadinessWindow::addMission(Pane words, Group& card) {
  const player::Player& player = context.player;
  const int number = home::missionForMedals(player);
  const core::Placeholder price{"##1", std::to_string(now.price.amount)};
  words.text(context.texts["update_note4"], {.size = 24, .height = 80, .colour = CREAM},
             std::span(&price, 1));
  const store::dict::Mission& mission = player.dict.missions[number];
  Pane rest(card, {370, 96});
  rest.add<Picture>("gui/kit/btn-wide-blue", Vec{420, 120});
  rest.top(36).write(std::to_string(number) + ". " + std::string(mission.name), 25);
  rest.top(22).write(mission.dates, 17, CREAM);
  const auto reached = player.records.reachedObjectives(number);
  rest.left((rest.width() - 40 * float(core::OBJECTIVES.size())) / 2);
  for (const core::Objective objective : core::OBJECTIVES)
    rest.left(40).add<Picture>("gui/hq/icon-medals", Vec{32, 32}).look.saturation =
        reached.contains(objective) ? 1 : 0;
  if (number > player.dict.missions.size()) return;
  kit::onPress(context, card, [this, number] {
    closed = [&context = context, &view = context.windows.currentView(), number] {
      context.windows.open(ToMissions{number}, &view);
    };
    hide();
  });
}

}
