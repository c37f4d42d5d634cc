// Notes what ran under a date that was replaced by a possibly wrong one.
#pragma once
#include <nlohmann/json.hpp>
#include <vector>

#include "player/player_module.h"

namespace player {

struct DateDoubt {
  Time since = 0;                     // the trusted date
  Time at = 0;                        // the date that replaced it
  bool isSettled(Time last) const;    // the new date was right; `last`: when the player played last
  bool isRightAgain(Time now) const;  // the first date may have been restored
};
constexpr Time ERROR = 31 * 86'400;  // seconds; the most that a player can gain by an inexact date

// Reads the notes of a setting. Those of other versions with another form are skipped.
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
