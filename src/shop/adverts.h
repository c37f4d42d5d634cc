// Video adverts of an ad network. The caller may reward the player for watching one.
#pragma once
#include "engine/app.h"

namespace shop {

struct WatchAdvert {  // asked for by windows.open
  bool isRewarded = true;
  std::function<void(bool watched)> over;
};

class Adverts : public engine::Owner {
 public:
  enum Kind { rewarded, interstitial };
  Adverts(engine::App& app, engine::Phone& network) : Owner(app), network(network) {}
  // Calls `listener` with true when the player has watched the video to its end, and with false at once when
  // no video is ready. It isn't called when the player closes the video earlier.
  void show(Kind = rewarded, std::function<void(bool)> listener = {});

 private:
  engine::Phone& network;
  std::function<void(bool)> listener;  // of the latest show()
};

}
