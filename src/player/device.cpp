#include "player/device.h"

namespace player {

Device::Device(Player& player, store::Store& store)
    : Affair(player), cached_images(store), level_caches(store), notifications(store), popup_queue(store) {}

}
