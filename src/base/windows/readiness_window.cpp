#include "base/windows/readiness_window.h"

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
  body()
      .add<kit::RichText>(texts[words[now.step]],
                          kit::RichStyle{.size = 28, .width = 760, .height = 70, .colour = CREAM},
                          std::span(&value, 1))
      .y = -220;
  addCards();
  addStep();
}

// Shows what is reached first, then what is missing. The signs between the cards are green or red.
void ReadinessWindow::addCards() {
  const store::dict::HForce& wanted = *now.wanted;
  const player::Player& player = context.player;
  const bool isMet[] = {now.hasHeadquarters, now.hasLaboratory, now.hasResearch};
  std::vector<int> order;
  for (const bool met : {true, false})
    for (int i = 0; i < 3; ++i)
      if (isMet[i] == met) order.push_back(i);
  for (std::size_t place = 0; place < order.size(); ++place) {
    const int i = order[place];
    Group& card = body().add<Group>();
    card.place({270 * (float(place) - 1), -66});
    card.add<Picture>(isMet[i] ? "gui/kit/card-bg" : "gui/kit/card-bg-sel", Vec{220, 220});
    if (i < 2) {
      auto& picture = card.add<kit::Icon>(context, kit::Icon::building,
                                          i == 0 ? player.edition.hqId : player.edition.labId);
      kit::fitInto(picture, {170, 110}, {0, -30});
      kit::write(card, context.texts["required_level"], 20, {0, 48}, CREAM, 190);
      kit::write(card, core::roman(i == 0 ? wanted.hp_level : wanted.lab_level), 30, {0, 80}, GOLD, 120);
    } else {
      auto& picture = card.add<kit::Icon>(context, kit::Icon::research, wanted.research_id);
      kit::fitInto(picture, {150, 110}, {0, -30});
      kit::write(card, player.dict.research[wanted.research_id].name, 23, {0, 62}, GOLD, 190);
    }
    if (!isMet[i]) card.add<Picture>("gui/kit/excl", Vec{40, 40}).place({92, -92});
    if (place == 2) continue;
    const bool isGreen = place == 0 && now.met() == 2;
    body()
        .add<Picture>(isGreen ? "gui/kit/btn-round-green" : "gui/kit/btn-round-red", Vec{34, 34})
        .place({270 * (float(place) - 0.5f), -66});
  }
}

void ReadinessWindow::addStep() {
  const core::Texts& texts = context.texts;
  player::Player& player = context.player;
  const std::int64_t missing = player.wallet.missing(now.price);
  if (missing == 0) {
    const char* words = now.step == home::Readiness::research ? "to_research" : "upgrade";
    body()
        .add<kit::PriceButton>(context, kit::PriceStyle{.size = {320, 79}, .words = texts[words]}, now.price,
                               [this] {
                                 if (now.price.currency != store::Currency::badges) return take();
                                 kit::askToPay(this->context, app(),
                                               {.title = this->context.texts["upgrade"],
                                                .price = now.price,
                                                .agreed = [self = Ref<ReadinessWindow>(*this)] {
                                                  if (self) self->take();
                                                }});
                               })
        .y = 196;
    return;
  }
  if (now.step == home::Readiness::headquarters) return addMission();

  // Coins can be bought: the pack of resources pays for the step at once.
  kit::write(body(), texts.headed("required") + ' ' + std::to_string(now.price.amount), 26, {-260, 196}, GOLD,
             260);
  Group& place = body().add<Group>();
  place.place({200, 196});
  context.windows.open(ResourcesOffer{[self = Ref<ReadinessWindow>(*this), &player, step = now] {
                         if (home::takeStep(player, step) && self) self->hide();
                       }},
                       &place);
}

void ReadinessWindow::take() {
  if (home::takeStep(context.player, now)) hide();
}

void ReadinessWindow::addMission() {
  const player::Player& player = context.player;
  const int number = home::missionForMedals(player);
  const store::dict::Mission& mission = player.dict.missions[number];
  const core::Placeholder price{"##1", std::to_string(now.price.amount)};
  body()
      .add<kit::RichText>(context.texts["update_note4"],
                          kit::RichStyle{.size = 24, .width = 360, .height = 80, .colour = CREAM},
                          std::span(&price, 1))
      .place({-230, 196});
  Group& card = body().add<Group>();
  card.place({200, 196});
  card.add<Picture>("gui/kit/btn-wide-blue", Vec{420, 110});
  kit::write(card, std::to_string(number) + ". " + std::string(mission.name), 25, {0, -22}, {}, 370);
  const auto goals = player.records.getMissionGoals(number);
  for (std::size_t i = 0; i < goals.size(); ++i) {
    auto& medal = card.add<Picture>("gui/hq/icon-medals", Vec{32, 32});
    medal.place({40 * (float(i) - 2), 20});
    if (!goals[i]) medal.look.saturation = 0;
  }
  if (number > player.edition.maxMission) return;
  kit::onPress(context, card, [this, number] {
    closed = [&context = context, &view = context.windows.present(), number] {
      context.windows.open(ToMissions{number}, &view);
    };
    hide();
  });
}

}
