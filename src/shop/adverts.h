// Video adverts of an ad network. The caller may reward the player for watching one.
#pragma once
#include "engine/app.h"

namespace shop {

struct WatchAdvert {  // passed to Windows::open(), which then plays a video advert
  bool isRewarded = true;
  std::function<void(bool watched)> ended;
};

class Adverts : public engine::Owner {
 public:
  enum Kind { rewarded, interstitial };
  Adverts(engine::App& app, engine::Phone& network) : Owner(app), network(network) {}
  // Calls `listener` with true after a whole video, and with false at once if no video is ready. Doesn't call
  // it if the player closes the video earlier.
  void show(Kind = rewarded, std::function<void(bool)> listener = {});

 private:
  engine::Phone& network;
  std::function<void(bool)> listener;  // of the latest show()
};

}
