// Events that widgets send on the app's bus to other rooms.
#pragma once
#include <string>

#include "kit/context.h"

namespace kit {

class Modal;

// Sent when a Window has finished opening, when a Popup begins to slide in, and when either has closed.
struct WindowAction {
  enum Action { open, close } action;
  Modal* target = nullptr;  // nullptr: a Popup
};

// Sent when part of a window tells the player that the server didn't answer.
struct NoServerAnswer {};

// Sent by every loading screen, before its first step and after its last.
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
    missionPanel,  // the panel of a mission with a price in steel: fight immediately, with a ready army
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

struct LocationExtending {  // the player wants to extend the base
  int price = 0;            // medals
  bool noLimit = false;     // true for prizes: they aren't paid for, and the headquarters don't limit them
};

// Sent when a lesson of the home base is due.
struct TutorialStep {
  int step = 0;
  bool forcibly = false;  // show it even if the player has seen it
};

}
