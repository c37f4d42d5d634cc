// Videos of an ad network: the player watches one and may be rewarded by whoever asked for it.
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
  // `listener`: true when it was seen to its end, false at once when none is ready; another one may be ready
  // later. Whoever closes it before the end is told nothing.
  void show(Kind = rewarded, std::function<void(bool)> listener = {});

 private:
  engine::Phone& network;
  std::function<void(bool)> listener;  // of the last call
};

}
