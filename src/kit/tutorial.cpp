#include "kit/tutorial.h"

#include <algorithm>

#include "api/reports.h"
#include "api/server.h"
#include "core/lessons.h"
#include "kit/events.h"
#include "kit/icon.h"
#include "kit/message_box.h"
#include "kit/motion.h"
#include "kit/windows.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace kit {

using namespace engine;

struct Tutorial::Row {
  bool exists = false, isWide = false;
  std::array<std::string, 2> texts;
  std::array<int, 2> icons{};
};

// "@@any words@@" stands for the name of the second research, which each edition calls otherwise.
static std::string withResearch(std::string text, const std::string& name) {
  for (std::size_t at = 0; (at = text.find("@@", at)) != std::string::npos;) {
    const std::size_t end = text.find("@@", at + 2);
    if (end == std::string::npos) break;
    const bool isName =
        end > at + 2 && std::all_of(text.begin() + long(at) + 2, text.begin() + long(end), [](char c) {
          return c == ' ' || std::isalnum(static_cast<unsigned char>(c));
        });
    if (isName) text.replace(at, end + 2 - at, "@" + name + "@");
    at += isName ? name.size() + 2 : 2;
  }
  return text;
}

Tutorial::Row Tutorial::row(int number) const {
  const auto& dict = context.player.dict;
  if (kind == base) {
    const auto* found = dict.help.find(number);
    if (!found) return {};
    std::string text = found->text;
    if (number == core::lesson::NEXT_RESEARCH) text = withResearch(text, dict.research[2].name);
    return {true, found->type == 2, {text, ""}};
  }
  const auto* found = dict.help_missons.find(number);
  if (!found) return {};
  return {true, found->type == 2, {found->text_1, found->text_2}, {found->icon_1, found->icon_2}};
}

int missionLesson(const store::Dictionary& dict, int mission) {
  for (const auto& row : dict.help_missons)
    if (row.mission == mission) return row.id;
  return 0;
}

Tutorial::Tutorial(Parent parent, Context& context, Kind kind, std::function<void(Event)> listener)
    : Group(parent), context(context), kind(kind), listener(std::move(listener)) {
  alpha = 0;
  portrait = &add<Picture>("gui/help/dunvelor-" + std::to_string(context.player.edition.party));
  portrait->anchor = {0.5f, 1};
  portrait->alpha = 0;
  turnAt(*portrait);
}

// He may stand on the very button that he names, and the cloud is the first place that anybody taps.
void Tutorial::turnAt(Node& part) {
  part.onTouch([](const Touch&) { return true; });
  part.onTap([this](const Tap&) {
    if (turnsAnywhere) turn();
    return true;
  });
}

void Tutorial::show(int number, Ms delay) {
  if (window) window->remove();
  if (corner) corner->remove();
  window = nullptr, corner = nullptr, content = nullptr, next = nullptr;
  waiting.cancel();
  const Row found = row(number);
  if (!found.exists) return;
  lesson = number;
  turnsAnywhere = found.isWide;
  context.windows.teaches(*this);
  build(found);
  context.server.send(api::SendStatsHelp{number});
  context.player.setSetting("last_tutorial_step", number);  // told with every later request

  waiting = after(
      delay, [this, isWide = found.isWide, opened = context.windows.opened()] { appear(isWide, opened); });
}

// Not between a tap and what it does: a window that it opens would lie beneath the officer.
void Tutorial::appear(bool isWide, int opened) {
  constexpr Ms PRESS = 350;
  const bool isCovered = context.windows.opened() != opened && context.windows.isAnyOpen();
  if (isCovered || app().now() - app().input.lastTouch() < PRESS) {
    waiting = after(100, [this, isWide, opened] { appear(isWide, opened); });
    return;
  }
  stop();
  alpha = 1;
  if (blackout) blackout->remove();
  blackout = &add<BlackoutScreen>(context, BlackoutStyle{.isTransparent = isWide});
  blackout->onTouch([](const Touch&) { return true; });
  blackout->onTap([this, isWide](const Tap&) {
    if (isWide) turn();
    return true;
  });
  blackout->toBack();
  blackout->show();
  portrait->to({.alpha = 1}, {200});
  page(1);
  if (listener) listener(open);
}

