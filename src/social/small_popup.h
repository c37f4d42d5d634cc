// Parts of a small popup: the dark field in its middle, and the button beneath.
#pragma once
#include "kit/pane.h"
#include "kit/window.h"

namespace social {

inline kit::Pane addField(kit::Popup& window) {
  const kit::Pane field(window.body(), {522, 252}, {0, -22});
  field.add<engine::Picture>("gui/popups/popup-small-bg", field.size());
  return field.inside(30, 12);
}

inline void addButton(kit::Popup& window, kit::Context& context, kit::ButtonStyle style,
                      std::function<void()> pressed) {
  window.body().add<kit::Button>(context, std::move(style), std::move(pressed)).y = 164;
}

}
