#include "online/leaderboard.h"

#include "kit/animations.h"
#include "kit/icon.h"
#include "kit/pane.h"
#include "kit/shade.h"

namespace online {

using namespace engine;

namespace {
constexpr float PLACE = 60, TAB = 56;  // heights
constexpr int MEDALS = 3;
}

Leaderboard::Leaderboard(Parent parent, kit::Context& context, Vec size, std::function<void(int)> chosen)
    : Group(parent), context(context), list(add<ListView>(Vec{size.x, size.y - TAB})) {
  auto& ground = add<Picture>("gui/kit/card-bg-small", Vec{size.x, size.y - TAB});
  ground.y = TAB / 2;
  ground.toBack();
  list.y = TAB / 2;
  list.size = {size.x - 12, size.y - TAB - 12};
  kit::shadeEnds(list);
  tabs = &add<kit::Tabs>(
      context, std::vector<std::string>{context.texts["day"], context.texts["month"], context.texts["total"]},
      [this, chosen](int period) {
        refresh(true);
        chosen(period);
      },
      (size.x - 24) / 3);
  tabs->y = TAB - size.y / 2 + 4;
  refresh();
}

void Leaderboard::show(api::Period period, std::vector<api::TopPlace> given) {
  periods[std::size_t(period)] = {std::move(given)};
  if (int(period) == tabs->tab()) refresh(bool(spinner));
}

void Leaderboard::fail(api::Period period) {
  periods[std::size_t(period)].hasFailed = true;
  if (int(period) == tabs->tab()) refresh();
}

void Leaderboard::refresh(bool isNew) {
  const auto& [places, hasFailed] = periods[std::size_t(tabs->tab())];
  if (spinner) spinner->remove();
  if (places.empty()) {
    spinner = add<kit::Spinner>(context);
    spinner->y = TAB / 2;
    if (hasFailed) spinner->giveUp(list.size.x - 40);
  }
  fillRows(list, std::vector<float>(places.size(), PLACE), MEDALS,
           [this, &places](Group& row, int i) { fillRow(row, places[std::size_t(i)]); });
  if (!isNew) return;  // the player may be reading the list
  list.jumpTo(0);
  kit::flyIn(list);
}

void Leaderboard::fillRow(Group& row, const api::TopPlace& who) {
  struct Look {
    const char* metal;
    Colour number, name;
  };
  static const Look LOOKS[] = {{"gold", rgb(0xFFC145), rgb(0xFEF4DE)},
                               {"silver", rgb(0xB5EDF7), rgb(0xFEF4DE)},
                               {"bronze", rgb(0xFDAA7E), rgb(0xFEF4DE)},
                               {"def", rgb(0xDDB76F), rgb(0xDDB76F)}};
  const Look& look = LOOKS[std::min<std::size_t>(std::size_t(who.place) - 1, MEDALS)];
  const Vec size{list.size.x, PLACE};
  kit::Pane rest(row, size, size * 0.5f);
  rest.add<Picture>("gui/netplay/item-" + std::string(look.metal), size - Vec{4, 4});
  rest.left(12);
  rest.left(40).write(std::to_string(who.place), 26, look.number);
  rest.left(60).add<kit::Avatar>(std::to_string(who.avatar), 46);
  rest.right(14);
  rest.right(56).write(std::to_string(who.wins), 26, look.number);
  rest.right(32).add<kit::Trophy>(context, kit::TrophyStyle{.kind = look.metal});
  if (who.isPremium) rest.right(40).add<Picture>("gui/premium/badge", Vec{30, 30});
  rest.write(who.name, 26, look.name, Align::left);
}

void fillRows(ListView& list, std::vector<float> heights, int first,
              std::function<void(Group& row, int i)> fillRow) {
  constexpr float LINE = 18;
  const bool hasLine = first > 0 && int(heights.size()) > first;
  if (hasLine) heights.insert(heights.begin() + first, LINE);
  list.rows(std::move(heights), [&list, first, hasLine, fillRow = std::move(fillRow)](Group& row, int i) {
    if (hasLine && i == first)
      row.add<Picture>("gui/kit/divider-h", Vec{list.size.x - 30, 4}).place({list.size.x / 2, LINE / 2});
    else
      fillRow(row, i - (hasLine && i > first));
  });
}

}
