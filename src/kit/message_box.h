// Small message boxes with one or two buttons, above everything else.
#pragma once
#include <span>

#include "kit/window.h"
#include "store/dictionary.h"

namespace kit {

enum class Message {
  no_units,           // the player has placed no unit
  units_missing,      // the army lacks units that the mission demands (MessageParams::limit)
  banned,             // from online battles
  banned_for_a_time,  // banned from online battles for a limited time
  update_required,    // the game is too old for online battles
  confirm_quest,      // another big quest runs: asks whether to end it
  wrong_login,
  no_such_player,
  saved,
  no_space,
  more_soldiers,
  disconnect,
  no_answer,  // the other player didn't answer
};

struct MessageParams {
  const store::dict::MissionLimit* limit = nullptr;  // for units_missing
  std::string current_quest_name;                    // for confirm_quest: the quest that is running now
  // Called after the box was closed by its button, not by the cross. Not called for `update_required`.
  std::function<void()> listener;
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
  bool isSurprise = false;             // see PopupStyle::isSurprise
};
Popup& showNotice(Context&, engine::App&, Notice);

struct PaymentQuestion {
  std::string title, goods;  // `goods`: a line about what the player gets; may be empty
  store::Price price;
  std::function<void()> agreed;
  bool isLong = false;
};
// Asks whether the player wants to pay the price. `agreed` has to take the payment. Call askToPay() only if the
// player has enough.
Popup& askToPay(Context&, engine::App&, PaymentQuestion);
// Gives a text such as "For this battle only: 10 × T-34". `kinds` contains the kind of each squad.
std::string armyText(const Context&, std::span<const int> kinds);
// The player can't call reinforcements while the army has more than five squads. Returns a warning about
// this, or an empty text if the player needs no warning. Show the warning to the player, because the battle
// won't warn again.
std::string warnAboutReinforcements(Context&, std::size_t squads);
// armyText() and warnAboutReinforcements()
std::string missionArmyText(Context&, std::span<const int> kinds);

struct ReturnToBase {};  // sent when the player closes the message about a ban or a required update

}
