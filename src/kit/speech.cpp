#include "kit/speech.h"

#include <algorithm>
#include <iterator>

#include "api/reports.h"
#include "api/server.h"
#include "core/constants.h"
#include "core/lessons.h"
#include "kit/animations.h"
#include "kit/blackout.h"
#include "kit/icon.h"
#include "kit/message_box.h"
#include "kit/preload.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace kit {

using namespace engine;

struct Speech::Row {
  bool exists = false, isWide = false;
  std::array<std::string, 2> texts;
  std::array<int, 2> icons{};
};

// Replaces "@@any words@@" by "@name@".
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

// The table names Soviet units and their enemies. Other editions show a unit of the same type and level.
static int iconIn(const player::Player& player, int unitId) {
  const auto* named = player.dict.units.find(unitId);
  const int party = player.edition.party;
  if (!named || party == core::SOVIETS) return unitId;
  const int enemy = party == core::GERMANS ? core::SOVIETS : core::GERMANS;
  const int country = named->country == core::SOVIETS ? party : enemy;
  for (const auto& unit : player.dict.units)
    if (unit.country == country && unit.type == named->type && unit.level == named->level) return unit.id;
  return unitId;
}

Speech::Row Speech::rowOf(const Context& context, const Talk& talk) {
  const auto& dict = context.player.dict;
  if (!talk.isMission) {
    const auto* found = dict.help.find(talk.lesson);
    if (!found) return {};
    std::string text = found->text;
    if (talk.lesson == core::lesson::NEXT_RESEARCH)
      text = withResearch(text, dict.research[core::FIELD_GUNS_RESEARCH].name);
    return {true, found->type == store::dict::Help::wide, {text, ""}};
  }
  const auto* found = dict.help_missons.find(talk.lesson);
  if (!found) return {};
  return {true,
          found->type == store::dict::Help::wide,
          {found->text_1, found->text_2},
          {iconIn(context.player, found->icon_1), iconIn(context.player, found->icon_2)}};
}

bool Speech::exists(const Context& context, const Talk& talk) { return rowOf(context, talk).exists; }

int missionLesson(const store::Dictionary& dict, int mission) {
  for (const auto& row : dict.help_missons)
    if (row.mission == mission) return row.id;
  return 0;
}

Speech::Speech(Parent parent, Context& context, Tutor::Key, Group& host, Talk newTalk)
    : Lesson(parent, context, host, newTalk.target, newTalk.delay, newTalk.ended),
      talk(std::move(newTalk)),
      isWide(rowOf(context, talk).isWide) {
  portrait = &add<Picture>("gui/help/dunvelor-" + std::to_string(context.player.edition.party));
  guard(*portrait);
  context.server.send(api::SendStatsHelp{talk.lesson});
  // The game itself doesn't use this setting, but sends it to the server.
  context.player.setSetting("last_tutorial_step", talk.lesson);
}

void Speech::appear() {
  if (!isWide) {
    auto& dark = add<BlackoutScreen>(context);
    dark.place(app().stage().centre());
    dark.toBack();
    dark.show();
  }
  build();
  preloadPictures(*portrait, [this] { fadeIn(*portrait, 200); });
  showPage(1);
  if (talk.began) talk.began();
}

