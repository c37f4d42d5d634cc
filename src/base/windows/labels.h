// Labels that several windows of the home base show.
#pragma once
#include "core/clock.h"
#include "kit/text.h"

namespace base {

class Badge : public engine::Group {  // a round plate with a number
 public:
  explicit Badge(engine::Parent parent, std::string number = {}, float size = 22)
      : Group(parent),
        plate(add<engine::Picture>("gui/basescene/count", engine::Vec{45, 48})),
        label(kit::write(*this, std::move(number), size, {0, -2}, {}, 36)) {}
  engine::Picture& plate;
  kit::Label& label;
};

// Writes what `words` returns, now and once a second.
template <class Words>
void showClock(kit::Label& label, Words words) {
  label.setText(words());
  label.listen<core::SecondTicker>([&label, words](const core::SecondTicker&) { label.setText(words()); });
}

}
