// Telling others of the game on a social network, and what it brings.
#pragma once
#include "core/texts.h"
#include "kit/window.h"
#include "store/settings.h"

namespace social {

// The network itself. A device without one answers nothing; for developers one is played, so that window and
// reward can be seen.
struct SocialNetwork {
  virtual ~SocialNetwork() = default;
  virtual bool isThere() const { return false; }
  virtual void join(std::function<void(bool)> done) { (void)done; }  // the game's community
  virtual void share(std::string message, std::function<void(bool)> done) { (void)message, (void)done; }
};
std::shared_ptr<SocialNetwork> playedNetwork(engine::App&);

class ShareWindow : public kit::Popup {
 public:
  ShareWindow(engine::Parent, kit::Context&, SocialNetwork&);

 private:
  void draw();
  void addRow(float y, const char* text, const core::Placeholder&, store::NumberKey done,
              std::function<void()> act);
  void take();
  kit::Context& context;
  SocialNetwork& network;
  engine::Group* rows;
};

void addSharing(kit::Context&, engine::App&);

}
