// Notes about changes of the device's date. The new date may be wrong, so the notes keep the times that were
// saved before the change.
#pragma once
#include <nlohmann/json.hpp>
#include <vector>

#include "player/player_module.h"

namespace player {

struct DateDoubt {
  Time since = 0;                     // the date before the change
  Time at = 0;                        // the date that replaced it
  bool isSettled(Time last) const;    // the new date was right; `last`: when the player played last
  bool isRightAgain(Time now) const;  // the old date may have been restored
};
constexpr Time ERROR = 31 * 86'400;  // seconds; the most that a player can gain by an inexact date

// Reads notes from a setting. Skips those that it doesn't understand, because another version has written
// them.
template <class Note>
std::vector<Note> notesIn(const nlohmann::json& stored) {
  std::vector<Note> notes;
  if (!stored.is_array()) return notes;
  for (const nlohmann::json& note : stored) {
    try {
      notes.push_back(note.get<Note>());
    } catch (const nlohmann::json::exception&) {
    }
  }
  return notes;
}

}
