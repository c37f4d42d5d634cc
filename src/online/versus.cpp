#include "online/versus.h"

#include <cmath>

#include "core/format.h"
#include "core/units.h"
#include "kit/animations.h"
#include "kit/colours.h"
#include "kit/icon.h"
#include "kit/press.h"
#include "kit/sounds.h"
#include "kit/spark.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace online {

using namespace engine;

namespace {

using kit::GOLD, kit::IVORY;

constexpr Ms SHOWN_FOR = 1800;               // ms; even a quick search stays visible this long
constexpr float TITLE_Y = 62, STRIP_Y = 66;  // TITLE_Y: distance from the top; STRIP_Y: from the bottom

}

Versus::Versus(Parent parent, kit::Context& context)
    : Group(parent),
      context(context),
      shutter(add<kit::LoadingScreen>(context, false)),
      waiting(shutter.middle().add<Group>()),
      title(add<Group>()),
      strip(add<Group>()),
      countdown(*this) {
  const Stage& stage = app().stage();
  cover = &add<Box>(Vec{stage.width, stage.height}, Colour{0, 0, 0, 0});
  cover->place(stage.centre());
  cover->touchWhenHidden = true;
  kit::blockTouches(*cover);
  title.place({stage.centre().x, -TITLE_Y});
  strip.place({stage.centre().x, stage.height + STRIP_Y});
  waiting.visible = false;
}

void Versus::wait(int seconds, std::function<void()> timedOut) {
  music = context.sounds.loopMusic(*this, "mission-selection-loop-1");
  shutter.show();
  title.toFront();
  strip.toFront();
  shutter.run({}, [this, seconds, timedOut = std::move(timedOut)] {
    auto& time = waiting.add<kit::Label>("", TextStyle{.size = 36, .colour = IVORY});
    time.y = 77;
    clock = time;
    countdown.start(seconds, [this](std::int64_t rest) { tick(rest); }, timedOut);
    closed();
  });
}

void Versus::tick(std::int64_t left) {
  timeLeft = left;
  if (clock) clock->setText(core::formatTime(left, ":").text);
}

void Versus::closed() {
  auto& question = waiting.add<kit::Label>("?", TextStyle{.size = 110, .colour = GOLD});
  question.y = -22;
  kit::pulse(question, {.time = 900, .range = 0.08f});
  waiting.visible = true;
  waiting.from({.scale = 0.01f}, {300, 0, ease::outBack});
  setTitle("searching", false);

  const auto& hints = context.player.dict.help_online;
  if (hints.size() > 0) tell(hints[app().random.whole(1, hints.size())].text.text);
  after(SHOWN_FOR, [this] {
    isReady = true;
    if (const auto start = std::exchange(presentation, {})) start();
  });
}

void Versus::setTitle(const std::string& picture, bool isFound) {
  title.to({.y = -TITLE_Y}, {title.y > 0 ? 200. : 0, 0, ease::inQuad}, [this, picture, isFound] {
    title.clear();
    title.add<Picture>("gui/loading/" + picture + "-" + context.texts.pictureLanguage, Vec{320, 52}).x = 34;
    auto& mark = title.add<Picture>(isFound ? "gui/kit/check" : "gui/popups/vk-search-btn", Vec{62, 62});
    mark.x = -164;
    if (!isFound)
      mark.eachFrame([&mark, this](Ms) {
        const float angle = float(std::fmod(app().now() / 1500, 1)) * 6.2832f;
        mark.place({-164 + 7 * std::cos(angle), 7 * std::sin(angle)});
      });
    title.to({.y = TITLE_Y}, {300, 0, ease::outBack});
  });
}

void Versus::tell(std::string_view text, Beside beside) {
  const Stage& stage = app().stage();
  const float out = stage.height + STRIP_Y;
  strip.to({.y = out}, {strip.y < out ? 300. : 0, 0, ease::inQuad},
           [this, &stage, text = std::string(text), beside] {
             const float width = std::min(stage.width - 60 - stage.safe.left - stage.safe.right, 900.f);
             strip.clear();
             strip.add<Picture>("gui/kit/plate", Vec{width, 92});
             const float taken = beside == Beside::nothing ? 0 : 120;
             const float room = width - 60 - taken;
             strip
                 .add<kit::RichText>(text,
                                     kit::RichStyle{.size = 28, .width = room, .height = 72, .colour = IVORY})
                 .x = -taken / 2;
             const Vec place{width / 2 - 30 - taken / 2, 0};
             if (beside == Beside::tank)
               kit::fitInto(strip.add<kit::Icon>(context, kit::Icon::unit, core::unit::ZEVO), {taken, 90},
                            place);
             if (beside == Beside::clock) {
               auto& time = strip.add<kit::Label>(core::formatTime(timeLeft, ":").text,
                                                  TextStyle{.size = 38, .colour = GOLD});
               time.place(place);
               clock = time;
             }
             strip.to({.y = stage.height - STRIP_Y}, {200, 0, ease::outQuad});
           });
}