void Speech::build() {
  const auto& stage = app().stage();
  bubble = &add<Group>();
  const bool hasWidePicture = isWide && app().pictures.exists("gui/help/cloud-wide");
  auto& plate = bubble->add<Picture>(hasWidePicture ? "gui/help/cloud-wide" : "gui/help/cloud");
  bubbleSize = {plate.width, plate.height};
  guard(plate);

  // The speech bubble stands to the right of the officer. If there is too little room, the bubble shrinks.
  const float small = isWide ? 0.6f : 1;
  portrait->anchor = {0.5f, 1};
  portrait->scale(small);
  const float taken = portrait->width * small;
  float left = isWide ? stage.safe.left : 0, right = stage.width, bottom = stage.height;
  if (const std::optional<Vec> at = targetPoint(); at && isWide) {
    // If there is room, the speech bubble stands beside or above a control near the lower edge.
    constexpr float LEAST_SCALE = 0.55f;
    const Rect lit = targetArea();
    const bool isLeft = lit.left - left > right - lit.right();
    const float room = isLeft ? lit.left - left : right - lit.right();
    const bool isLow = lit.bottom() > bottom - plate.height * 0.85f - 20;
    if (isLow && room - taken > plate.width * LEAST_SCALE)
      (isLeft ? right : left) = isLeft ? lit.left : lit.right();
    else if (isLow && lit.top > stage.height / 2)
      bottom = lit.top;
  }
  bubbleScale = std::min(isWide ? 0.85f : 1.f, (right - left - taken - (isWide ? 10 : 40)) / plate.width);
  const float whole = taken + plate.width * bubbleScale;
  if (!isWide) left = std::max(0.f, (stage.width - whole) / 2 - 10);
  portrait->place({left + taken / 2, stage.height});
  bubble->place({left + taken + plate.width * bubbleScale / 2 - 10,
                 isWide ? bottom - plate.height * bubbleScale / 2 - 14 : stage.height / 2 + 20});
  if (isWide) standAside(plate);

  const Vec edge = bubbleSize * 0.5f;
  bubble
      ->add<Button>(context, ButtonStyle{.image = {"gui/basescene/close", 79, 80}},
                    [this] { end(LessonEnd::dismissed); })
      .place({edge.x - 30, -edge.y + 28});
  // The wide speech bubble needs no button "next", because the player can tap anywhere.
  if (isWide) return addSkip(*bubble, isAside ? Vec{0, edge.y} : Vec{edge.x - 176, -edge.y + 4});
  addSkip(*bubble, {edge.x - 172, -edge.y + 62});
  next = &bubble->add<Button>(context,
                              ButtonStyle{.image = {"gui/help/next-btn", 232, 76},
                                          .label = context.texts["next"],
                                          .labelSize = 32,
                                          .yShift = -4,
                                          .labelWidth = 160,
                                          .isSwitcher = talk.isMission,
                                          .imageOn = {"gui/help/next-btn", -232, 76},
                                          .labelOn = context.texts["back"],
                                          .tapPause = 300},
                              [this] {
                                if (!talk.isMission) return end(LessonEnd::read);
                                showPage(shownPage == 1 ? 2 : 1);
                              });
  next->place({edge.x - 180, edge.y - 80});
}

Rect Speech::targetArea() const {
  const std::optional<Vec> at = targetPoint();
  if (!at) return {};
  return target.place ? Rect{at->x - 130, at->y - 60, 260, 120} : target.control->boundsOnScreen();
}

// If the officer or the speech bubble covers the target or a button, both move to the right. If no place
// there is free, a small bubble with only the officer's head is shown elsewhere if that covers less.
void Speech::standAside(Picture& plate) {
  constexpr Vec SMALL{360, 210};
  constexpr float HEAD = 150, STEP = 16, BELOW = 34, FIGURE = 0.35f;
  const auto& stage = app().stage();
  std::vector<Rect> free = buttonAreas();
  if (talk.keptVisible) std::ranges::copy(talk.keptVisible(), std::back_inserter(free));
  free.push_back(targetArea());
  const auto covered = [&free](const Rect& by) {
    float sum = 0;
    for (const Rect& one : free)
      sum += std::max(0.f, std::min(by.right(), one.right()) - std::max(by.left, one.left)) *
             std::max(0.f, std::min(by.bottom(), one.bottom()) - std::max(by.top, one.top));
    return sum;
  };
  const Vec large = bubbleSize * bubbleScale,
            man{portrait->width * 0.6f * FIGURE * 2, portrait->height * 0.6f};
  const auto coveredAt = [&](float aside) {
    return covered({bubble->x + aside - large.x / 2, bubble->y - large.y / 2, large.x, large.y}) +
           covered({portrait->x + aside - man.x / 2, portrait->y - man.y, man.x, man.y});
  };
  // The officer may cover this much of the target and the buttons, in square units.
  constexpr float ALLOWED_COVER = 1500;
  const float usual = coveredAt(0);
  for (float aside = 0; bubble->x + aside + large.x / 2 < stage.width - stage.safe.right; aside += STEP)
    if (coveredAt(aside) <= ALLOWED_COVER) {
      bubble->x += aside;
      portrait->x += aside;
      return;
    }

  // Another place is only better if the officer covers this much less there, in square units.
  constexpr float LEAST_GAIN = 500;
  float best = usual;
  Vec place;
  for (float y = stage.height - SMALL.y - HEAD - BELOW; y >= 0; y -= STEP)
    for (float x = stage.width - stage.safe.right - SMALL.x - 6; x >= stage.safe.left; x -= STEP)
      if (const float here = covered({x + SMALL.x * 0.4f - HEAD / 2, y, HEAD, HEAD}) +
                             covered({x, y + HEAD, SMALL.x, SMALL.y + BELOW});
          here + LEAST_GAIN < best) {
        best = here;
        place = {x, y};
      }
  if (best == usual) return;
  isAside = true;
  plate.set("gui/help/cloud", SMALL);
  bubbleSize = SMALL;
  bubbleScale = 1;
  bubble->place({place.x + SMALL.x / 2, place.y + HEAD + SMALL.y / 2});
  portrait->scale(0.5f);
  portrait->place({place.x + SMALL.x * 0.4f, place.y + HEAD + SMALL.y - 20});
}

