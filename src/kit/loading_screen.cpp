#include "kit/loading_screen.h"

#include <algorithm>

#include "kit/events.h"
#include "kit/press.h"
#include "kit/sounds.h"

namespace kit {

using namespace engine;

static constexpr Vec SIDE{840.32f, 775.68f}, CORNER{671.65f, 387.84f};

static const auto& plateRows() {
  struct Row {
    Vec size, start, place, away;
    Ms awayTime;
  };
  static constexpr Row ROWS[6] = {
      {CORNER, {1000, -1000}, {336, -190}, {50, -400}, 500},
      {SIDE, {1300, 0}, {422, 2}, {SIDE.x, 0}, 600},
      {CORNER, {1000, 1000}, {334, 192}, {50, 400}, 500},
      {CORNER, {-1000, 1000}, {-337, 196}, {-50, 400}, 500},
      {SIDE, {-1300, 0}, {-419, 1}, {-SIDE.x, 0}, 600},
      {CORNER, {-1000, -1000}, {-334, -192}, {-50, -400}, 500},
  };
  return ROWS;
}

constexpr Ms PAUSE = 300;  // between the work of one step and the next plate

LoadingScreen::LoadingScreen(Parent parent, Context& context) : Group(parent), context(context) {
  const auto& stage = app().stage();
  place(stage.centre());
  visible = false;

  const int party = context.data.edition.party;
  const Colour ground = party == 1 ? rgb(0x545728) : party == 2 ? rgb(0x3E473F) : rgb(0x4d4835);
  background = &add<Box>(Vec{stage.width * 1.1f, stage.height * 1.1f}, ground);  // larger: the screen bounces
  block(*background);
  for (int i = 0; i < 6; i++) {
    plates.push_back(&add<Picture>("gui/loading/" + std::to_string(i + 1), plateRows()[i].size));
    if (i % 3 == 1) plates.back()->width += 2 * widen();
    plates.back()->alpha = 0;
  }

  hexagon = &add<Group>();
  hexagon->y = 25;
  hexagon->add<Picture>("gui/loading/hex", Vec{444, 490});
  const auto sheet = app().pictures.sheet("gui/loading/cannon");
  auto shots = std::make_shared<std::vector<Sequence>>();
  for (int i = 0; i < 6; i++)
    shots->push_back({std::to_string(i + 1), frameRange(i * 4 + 1, i == 5 ? 5 : 4), 150, 1, false, sheet});
  cannon = &hexagon->add<Sprite>(shots);
  cannon->place(party == 1 ? Vec{0, -146} : party == 2 ? Vec{22, -130} : Vec{16, -193});
  hexagon->add<Picture>("gui/loading/loading-" + context.texts.langpic, Vec{212, 52}).y = 77;
}

// Very long screens need longer side plates. Half of what is missing.
float LoadingScreen::widen() const { return std::max(0.f, (app().stage().width / 2 - 820) / 2); }

void LoadingScreen::show() {
  background->stop();
  hexagon->stop();
  background->alpha = hexagon->alpha = 1;
  hexagon->scale(1);
  visible = true;
  toFront();
}

void LoadingScreen::run(std::vector<std::function<void()>> work, std::function<void()> whenDone) {
  stop();
  background->stop();
  hexagon->stop();
  background->alpha = hexagon->alpha = 1;
  hexagon->scale(1);
  for (Picture* plate : plates) {
    plate->alpha = 0;
    plate->place({});
  }
  steps = std::move(work);
  if (steps.empty()) steps.resize(6);
  done = std::move(whenDone);
  app().bus.send(LoadScene{LoadScene::will});
  step(0);
}

// A short, dry knock of the whole screen.
static void knock(Node& node, float scale, std::function<void()> done = {}) {
  node.to({.scale = scale}, {20}, [&node, done = std::move(done)] { node.to({.scale = 1}, {80}, done); });
}

void LoadingScreen::step(std::size_t k) {
  const std::size_t i = std::min(k, plates.size() - 1);
  const auto& row = plateRows()[i];
  const double slow = 1 - double(i + 1) / 6;  // each plate is faster than the last
  cannon->show(std::to_string(i + 1));
  cannon->play();
  Picture& plate = *plates[i];
  plate.place(row.start);
  plate.scale(3);
  const Ms delay = i == 0 ? 100 : 0;
  plate.to({.alpha = 1}, {200 * slow, delay});
  const float side = i == 1 ? widen() : i == 4 ? -widen() : 0;
  plate.to({.x = row.place.x + side, .y = row.place.y, .scale = 1}, {150 * slow, delay, ease::inExpo},
           [this, k, i, slow] {
             plates[i]->alpha = 1;
             plates[i]->moveTo(*this, 1);  // under those that landed before, and those still to come
             knock(*this, 1.05f);
             context.sounds.play("loading");
             knock(*hexagon, 1.1f,
                   [this, k, slow] { waiting = after(150 * slow, [this, k] { landed(k); }); });
           });
}

void LoadingScreen::landed(std::size_t k) {
  if (steps[k]) steps[k]();
  waiting = after(PAUSE, [this, k] {
    if (k + 1 < steps.size()) return step(k + 1);
    app().bus.send(LoadScene{LoadScene::did});
    const auto tell = std::exchange(done, {});
    if (tell) tell();
  });
}

void LoadingScreen::stop() {
  waiting.cancel();
  Node::stop();
  scale(1);
  hexagon->stop();
  for (Picture* plate : plates) plate->stop();
}

void LoadingScreen::hide(bool remove) {
  background->to({.alpha = 0}, {50});
  hexagon->to({.scale = 0.01f, .alpha = 0}, {200, 0, ease::inQuart});
  for (std::size_t i = 0; i < plates.size(); i++) {
    const auto& row = plateRows()[i];
    std::function<void()> gone;
    if (i == 4)
      gone = [this, remove] {
        if (remove) return this->remove();
        if (background->alpha == 0) visible = false;
      };
    plates[i]->by({.x = row.away.x, .y = row.away.y}, {row.awayTime, 0, ease::outQuart}, std::move(gone));
  }
}

}
