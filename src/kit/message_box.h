// Small message boxes with one or two buttons, above everything else.
#pragma once
#include <span>

#include "kit/window.h"
#include "store/dictionary.h"

namespace kit {

enum class Message {
  empty,       // the player has placed no unit
  more_units,  // the mission needs more units of a kind: data = its limit
  banned,
  strike,
  update,         // the player can't play online; all three lead back to the base
  confirm_quest,  // another big quest runs: data = the quest to start
  user_not_found,
  user_not_found2,
  saved,
  full,
  more_soldiers,
  disconnect,
  no_answer,  // the other player didn't answer
};

struct MessageParams {
  const store::dict::MissionLimit* limit = nullptr;  // more_units
  int quest = 0;                                     // confirm_quest: the big quest to start
  std::string current_quest_name;                    // confirm_quest
  std::function<void()> listener;  // called after it was closed by its button, not by the cross
};
Popup& showMessageWindow(Context&, engine::App&, Message, MessageParams = {});
std::string limitText(Context&, const store::dict::MissionLimit&);  // "tanks: 3"

// A notice with any text: a title, a rich text and one or two buttons. `toBase`: sends ReturnToBase when
// closed (banned, strike, update).
struct Notice {
  std::string title, text;
  std::string button = {};  // "OK"
  std::vector<core::Placeholder> values = {};
  float textWidth = 450;
  std::string picture = {};            // left of the text
  std::string avatar = {};             // the same, for a player's portrait
  std::function<void()> pressed = {};  // called after it was closed by the button
  bool isLong = false;                 // a larger box, for long texts
  std::string other = {};              // words of a second button, left of the first
  std::function<void()> refused = {};  // called after it was closed by the second button
  std::function<void()> closed = {};   // called first, however it was closed
  bool isInHaste = false;              // see PopupStyle::isInHaste
};
Popup& showNotice(Context&, engine::App&, Notice);

// Asks before a single tap spends something valuable. Only for players who can pay.
struct Purchase {
  std::string title, goods;  // a line about what the player gets; "": the title says it
  store::Price price;
  std::function<void()> agreed;
  bool isLong = false;
};
Popup& askToPay(Context&, engine::App&, Purchase);
std::string armyText(const Context&, std::span<const int> kinds);  // the units of a ready army as text
// In missions, armies with so many squads have no button to call reinforcements. A sentence that says so
// while the player still chooses, or "" for smaller armies.
std::string helpNeedsRoom(Context&, std::size_t squads);
std::string missionArmyText(Context&, std::span<const int> kinds);  // the army's text with that sentence

struct ReturnToBase {};  // sent when an online message sends the player back to the base

}
