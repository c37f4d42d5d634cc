// The window in which the player changes their name. The window can wait for moderators, but the server in
// `server/` has none: it accepts or refuses a name at once.
#pragma once
#include "api/account.h"
#include "kit/input_box.h"
#include "kit/window.h"

namespace social {

class NicknameWindow : public kit::Window {
 public:
  struct Reason {  // why the player needs a name now
    std::string text;
    std::function<void()> named;  // called when the server has accepted the name
  };
  NicknameWindow(kit::Parent, kit::Context&, Reason = {});

 private:
  enum Mode { edit, wait, moderation };
  void setMode(Mode);
  void send();
  void handle(const api::Result<api::RenameRequest>&);
  void askAgain(const std::string& why);
  Reason reason;
  kit::InputBox* name;
  engine::Box* cover;  // covers the name while it can't be changed
  kit::Group *sendBar, *moderationBar;
  kit::Button* button;
  kit::Node* spinner;
};

}
