// Events that widgets send on the app's event bus.
#pragma once
#include "kit/context.h"

namespace kit {

class Modal;

// Sent when a Window, a Popup or the army panel opens or closes, but not by a Popup with `isSilent`. A Window
// sends `open` after its animation, the others before theirs.
struct WindowAction {
  enum Action { open, close } action;
  Modal* target = nullptr;  // only set for a Window
};

// Sent when a widget shows that the server didn't answer.
struct NoServerAnswer {};

// Sent by loading screens, before the first step and after the last one.
struct LoadScene {
  enum Phase { will, did } phase;
};

}
