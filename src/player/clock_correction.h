// Notes about changes of the device's date. The new date may be wrong, so a note contains the old times of a
// quest or a rental. The game restores these times when the date is right again.
#pragma once
#include <nlohmann/json.hpp>
#include <vector>

#include "core/format.h"
#include "player/player_module.h"

namespace player {

struct DateDoubt {
  Time since = 0;  // the date before the change
  Time at = 0;     // the date after the change; later changes update `at`
  // The new date was right if the player still played a day later. `last`: when the player last played.
  bool isSettled(Time last) const;
  bool isRightAgain(Time now) const;  // the device's date has probably been corrected
};
// How far in the future the start of a restored quest or rental may be, in seconds.
constexpr Time FARTHEST_START = 31 * core::DAY;

// Reads the notes in a setting. Skips notes that another version has stored in a different format.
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
