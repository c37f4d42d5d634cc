#include "kit/spark.h"

namespace kit {

static engine::Sequence sparkle(engine::App& app) {
  const auto sheet = app.pictures.sheet("particles/vs");
  return {
      .name = "run", .frames = engine::frameRange(1, int(sheet->frames.size())), .time = 800, .sheet = sheet};
}

Spark::Spark(engine::Parent parent, SparkRun run)
    : Sprite(parent, sparkle(parent.group.app())), run(std::move(run)) {
  look.blend = engine::Blend::add;
  play();
  start();
}

void Spark::start() {
  place(run.path.front());
  scale(0.01f);
  to({.scale = run.size}, {100, run.pause},
     [this] { to({.scale = 0.8f * run.size}, {100}, [this] { goOn(1); }); });
}

void Spark::goOn(std::size_t point) {
  if (point < run.path.size()) {
    to({.x = run.path[point].x, .y = run.path[point].y}, {run.leg}, [this, point] { goOn(point + 1); });
    return;
  }
  to({.scale = 2 * run.size}, {150}, [this] { to({.scale = 0.01f}, {100}, [this] { start(); }); });
}

}
