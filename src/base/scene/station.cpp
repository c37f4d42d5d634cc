/*
 * Animates the trains of the railway station. Tracks lays the rails, sets two trains on them and,
 * unless both tracks are open, a cover on top; it hands arrive() to one train and leave() to both.
 * A Train rolls from its start to the platform, and leave() fades it out and puts it back. Its x
 * doubles as its state: it can be sent off only from start.x.
 */
#include "base/scene/station.h"

#include "kit/sounds.h"

namespace base {

using namespace engine;

namespace {

Sprite& steam(Group& group, const char* sheet, int frames, Ms time, int passes, Vec scale, float rotation,
              Vec at) {
  Sprite& cloud = group.add<Sprite>(Sequence{.name = "run",
                                             .frames = frameRange(1, frames),
                                             .time = time,
                                             .passes = passes,
                                             .sheet = group.app().pictures.sheet(sheet)});
  cloud.xScale = scale.x, cloud.yScale = scale.y;
  cloud.rotation = rotation;
  cloud.place(at);
  cloud.alpha = 0;
  return cloud;
}

}

Train::Train(Parent parent, kit::Context& context, Vec start, Vec finish)
    : Group(parent), context(context), start(start), finish(finish) {
  place(start);
  // Added before the engine, so the engine covers this puff; the left puff and the smoke come
  // after it and lie above.
  right = &steam(*this, "particles/shot-cloud", 22, 800, 1, {0.7f, 0.6f}, -10, {10, 15});

  // Each wagon is drawn behind the one before it.
  Vec at{115, -45};
  for (int i = 1; i <= 5; ++i) {
    Picture& wagon = add<Picture>(std::string("buildings/railwaystation/") + (i % 2 != 0 ? "vag2" : "vag4"));
    wagon.anchor = {0, 0.5f};
    wagon.place(at);
    wagon.toBack();
    at = at + Vec{0.57f * wagon.width, -0.45f * wagon.height};
  }
  Picture& engine = add<Picture>("buildings/railwaystation/loco2");
  engine.anchor = {0, 0.5f};
  left = &steam(*this, "particles/shot-cloud", 22, 800, 1, {0.7f, 0.6f}, 10, {47, 23});
  chimney = &steam(*this, "particles/smoke1", 64, 500, 0, {0.7f, 0.4f}, 20, {38, -44});
  listen<WindowHidden>([this](const WindowHidden&) {
    isSeen = false;
    noise.cancel();
  });
  listen<WindowShown>([this](const WindowShown&) { isSeen = true; });
}

void Train::arrive(bool immediately) {
  // Just after the departure x may still equal start.x, so the pending task is asked as well.
  if (x != start.x || rolling.active()) return;
  if (immediately) return place(finish);
  if (isSeen) noise = context.sounds.play(*this, "train-arrival");
  chimney->alpha = 1;
  chimney->play();
  to({.x = finish.x, .y = finish.y}, {7000, 0, ease::outCubic});
  // Brakes a second before the roll's 7000 ms are over: the easing has then covered 1 - (1/7)^3,
  // about 99.7% of the way. stop() must end the roll before the recoil moves the train.
  rolling = after(6000, [this] {
    stop();
    by({.x = 1, .y = -0.5f}, {20, 0, ease::outExpo}, [this] {
      chimney->to({.alpha = 0}, {100}, [this] { chimney->pause(); });
      for (Sprite* puff : {left, right}) {
        puff->alpha = 1;
        puff->show(1);
        puff->play();
        puff->to({.alpha = 0}, {200, 650});
      }
      by({.x = 3, .y = -2}, {500, 100, ease::outExpo});
    });
  });
}

void Train::leave() {
  // Otherwise the braking step would still run and shift a train that is already back at its
  // start.
  rolling.cancel();
  noise.cancel();
  stop();
  to({.alpha = 0}, {150}, [this] {
    alpha = 1;
    // Back at start.x, the train accepts arrive() again.
    place(start);
    chimney->alpha = 0;
  });
}

Tracks::Tracks(Parent parent, kit::Context& context, const BaseArt& art, int trackCount) : Group(parent) {
  for (Vec at : art.rails) add<Picture>("buildings/railwaystation/rails2").place(at);
  for (Vec at : art.buffers) add<Picture>("buildings/railwaystation/deadlock3").place(at);
  trains = {&add<Train>(context, Vec{380, -200}, Vec{-55, 13}),
            &add<Train>(context, Vec{440, -200}, Vec{-22, 27})};
  if (trackCount == 2) return;
  cover = &add<Picture>("buildings-upg-screen/box-railways");
  cover->place(art.cover);
}

void Tracks::arrive(int track, bool immediately) { trains[track == 2 ? 1 : 0]->arrive(immediately); }

void Tracks::unlock() {
  // The pointer is emptied at once, so a second call, or one without a cover, does nothing.
  if (Picture* gone = std::exchange(cover, nullptr))
    gone->to({.alpha = 0}, {150}, [gone] { gone->remove(); });
}

void Tracks::leave() {
  for (Train* train : trains) train->leave();
}

}
