#include "shop/adverts.h"

namespace shop {

void Adverts::show(Kind kind, std::function<void(bool)> newListener) {
  listener = std::move(newListener);
  const bool isRewarded = kind == rewarded;
  if (!network.advertReady(isRewarded)) {
    network.loadAdvert(isRewarded);
    if (listener) listener(false);
    return;
  }
  network.showAdvert(isRewarded, [ref = engine::Ref<Adverts>(*this)](bool watched) {
    if (ref && watched && ref->listener) ref->listener(true);
  });
}

}
