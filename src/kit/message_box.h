// Small message boxes with one or two buttons, above everything else.
#pragma once
#include <span>

#include "kit/window.h"
#include "store/dictionary.h"

namespace kit {

enum class Message {
  empty,       // the player has placed no unit
  more_units,  // the mission needs more units of a kind: MessageParams::limit
  banned,
  strike,
  update,         // banned, strike, update: the player can't play online, and returns to the base
  confirm_quest,  // another big quest runs: asks whether to start MessageParams::quest instead
  user_not_found,
  user_not_found2,
  saved,
  full,
  more_soldiers,
  disconnect,
  no_answer,  // the other player didn't answer
};

struct MessageParams {
  const store::dict::MissionLimit* limit = nullptr;  // for more_units
  int quest = 0;                                     // for confirm_quest: the big quest to start
  std::string current_quest_name;                    // for confirm_quest
  std::function<void()> listener;  // called after the box was closed by its button, not by the cross
};
Popup& showMessageWindow(Context&, engine::App&, Message, MessageParams = {});
std::string limitText(Context&, const store::dict::MissionLimit&);  // "tanks: 3"

struct Notice {
  std::string title, text;
  std::string button = {};  // label of the first button; empty: "OK"
  std::vector<core::Placeholder> values = {};
  float textWidth = 450;
  std::string picture = {};            // left of the text
  std::string avatar = {};             // a player's portrait left of the text
  std::function<void()> pressed = {};  // called after the box was closed by the first button
  bool isLong = false;                 // a larger box, for long texts
  std::string other = {};              // label of a second button, left of the first
  std::function<void()> refused = {};  // called after the box was closed by the second button
  std::function<void()> closed = {};   // called in any case, before `pressed` or `refused`
  bool isInHaste = false;              // see PopupStyle::isInHaste
};
Popup& showNotice(Context&, engine::App&, Notice);

struct Purchase {
  std::string title, goods;  // `goods`: a line about what the player gets; may be empty
  store::Price price;
  std::function<void()> agreed;
  bool isLong = false;
};
// Asks before a single tap spends something valuable. Call it only if the player can pay.
Popup& askToPay(Context&, engine::App&, Purchase);
std::string armyText(const Context&, std::span<const int> kinds);  // the units of a hired army as text
// A warning for windows in which the player chooses an army for a mission: with more than five squads, there
// is no room for reinforcements. Empty if the army is small enough, or if no reinforcements are left.
std::string helpNeedsRoom(Context&, std::size_t squads);
std::string missionArmyText(Context&, std::span<const int> kinds);  // armyText() and helpNeedsRoom()

struct ReturnToBase {};  // sent when the player closes a message that forbids online battles

}
