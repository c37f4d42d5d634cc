#pragma once
#include "api/account.h"
#include "kit/input_box.h"
#include "kit/window.h"

namespace social {

// The player asks for another name. The server judges it; where people do that, it takes a while.
class NicknameWindow : public kit::Window {
 public:
  struct Reason {  // why he needs a name now
    std::string text;
    std::function<void()> named;  // called when he has it
  };
  NicknameWindow(kit::Parent, kit::Context&, Reason = {});

 private:
  enum Mode { edit, wait, moderation };
  void setMode(Mode);
  void send();
  void answered(const api::Result<api::RenameRequest>&);
  void again(const std::string& why);
  Reason reason;
  kit::InputBox* name;
  engine::Box* cover;  // over the name while it can't be changed
  kit::Group *sendBar, *moderationBar;
  kit::Button* button;
  kit::Node* spinner;
};

}
