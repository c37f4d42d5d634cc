// Events that widgets and the home base send on the app's event bus.
#pragma once
#include <string>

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

// Sent when a control of the home base was pressed.
struct ButtonPressed {
  enum Button {
    addMoney,
    addIron,
    addSoldiers,
    addMedals,
    addBuilding,
    toBattle,
    missionPanel,  // the strip beside the battle button, which offers a mission with a ready army
    yourArmy,
    megaTask,
    onlineGame,
    settings,
    vk,
    fb,
    generals,
  } button;
  int price = 0, mission = 0;
};

struct LocationExtending {};  // sent when the player presses the button for more land

}
