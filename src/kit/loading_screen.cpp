/*
 * Shows a screen on which steel plates fly in one by one, with a step of the loading work after
 * each landing. run() starts a chain: flyPlate() animates a plate and knocks the screen, then
 * runStep() does the work and, after a pause, starts the next plate or reports the end. The link
 * between two stages is either an animation's callback or the task `waiting`, so stop() has to end
 * both. run() doesn't make the screen visible; show() must do that. hide() ends the chain and
 * sends the plates outwards.
 */
#include "kit/loading_screen.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "kit/press.h"
#include "kit/sounds.h"
#include "player/player.h"

namespace kit {

using namespace engine;

static constexpr Vec SIDE{840.32f, 775.68f}, CORNER{671.65f, 387.84f};

// The rows go round the screen's centre; rows 1 and 4 are the wide side plates on the right and
// left. `start` is where a plate's flight begins and `place` where it lands, both relative to the
// centre. `away` is different: an offset that hide() adds to the current position.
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

// The party must be from 1 to 3, because it is used as an index without a check.
static const auto& paintOf(int party) {
  struct Paint {
    Colour ground;
    Look plates, hexagon, gun;
  };
  static const Paint PAINTS[3] = {
      {rgb(0x545728), {}, {}, {}},
      {rgb(0x3E473F),
       {.tint = {0.94f, 1, 1}, .saturation = 0.3f, .exposure = 0.15f},
       {.tint = {0.95f, 1, 1}, .saturation = 0.45f},
       {.saturation = 0.15f}},
      {rgb(0x4d4835), {.hue = 15, .exposure = 0.1f}, {.hue = 8}, {.hue = 15}},
  };
  return PAINTS[party - 1];
}

constexpr Ms STEP_PAUSE = 300;  // after each step of the loading work

LoadingScreen::LoadingScreen(Parent parent, Context& context, bool isTitled)
    : Group(parent), context(context) {
  const auto& stage = app().stage();
  place(stage.centre());
  visible = false;

  const int party = context.player.edition.party;
  const std::string country = std::to_string(party);
  const auto& paint = paintOf(party);
  // i % 3 == 1 picks the side plates 1 and 4. On a stage 1800 wide, sideShift() is (900 - 820) / 2
  // = 40, so they become 80 wider. As they also move 40 outwards, their inner edges stay where
  // they were.
  const auto sizeOf = [this](int i) {
    return plateRows()[i].size * (i % 3 == 1 ? 1 + 2 * sideShift() / SIDE.x : 1);
  };
  background = &add<Group>();
  blockTouches(background->add<Box>(Vec{stage.width * 1.1f, stage.height * 1.1f}, paint.ground));
  // Faint copies of the six steel plates show where the plates will arrive.
  for (int i = 0; i < 6; ++i) {
    const auto& row = plateRows()[i];
    auto& outline = background->add<Picture>("gui/loading/" + std::to_string(i + 1), sizeOf(i));
    outline.look = paint.plates;
    outline.place(row.place + Vec{i == 1 ? sideShift() : i == 4 ? -sideShift() : 0, 0});
    outline.alpha = 0.4f;
  }
  for (int i = 0; i < 6; ++i) {
    const auto& row = plateRows()[i];
    Group& plate = *plates.emplace_back(&add<Group>());
    auto& steel = plate.add<Picture>("gui/loading/" + std::to_string(i + 1), sizeOf(i));
    steel.look = paint.plates;
    // From the middle to each emblem. On wide screens, two are farther out.
    constexpr float EMBLEM_DISTANCE = 385;
    // The emblems lie 60 degrees apart on a circle. Plate 0 is at -60 degrees, which is about
    // (192, -333) from the centre. Subtracting its place (336, -190) gives about (-144, -143)
    // within the plate.
    const float angle = float(i - 1) * std::numbers::pi_v<float> / 3;
    plate.add<Picture>("gui/loading/mark-" + country)
        .place(Vec{std::cos(angle), std::sin(angle)} * EMBLEM_DISTANCE - row.place);
    plate.alpha = 0;
  }

  hexagon = &add<Group>();
  hexagon->y = 25;
  hexagon->add<Picture>("gui/loading/hex", Vec{444, 490}).look = paint.hexagon;
  hexagon->add<Picture>("gui/loading/emblem-" + country, Vec{112, 112}).y = -19;
  const auto sheet = app().pictures.sheet("gui/loading/cannon");
  auto shots = std::make_shared<std::vector<Sequence>>();
  // The six shots start at frames 1, 5, 9, 13, 17 and 21, and the last one has five frames instead
  // of four. Their names "1" to "6" are those that flyPlate() asks for.
  for (int i = 0; i < 6; ++i)
    shots->push_back({std::to_string(i + 1), frameRange(i * 4 + 1, i == 5 ? 5 : 4), 150, 1, false, sheet});
  cannon = &hexagon->add<Sprite>(shots);
  cannon->place({0, -146});
  cannon->look = paint.gun;
  if (isTitled)
    hexagon->add<Picture>("gui/loading/loading-" + context.texts.pictureLanguage, Vec{212, 52}).y = 77;
}

LoadingScreen::~LoadingScreen() { app().pictures.freeUnused(); }

// On screens wider than 1640 units, each side plate moves outwards by sideShift() and is 2 * sideShift() wider.
// So it reaches the screen's edge. It is higher, too, so that its edges still touch the other plates.
float LoadingScreen::sideShift() const { return std::max(0.f, (app().stage().width / 2 - 820) / 2); }

// This also undoes a hide() that is still running: it stops the fading and shrinking and restores
// the full values. The plates aren't touched.
void LoadingScreen::show() {
  background->stop();
  hexagon->stop();
  background->alpha = hexagon->alpha = 1;
  hexagon->scale(1);
  visible = true;
  toFront();
}

void LoadingScreen::showPlates() {
  stop();
  show();
  for (std::size_t i = 0; i < plates.size(); ++i) {
    // The positions are set anew because hide() moves the plates relative to where they are.
    plates[i]->place(plateRows()[i].place + Vec{i == 1 ? sideShift() : i == 4 ? -sideShift() : 0, 0});
    plates[i]->alpha = 1;
  }
}

void LoadingScreen::run(std::vector<std::function<void()>> work, std::function<void()> onDone) {
  stop();
  background->stop();
  hexagon->stop();
  background->alpha = hexagon->alpha = 1;
  hexagon->scale(1);
  for (Group* plate : plates) {
    plate->alpha = 0;
    plate->place({});
  }
  steps = std::move(work);
  // Six empty functions make the six plates fly; runStep() skips the empty ones.
  if (steps.empty()) steps.resize(6);
  done = std::move(onDone);
  app().bus.send(Loading{Loading::began});
  flyPlate(0);
}

// Enlarges the node for a moment, as if something had hit it.
static void knock(Node& node, float scale, std::function<void()> done = {}) {
  node.to({.scale = scale}, {20}, [&node, done = std::move(done)] { node.to({.scale = 1}, {80}, done); });
}

void LoadingScreen::flyPlate(std::size_t number) {
  // With more than six steps, the last plate flies in again for each further step.
  const std::size_t i = std::min(number, plates.size() - 1);
  const auto& row = plateRows()[i];
  // For plate 0, `slow` is 5/6: after a delay of 100 ms it flies for 125 ms, the knock takes 20 +
  // 80 ms, and another 125 ms pass before the step. For plate 5 it is 0, so the flight takes no
  // time.
  const double slow = 1 - double(i + 1) / 6;  // each plate is faster than the one before
  cannon->show(std::to_string(i + 1));
  cannon->play();
  Group& plate = *plates[i];
  plate.place(row.start);
  plate.scale(3);
  const Ms delay = i == 0 ? 100 : 0;
  plate.to({.alpha = 1}, {200 * slow, delay});
  const float side = i == 1 ? sideShift() : i == 4 ? -sideShift() : 0;
  plate.to({.x = row.place.x + side, .y = row.place.y, .scale = 1}, {150 * slow, delay, ease::inExpo},
           [this, number, i, slow] {
             plates[i]->alpha = 1;
             // Position 1 is directly in front of the background, which is the first child.
             plates[i]->moveTo(*this, 1);  // behind all other plates
             knock(*this, 1.05f);
             context.sounds.play("loading");
             knock(*hexagon, 1.1f, [this, number, slow] {
               waiting = after(150 * slow, [this, number] { runStep(number); });
             });
           });
}

void LoadingScreen::runStep(std::size_t number) {
  if (steps[number]) steps[number]();
  waiting = after(STEP_PAUSE, [this, number] {
    if (number + 1 < steps.size()) return flyPlate(number + 1);
    // Frees unused pictures now. While the plates fly apart, this work would make them stutter.
    app().pictures.freeUnused();
    app().bus.send(Loading{Loading::ended});
    // `done` is emptied before the call. So the callback can start another run(), which assigns
    // `done`, without destroying the function that is being executed.
    const auto tell = std::exchange(done, {});
    if (tell) tell();
  });
}

void LoadingScreen::stop() {
  waiting.cancel();
  Node::stop();
  // A knock may have been cut off halfway, which would leave the whole screen enlarged.
  scale(1);
  hexagon->stop();
  for (Group* plate : plates) plate->stop();
}

void LoadingScreen::hide(bool remove) {
  stop();
  background->to({.alpha = 0}, {50});
  hexagon->to({.scale = 0.01f, .alpha = 0}, {200, 0, ease::inQuart});
  for (std::size_t i = 0; i < plates.size(); ++i) {
    const auto& row = plateRows()[i];
    std::function<void()> gone;
    // Plate 4 is one of the two slowest, at 600 ms, so its callback can stand for the end of the
    // whole animation.
    if (i == 4)
      gone = [this, remove] {
        if (remove) return this->remove();
        // If show() was called in the meantime, the background is opaque again and the screen must
        // stay visible.
        if (background->alpha == 0) visible = false;
      };
    // A widened side plate has to travel farther by as much as it is wider. At a shift of 40,
    // plate 1 moves 840.32 + 80 units, exactly its own width.
    const float farther = i == 1 ? 2 * sideShift() : i == 4 ? -2 * sideShift() : 0;
    plates[i]->by({.x = row.away.x + farther, .y = row.away.y}, {row.awayTime, 0, ease::outQuart},
                  std::move(gone));
  }
}

}
