#include "campaign/guide.h"

namespace campaign {

void Guide::show(int number, engine::Ms delay, std::function<void()> closed, int kind) {
  engine::Stage& stage = owner.app().stage();
  if (lesson) lesson->remove();
  auto& board = stage.add<kit::Tutorial>(context, kind == 2 ? kit::Tutorial::mission : kit::Tutorial::base,
                                         [this, closed = std::move(closed)](kit::Tutorial::Event event) {
                                           // Else he has skipped them all.
                                           if (event == kit::Tutorial::close && closed && isOn()) closed();
                                         });
  board.place(stage.centre());
  board.show(number, delay);
  lesson = board;
}

void Guide::point(engine::Vec place, float size, std::string comment, engine::Ms delay, engine::Rect lit) {
  waiting.cancel();
  const auto light = [this, place, size, comment = std::move(comment), lit] {
    if (this->light) this->light->remove();
    auto& spot = owner.app().stage().add<kit::Spotlight>(context, comment);
    spot.direct(place, size, lit);
    this->light = spot;
  };
  if (delay > 0)
    waiting = owner.after(delay, light);
  else
    light();
}

void Guide::stop() {
  waiting.cancel();
  if (lesson) lesson->remove();
  if (light) light->remove();
}

}
