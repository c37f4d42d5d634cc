// Notes about changes of the device's date. The new date may be wrong, so a note contains the old times of a
// quest or a rental. The game restores these times when the date is right again.
#pragma once
#include <nlohmann/json.hpp>
#include <vector>

#include "player/player_module.h"

namespace player {

struct DateDoubt {
  Time since = 0;                     // the date before the change
  Time at = 0;                        // the date after the latest change
  bool isSettled(Time last) const;    // the new date was right; `last`: when the player played last
  bool isRightAgain(Time now) const;  // the date from before the change is probably back
};
// Seconds. If an old start is further in the future, it isn't restored.
constexpr Time FARTHEST_START = 31 * 86'400;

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