void Versus::introduce(const Combatant& left, const Combatant& right, bool isHunt, int seconds,
                       std::function<void()> over) {
  arePartners = isHunt;
  presentation = [this, left, right, isHunt, seconds, over = std::move(over)] {
    countdown.stop();
    waiting.to({.scale = 0.01f, .alpha = 0}, {200}, [this] { waiting.visible = false; });
    const Vec middle = app().stage().centre();
    int side = -1;
    for (const Combatant* who : {&left, &right}) {
      shields.push_back(&add<VersusCard>(context, *who, side < 0));
      shields.back()->place({middle.x + float(side) * (middle.x + 200), middle.y});
      side = 1;
    }
    after(300, [this] { present(); });

    if (isHunt)
      tell(context.texts["your_target"] + " – " + context.texts["zevo"], Beside::tank);
    else
      tell(context.texts["standard_fight"]);
    after(3000, [this] { tell(context.texts["battle_beginning"], Beside::clock); });
    countdown.start(seconds, [this](std::int64_t rest) { tick(rest); }, over);
  };
  if (isReady) std::exchange(presentation, {})();
}

void Versus::waitForOpponent(int seconds) {
  if (isHiding) return;
  clock = {};  // the old text, which is leaving the screen, stays at 00:00
  countdown.start(seconds, [this](std::int64_t rest) { tick(rest); });
  tell(context.texts[arePartners ? "partner_silent" : "no_answer"], Beside::clock);
}

void Versus::present() {
  const Vec middle = app().stage().centre();
  shutter.middle().to({.scale = 0.01f, .alpha = 0}, {150});
  setTitle("found", true);
  emblem = &add<Group>();
  emblem->place(middle);
  emblem->add<Picture>("gui/netplay/vs", Vec{160, 190});
  for (const float side : {-1.f, 1.f}) {
    std::vector<Vec> round;  // the spark's path on this side of the emblem
    for (int i = 0; i < 7; ++i) {
      const float angle = 0.25f + 0.44f * float(i);
      round.push_back({side * 78 * std::sin(angle), -92 * std::cos(angle)});
    }
    emblem->add<kit::Spark>(kit::SparkRun{round, 250, 500, 0.25f});
  }
  emblem->from({.scale = 0.01f}, {250, 0, ease::outBack},
               [this] { kit::pulse(*emblem, {.time = 900, .range = 0.04f}); });
  context.sounds.play("loading");
  for (VersusCard* shield : shields) {
    const bool isLeft = shield == shields.front();
    shield->to({.x = middle.x * (isLeft ? 0.5f : 1.5f)}, {300, 0, ease::outBack});
  }
  sway = eachFrame([this, middle](Ms) {
    for (VersusCard* shield : shields)
      shield->y = middle.y + 3 * std::sin(float(std::fmod(app().now() / 3000, 1)) * 6.2832f);
  });
  if (shields.front()->hasSkills() && shields.back()->hasSkills())
    after(3000, [this] {
      for (VersusCard* shield : shields) shield->turn();
    });
}

void Versus::hide() {
  if (isHiding) return;
  isHiding = true;
  countdown.stop();
  music.cancel();
  context.sounds.playMusic();
  sway.cancel();
  const Stage& stage = app().stage();
  title.to({.y = -TITLE_Y}, {200});
  strip.to({.y = stage.height + STRIP_Y}, {200});
  waiting.to({.scale = 0.01f, .alpha = 0}, {200});
  if (emblem) emblem->to({.alpha = 0}, {200});
  for (VersusCard* shield : shields)
    shield->to({.x = shield == shields.front() ? -200 : stage.width + 200}, {150, 0, ease::inQuad});
  shutter.hide();
  after(200, [this] { cover->remove(); });  // from here on the player can give orders
  after(650, [this] { remove(); });
}

}
