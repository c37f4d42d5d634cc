// What widgets tell the rest of the game, on the app's bus. Only what crosses rooms is an event.
#pragma once
#include <string>

#include "kit/context.h"

namespace kit {

class Modal;

// A window has finished opening, or has closed.
struct WindowAction {
  enum Action { open, close } action;
  Modal* target = nullptr;  // none: a sliding window or a message box
};

// The server didn't answer, and a part of a window says so.
struct NoServerAnswer {};

// Every loading screen: before its first step, and after its last.
struct LoadScene {
  enum Phase { will, did } phase;
};

// A control of the home base was pressed.
struct ButtonPressed {
  enum Button {
    addMoney,
    addIron,
    addSoldiers,
    addMedals,
    addBuilding,
    toBattle,
    missionPanel,  // with price and mission: fight it now with a ready army, for steel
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

struct LocationExtending {  // the player wants a greater base
  int price = 0;            // medals
  bool noLimit = false;     // a prize: neither paid nor limited by the headquarters
};

// A lesson of the home base is due.
struct TutorialStep {
  int step = 0;
  bool forcibly = false;  // also when it was shown before
};

}