// The skip button only works after a second and asks first, so that a wrong tap can't skip all lessons.
void Speech::addSkip(Group& group, Vec at) {
  constexpr Ms LOCKED_TIME = 1000;
  auto& button = group.add<Button>(context,
                                   ButtonStyle{.image = {"gui/help/skip-btn"},
                                               .label = context.texts["skip_tutorial"],
                                               .labelSize = 22,
                                               .yShift = -4},
                                   [this] { askToSkip(); });
  button.place(at);
  button.setLocked(true);
  button.after(LOCKED_TIME, [&button] { button.setLocked(false); });
}

Vec Speech::tapPoint() const { return next ? next->toScreen() : bubble->toScreen(); }

bool Speech::isUnderBubble(Vec at) const { return bubble && bubble->boundsOnScreen().contains(at); }

void Speech::tapped() {
  if (isWide) nextPage();
}

void Speech::nextPage() {
  if (talk.isMission && shownPage == 1) return showPage(2);
  end(LessonEnd::read);
}

void Speech::showPage(int number) {
  const Row found = rowOf(context, talk);
  shownPage = number;
  if (next) next->setOn(number == 2);
  if (content) content->remove();
  content = &bubble->add<Group>();

  const float gap = isWide ? 0 : 42;  // the lower part of the speech bubble is for the buttons
  float left = -bubbleSize.x / 2 + (isAside ? 30 : 66), right = bubbleSize.x / 2 - (isAside ? 30 : 60);
  if (isAside) {
    // The small speech bubble has no picture.
  } else if (!talk.isMission) {
    auto& lamp = content->add<Picture>("gui/help/lamp");
    lamp.place({-bubbleSize.x / 2 + 64, -bubbleSize.y / 2 + 10});
    pulse(lamp, {.time = 700, .range = 0.04f});
  } else if (const auto* unit = context.player.dict.units.find(found.icons[std::size_t(number - 1)])) {
    auto& picture = content->add<Icon>(context, Icon::unit, unit->id,
                                       IconStyle{.mode = IconMode::bigPin, .scale = 0.58f});
    picture.place({left + 90, -gap});
    left += 206;
  }

  const RichStyle style{.size = isAside           ? 27.f
                                : !talk.isMission ? 40.f
                                                  : 35.f,
                        .width = right - left,
                        .height = bubbleSize.y - (isAside ? 70 : 100) - 2 * gap};
  content->add<RichText>(found.texts[std::size_t(number - 1)], style).place({(left + right) / 2, -gap});

  bubble->stop();
  bubble->scale(bubbleScale);
  preloadPictures(*bubble, [this] {
    bubble->scale(0.01f);
    bubble->to({.alpha = 1}, {100});
    bubble->to({.scale = bubbleScale}, {150, 50, ease::outBack});
  });
}

void Speech::askToSkip() {
  // Without this line, the window with the question could end the lesson.
  skipQuestion = Ref<Node>(*this);
  skipQuestion = showNotice(context, app(),
                            {.title = context.texts["skip_tutorial"],
                             .text = context.texts["skip_tutorial_question"],
                             .button = context.texts["yes"],
                             .pressed =
                                 [self = Ref<Speech>(*this), &player = context.player] {
                                   player.setSetting("no_tutorial", 1);
                                   if (self) self->end(LessonEnd::dismissed);
                                 },
                             .other = context.texts["not_now"]});
}

}
