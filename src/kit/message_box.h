// The small notice with one button. It lies above everything until it is closed.
#pragma once
#include <span>

#include "kit/window.h"
#include "store/dictionary.h"

namespace kit {

enum class Message {
  empty,       // no unit was placed
  more_units,  // the mission wants more units of a kind: data = its limit
  banned,
  strike,
  update,         // online play is closed to this player; all three lead back to the base
  confirm_quest,  // another big quest runs: data = the quest to start
  user_not_found,
  user_not_found2,
  saved,
  full,
  more_soldiers,
  disconnect,
  no_answer,  // of another player
};

struct MessageParams {
  const store::dict::MissionLimit* limit = nullptr;  // more_units
  int quest = 0;                                     // confirm_quest: the big quest to start
  std::string current_quest_name;                    // confirm_quest
  std::function<void()> listener;  // after the box has closed by its button (not by its cross)
};
Popup& showMessageWindow(Context&, engine::App&, Message, MessageParams = {});
std::string limitText(Context&, const store::dict::MissionLimit&);  // "tanks: 3"

// Any other notice: a title, a rich text and one or two buttons. `toBase` is asked by banned, strike and update.
struct Notice {
  std::string title, text;
  std::string button = {};  // "OK"
  std::vector<core::Placeholder> values = {};
  float textWidth = 450;
  std::string picture = {};            // left of the text
  std::string avatar = {};             // the same: somebody's portrait
  std::function<void()> pressed = {};  // after closing by the button
  bool isLong = false;                 // the text: the box is larger
  std::string other = {};              // a second button, left of it
  std::function<void()> refused = {};  // after closing by that one
  std::function<void()> closed = {};   // after closing either way, first
  bool isInHaste = false;              // as of a popup
};
Popup& showNotice(Context&, engine::App&, Notice);

// Before one tap spends what is hard to earn. Asked only of somebody who can pay.
struct Purchase {
  std::string title, goods;  // one line about what he gets; {}: the title says it
  store::Price price;
  std::function<void()> agreed;
  bool isLong = false;
};
Popup& askToPay(Context&, engine::App&, Purchase);
std::string armyText(const Context&, std::span<const int> kinds);  // who comes with a ready army
// In a mission nobody can be called to help so many squads: a sentence for whoever still chooses, {} for fewer.
std::string helpNeedsRoom(Context&, std::size_t squads);
std::string missionArmyText(Context&, std::span<const int> kinds);  // with that sentence

struct ReturnToBase {};  // sent when an online message sends the player home

}
