#include "player/device_data.h"

#include "player/player.h"

namespace player {

DeviceData::DeviceData(Player& player, store::Store& store)
    : PlayerModule(player), cached_images(store), level_caches(store), parcels(store) {}

bool DeviceData::takeParcel(std::int64_t number) {
  constexpr std::size_t KEPT_PARCELS = 10;  // the server already knows that the older parcels have arrived
  if (number <= 0) return true;
  std::vector<int> received;
  for (const Parcel& parcel : parcels) {
    if (parcel.server != server) continue;
    if (parcel.number == number) return false;
    received.push_back(parcel.id);
  }
  if (received.size() >= KEPT_PARCELS &&
      !parcels.removeAll({received.begin(), received.end() - KEPT_PARCELS + 1}))
    return false;
  return parcels.add({.server = server, .number = number}) != 0 && player.requestBackup();
}

std::vector<std::int64_t> DeviceData::lastParcels() const {
  std::vector<std::int64_t> last;
  for (const Parcel& parcel : parcels)
    if (parcel.server == server) last.push_back(parcel.number);
  return last;
}

}
