// Data that belong to this device and not to the player: which files it has downloaded, and which parcels of
// goods it has received. Backups don't contain these data.
#pragma once
#include <string>

#include "player/player_module.h"
#include "store/columns.h"
#include "store/table.h"

namespace player {

struct CachedImage {
  int id = 0;
  std::string original_table;
  int local_id = 0, downloaded = 0;
  COLUMNS("cached_images", original_table, local_id, downloaded)
};
struct LevelCache {
  int id = 0;
  int level_id = 0;
  int pack_type = 1;  // 1 campaign, 2 mission pack
  std::string version;
  COLUMNS("level_caches", level_id, pack_type, version)
};

struct Parcel {
  int id = 0;
  std::string server;
  std::int64_t number = 0;
  COLUMNS("parcels", server, number)
};

class DeviceData : PlayerModule {
 public:
  DeviceData(Player&, store::Store&);

  // The server can send a parcel of goods twice (server/parcels.h). So call this in the transaction that
  // credits the goods. Returns false if the parcel was credited before, or if its number can't be stored.
  // Number 0: the goods came without a parcel, and the server sends them only once.
  bool takeParcel(std::int64_t number);
  // Numbers of the last received parcels. Each request to the server confirms them.
  std::vector<std::int64_t> lastParcels() const;
  std::string server;  // identifies the server that the game uses (Access::server)

  store::Table<CachedImage> cached_images;
  store::Table<LevelCache> level_caches;

 private:
  store::Table<Parcel> parcels;
};

}
