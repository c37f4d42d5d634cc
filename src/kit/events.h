// Events that widgets and the home base send on the app's event bus.
#pragma once
#include <string>

#include "kit/context.h"

namespace kit {

class Modal;

// Sent when a Window has finished opening, when a Popup begins to open, and when either has closed.
struct WindowAction {
  enum Action { open, close } action;
  Modal* target = nullptr;  // nullptr: a Popup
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
    missionPanel,  // the offer beside the battle button: start the mission with a ready army, for steel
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

struct LocationExtending {  // a new piece of land for the base
  int price = 0;            // in medals
  bool noLimit = false;     // a prize: costs nothing, and the limit of the headquarters doesn't apply
};

// Sent when a lesson of the home base is due.
struct TutorialStep {
  int step = 0;
  bool forcibly = false;  // show it even if the player has seen it before
};

}
