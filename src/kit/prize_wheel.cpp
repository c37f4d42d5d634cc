#include "kit/prize_wheel.h"

#include <cmath>
#include <utility>

#include "kit/shade.h"
#include "kit/sounds.h"

namespace kit {

using namespace engine;

namespace {

// In a step, each card moves to the next place. After STEPS steps, the wheel stops with the card Wheel::STOP in
// the middle. A veiled wheel begins VEILED_STEPS steps earlier, where the prize is still out of sight.
constexpr int STEPS = 52, VEILED_STEPS = 5;
constexpr Ms STEP_TIME = 60;  // duration of a step at full speed
constexpr Vec VIEW{850, 226};

// x and scale of seven cards, from left to right. x is 0 at the wheel's centre. The other cards are hidden.
constexpr float PLACES[] = {-473, -340, -183, 0, 183, 340, 473};
constexpr float SCALES[] = {0.45f, 0.55f, 0.65f, 0.75f, 0.65f, 0.55f, 0.45f};

Ms timeOfStep(int step, int left) {  // `step` counts from 1
  return step == 1 ? 100 : step == 2 ? 90 : left > 5 ? STEP_TIME : left > 3 ? 150 : left > 0 ? 200 : 1200;
}

float stepsAfter(Ms time, int steps) {
  for (int step = 1; step <= steps; ++step) {
    const Ms length = timeOfStep(step, steps - step);
    if (time < length) {
      const float part = float(time / length);
      return float(step - 1) + (step == steps ? ease::outQuint(part) : part);
    }
    time -= length;
  }
  return float(steps);
}

}

PrizeWheel::PrizeWheel(Parent parent, Context& context, float size, bool isVeiled)
    : Group(parent), context(context), size(size), steps(isVeiled ? STEPS + VEILED_STEPS : STEPS) {
  const Vec view{VIEW.x, VIEW.y * size};
  add<Box>(view, Colour{0, 0, 0, 0.4f}, 8);
  window = &add<Clip>(view);
  for (const float side : {-1.f, 1.f}) add<Shade>(view, Vec{side, 0}, 130.f, rgb(0, 0.85f));
  add<Picture>("gui/kit/pointer-down", Vec{48, 48}).y = -view.y / 2 - 8;
  add<Picture>("gui/kit/pointer-up", Vec{48, 48}).y = view.y / 2 + 8;
}

void PrizeWheel::fill(const player::Wheel& wheel) {
  window->clear();
  cards.clear();
  for (const store::Goods& prize : wheel.prizes) cards.push_back(&window->add<Card>(context, prize));
  placeCards(float(STEPS - steps));
}

void PrizeWheel::placeCards(float steps) {
  const float count = float(cards.size());
  for (std::size_t i = 0; i < cards.size(); ++i) {
    float at = std::fmod(float(i) - steps, count);
    if (at < 0) at += count;
    cards[i]->visible = at <= 6;
    if (!cards[i]->visible) continue;
    const std::size_t left = std::min(std::size_t(at), std::size_t(5));
    const float part = at - float(left);
    cards[i]->x = size * (PLACES[left] + (PLACES[left + 1] - PLACES[left]) * part);
    const float even = Card::evenScale(cards[i]->props.kind) / Card::evenScale(Card::Props::gadget);
    cards[i]->scale(size * even * (SCALES[left] + (SCALES[left + 1] - SCALES[left]) * part));
  }
}

void PrizeWheel::addSparks() {
  for (const float side : {-1.f, 1.f})
    for (const float edge : {-1.f, 1.f}) {
      const float y = edge * (VIEW.y * size / 2 + 4);
      sparks.push_back(&add<Spark>(SparkRun{{{side * 260, y}, {side * 24, y}}, 800, 300, 0.2f}));
    }
}

bool PrizeWheel::turn(std::function<void()> stopped) {
  if (cards.empty() || spin.active()) return false;
  // The ticks in the sound slow down together with the cards. A wheel with more than STEPS steps slows down
  // later, so its sound begins later.
  after((steps - STEPS) * STEP_TIME, [this] { context.sounds.play(*this, "slot_machin"); });
  addSparks();
  spin = eachFrame([this, time = Ms(0), stopped = std::move(stopped)](Ms elapsed) mutable {
    time += elapsed;
    const float done = stepsAfter(time, steps);
    placeCards(done + float(STEPS - steps));
    if (done < float(steps)) return;
    for (Spark* spark : std::exchange(sparks, {})) {
      spark->stop();
      spark->to({.alpha = 0}, {150}, [spark] { spark->remove(); });
    }
    const auto listener = std::move(stopped);
    spin.cancel();
    listener();
  });
  return true;
}

}
