// Data that belong to this device, so backups don't contain them: downloaded files and received deliveries.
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

struct Notification {  // unused: the server sends all reminders
  int id = 0;
  int type = 0;
  Time time = 0;
  std::string data;
  COLUMNS("notifications", type, time, data)
};
struct QueuedPopup {  // unused: windows that wait for their turn are kept in memory
  int id = 0;
  int type = 0;
  std::string data;
  COLUMNS("popup_queue", type, data)
};

struct Parcel {
  int id = 0;
  std::string server;
  std::int64_t number = 0;
  COLUMNS("parcels", server, number)
};

class Device : PlayerModule {
 public:
  Device(Player&, store::Store&);

  // Deliveries are numbered, and the server resends them until it knows that they have arrived. Call this in
  // the transaction that credits them; it returns false if they were credited before. Number 0: a
  // delivery that is sent only once.
  bool takeParcel(std::int64_t number);
  std::vector<std::int64_t> lastParcels() const;  // to be confirmed to the server
  std::string server;                             // the server that the game uses

  store::Table<CachedImage> cached_images;
  store::Table<LevelCache> level_caches;
  store::Table<Notification> notifications;
  store::Table<QueuedPopup> popup_queue;

 private:
  store::Table<Parcel> parcels;
};

}
