// The dark field in the middle of a small popup, between the title and the buttons.
#pragma once
#include "kit/pane.h"
#include "kit/window.h"

namespace social {

inline kit::Pane addField(kit::Popup& window) {
  const kit::Pane field(window.body(), {522, 252}, {0, -22});
  field.add<engine::Picture>("gui/popups/popup-small-bg", field.size());
  return field.inside(30, 12);
}

}