void Tutorial::build(const Row& found) {
  const auto& stage = app().stage();
  const float half = stage.width / 2;
  window = &add<Group>();
  window->alpha = 0;
  const bool hasLow = found.isWide && app().pictures.exists("gui/help/cloud-wide");
  auto& cloud = window->add<Picture>(hasLow ? "gui/help/cloud-wide" : "gui/help/cloud");
  plate = {cloud.width, cloud.height};
  turnAt(cloud);

  // The officer stands at the left, the cloud takes the rest of the screen as far as it needs it.
  const float small = found.isWide ? 0.6f : 1;
  portrait->scale(small);
  const float taken = portrait->width * small;
  const float room = stage.width - taken - 40;
  size = std::min(found.isWide ? 0.85f : 1.f, room / cloud.width);
  const float whole = taken + cloud.width * size;
  const float left = found.isWide ? -half + stage.safe.left : std::max(-half, -whole / 2 - 10);
  portrait->place({left + taken / 2, stage.height / 2});
  window->place({left + taken + cloud.width * size / 2 - 10,
                 found.isWide ? stage.height / 2 - cloud.height * size / 2 - 14 : 20.f});

  const Vec edge{cloud.width / 2, cloud.height / 2};
  cross = &window->add<Button>(context, ButtonStyle{.onImg = {"gui/basescene/close", 79, 80}},
                               [this, isWide = found.isWide] { isWide ? turn() : hide(); });
  cross->place({edge.x - 30, -edge.y + 28});

  // No tap meant for what stood here before skips all lessons: the button comes late, and asks.
  constexpr Ms LATE = 1000;
  const auto addSkip = [this](Group& group) -> Button& {
    auto& button = group.add<Button>(context,
                                     ButtonStyle{.onImg = {"gui/help/skip-btn"},
                                                 .onLabel = context.texts["skip_tutorial"],
                                                 .labelSize = 22,
                                                 .yShift = -4},
                                     [this] { askToSkip(); });
    button.setLocked(true);
    button.after(LATE, [&button] { button.setLocked(false); });
    return button;
  };
  if (found.isWide) {
    corner = &addSkip(*this);
    corner->place({-half + stage.safe.left + 104, -stage.height / 2 + 44});
    return;
  }
  addSkip(*window).place({edge.x - 172, -edge.y + 62});
  next = &window->add<Button>(context,
                              ButtonStyle{.onImg = {"gui/help/next-btn", 232, 76},
                                          .offImg = {"gui/help/next-btn", -232, 76},
                                          .onLabel = context.texts["next"],
                                          .offLabel = context.texts["back"],
                                          .labelSize = 32,
                                          .yShift = -4,
                                          .labelWidth = 160,
                                          .isSwitcher = kind == mission,
                                          .lock = 300},
                              [this] {
                                if (kind == base) return hide();
                                page(shownPage == 1 ? 2 : 1);
                              });
  next->place({edge.x - 180, edge.y - 80});
}

Vec Tutorial::way() const {
  const Button* button = next ? next : cross;
  return button ? button->toScreen() : toScreen();
}

void Tutorial::turn() {
  if (kind == mission && shownPage == 1) return page(2);
  hide();
}

void Tutorial::page(int number) {
  const Row found = row(lesson);
  shownPage = number;
  if (next) next->setState(number == 2);
  if (content) content->remove();
  content = &window->add<Group>();

  const float gap = found.isWide ? 0 : 42;  // the lower part of the cloud holds the buttons
  float left = -plate.x / 2 + 66, right = plate.x / 2 - 60;
  if (kind == base) {
    auto& lamp = content->add<Picture>("gui/help/lamp");
    lamp.place({-plate.x / 2 + 64, -plate.y / 2 + 10});
    pulse(lamp, {.time = 700, .range = 0.04f});
  } else if (const auto* unit = context.player.dict.units.find(found.icons[std::size_t(number - 1)])) {
    auto& picture = content->add<Icon>(context, Icon::unit, unit->id,
                                       IconStyle{.mode = IconMode::bigPin, .scale = 0.58f});
    picture.place({left + 90, -gap});
    left += 206;
  }

  const RichStyle style{
      .size = kind == base ? 40.f : 35.f, .width = right - left, .height = plate.y - 100 - 2 * gap};
  content->add<RichText>(found.texts[std::size_t(number - 1)], style).place({(left + right) / 2, -gap});

  window->stop();
  window->alpha = 0;
  window->scale(0.01f);
  window->to({.alpha = 1}, {100});
  window->to({.scale = size}, {150, 50, ease::outBack});
}

void Tutorial::askToSkip() {
  showNotice(context, app(),
             {.title = context.texts["skip_tutorial"],
              .text = context.texts["skip_tutorial_question"],
              .button = context.texts["yes"],
              .pressed = [self = Ref<Tutorial>(*this), &player = context.player] {
                player.setSetting("no_tutorial", 1);
                if (self) self->hide();
              }});
}

void Tutorial::hide() {
  if (!lesson) return;
  const int ended = std::exchange(lesson, 0);
  context.windows.hasTaught(*this);
  waiting.cancel();
  stop();
  to({.alpha = 0}, {200});
  if (window) window->stop();
  app().bus.send(TutorialStep{TutorialStep::ended, ended, false, kind});
  context.server.send(api::LastTutorialStep2{});
  if (listener) listener(close);
}

}
