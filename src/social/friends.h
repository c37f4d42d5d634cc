// Friends: who they are, how one invites a player, and what comes of an invitation.
#pragma once
#include "api/friends.h"
#include "engine/widgets.h"
#include "kit/input_box.h"
#include "kit/window.h"

namespace social {

class FriendsWindow : public kit::Popup {
 public:
  FriendsWindow(engine::Parent, kit::Context&);

 private:
  void drawProfile(const api::Friend&);
  void fill(const std::vector<api::Friend>&);
  engine::Group* profile;
  engine::ScrollView* list;
};

// The player types the name of whom he invites.
class InviteWindow : public kit::Popup {
 public:
  InviteWindow(engine::Parent, kit::Context&);

 private:
  void send();
  kit::InputBox* name;
};

// Somebody wants to be his friend.
class InvitedWindow : public kit::Popup {
 public:
  InvitedWindow(engine::Parent, kit::Context&, const api::Friend&);
};

void showInvite(kit::Context&, engine::App&, const api::GetNewInvites::Invite&);  // his, or what came of ours
// Asks the server for invitations and shows the first one that waits: at once, or when nothing else stands in
// this view.
void showInvites(kit::Context&, engine::App&, kit::Group* quiet = nullptr);
void addFriends(kit::Context&);

}
