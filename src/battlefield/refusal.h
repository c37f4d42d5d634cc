// Decides what the officer says when units don't do what a tap on the battlefield asks for.
#pragma once
#include "battlefield/tap_answer.h"

namespace battlefield {

struct Refusal {
  const char* text;            // name of the message in context.texts
  int number = 0;              // stands behind the text, unless it is 0
  bool isAboutButton = false;  // the message asks the player to press a button
};

struct TapResult {
  PickedTarget target;
  TapAnswer answer;
  std::vector<battle::UnitId> units;  // the units that the tap was for
  bool isDenied = false;              // none of them obeys
  bool arePlanesChosen = false;       // the button that sends them is on the screen
};

// Returns the first reason that applies, or nothing. No reason depends on enemies that the player doesn't see,
// because the officer's words would reveal them. Call it after the units have got their order.
std::optional<Refusal> whyRefused(const battle::Battle&, const TapResult&);

}
