#pragma once
#include "kit/input_box.h"
#include "kit/window.h"
#include "net/client.h"

namespace social {

// The player asks for another name. The server judges it; where people do that, it takes a while.
class NicknameWindow : public kit::Window {
 public:
  NicknameWindow(kit::Parent, kit::Context&, net::Client&);

 private:
  enum Mode { edit, wait, moderation };
  void setMode(Mode);
  void send();
  void answered(const net::Answer&);
  void again(const std::string& why);
  kit::Context& context;
  net::Client& client;
  kit::InputBox* name;
  engine::Box* cover;  // over the name while it can't be changed
  kit::Group *sendBar, *moderationBar;
  kit::Button* button;
  kit::Node* spinner;
};

}
