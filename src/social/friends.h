// Windows about friends: the list, and invitations in both directions.
#pragma once
#include "api/friends.h"
#include "engine/widgets.h"
#include "kit/input_box.h"
#include "kit/pane.h"
#include "kit/window.h"

namespace social {

class FriendsWindow : public kit::Popup {
 public:
  FriendsWindow(engine::Parent, kit::Context&);

 private:
  void addOffer(kit::Pane);
  void drawProfile(const api::Friend&);
  void fill(const std::vector<api::Friend>&);
  engine::Group* profile;
  engine::ScrollView* list;
};

// The player types the name of a player to invite.
class InviteWindow : public kit::Popup {
 public:
  InviteWindow(engine::Parent, kit::Context&);

 private:
  void send();
  kit::InputBox* name;
};

// Shows an invitation from another player.
class ReceivedInviteWindow : public kit::Popup {
 public:
  ReceivedInviteWindow(engine::Parent, kit::Context&, const api::Friend&);
};

// Shows another player's invitation, or the answer to one that this player has sent.
void showInvite(kit::Context&, engine::App&, const api::GetNewInvites::Invite&);
// Asks the server for invitations and shows the first one. `isPatient`: the invitation waits until the player is
// in the home base and no other window is open.
void showInvites(kit::Context&, engine::App&, bool isPatient = false);
void addFriendWindows(kit::Context&);

}
