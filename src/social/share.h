// The window that gives medals for sharing the game on a social network and joining the game's community.
#pragma once
#include "core/texts.h"
#include "kit/pane.h"
#include "kit/window.h"
#include "social/social_net.h"
#include "store/settings.h"

namespace social {

class ShareWindow : public kit::Popup {
 public:
  ShareWindow(engine::Parent, kit::Context&, SocialNet&);

 private:
  void rebuild();
  void addRow(const kit::Pane&, const std::string& icon, const char* text, const core::Placeholder&,
              store::NumberKey done, std::function<void()> act);
  void takeReward();
  SocialNet& network;
  engine::Group* rows;
};

void addShareWindow(kit::Context&, SocialNet&);

}
