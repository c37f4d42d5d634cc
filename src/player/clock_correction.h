#pragma once
#include <nlohmann/json.hpp>
#include <vector>

#include "player/player_module.h"

namespace player {

// A note of what ran under the last date that nobody doubts.
struct DateDoubt {
  Time since = 0;                     // that date
  Time at = 0;                        // the one that came in its place
  bool isSettled(Time last) const;    // the new date was right; `last`: he played until then
  bool isRightAgain(Time now) const;  // the first date may have come back
};
constexpr Time ERROR = 31 * 86'400;  // no more than that is given by a date that is nearly right

// The notes of a setting. Those of another shape, from another version, are left out.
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
