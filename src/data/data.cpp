/*
 * Opens the player's database, builds the settings and tables on top of it and brings the state up
 * to date before anyone uses it. The store comes first because the tables are constructed from it.
 * Damage found on the way is logged, and the start-up changes then run as one transaction.
 */
#include "data/data.h"

#include "data/store.h"

namespace data {

namespace {

// A broken file is put aside, and the player starts anew or takes his backup. One that is only out of reach
// stays where it is, and the game doesn't start.
std::unique_ptr<Store> openStore(const Options& options) {
  const auto open = [&] {
    return std::make_unique<Store>(options.file, options.hashKey, options.isTrusting, options.bus,
                                   options.log);
  };
  try {
    auto store = open();
    Statement check(store->database(), "PRAGMA quick_check(1)");
    if (check.step() && check.text(0) == "ok") return store;
  } catch (const DatabaseError& error) {
    if (!error.isDamage) throw;
  }
  std::filesystem::path aside = options.file;
  aside += ".damaged";
  // An earlier file of that name is replaced, so only the latest damaged one is kept.
  std::filesystem::rename(options.file, aside);
  // SQLite would take these leftovers for the new file's own, so they must go before it is opened
  // again.
  for (const char* ending : {"-wal", "-shm"}) std::filesystem::remove(options.file.string() + ending);
  auto store = open();
  // Id 0 and the file name in place of a table mark the loss of the whole file; the constructor
  // logs it with the damaged rows.
  store->damaged.push_back({options.file.filename().string(), 0, {}});
  return store;
}

}

Data::Data(Options options, Dictionary dictionary, core::Tuning tuning)
    : store(openStore(options)),
      edition(options.edition),
      tuning(std::move(tuning)),
      dict(std::move(dictionary)),
      now(options.now),
      zone(options.zone ? options.zone : [](Time) { return 0; }),
      country(core::lowerCase(options.country)),
      random(options.seed),
      settings(*store, options.now, options.commander),
      buildings(*store),
      units(*store),
      researches(*store),
      roads(*store),
      barrels(*store),
      prebuilded(*store),
      generals(*store),
      generals_enabled(*store),
      gadgets(*store),
      rewards(*store),
      goals(*store),
      pack_goals(*store, "pack_goals"),
      quests_local(*store),
      big_quests(*store),
      premium_quests(*store),
      events(*store),
      special_offers(*store),
      promo(*store),
      cached_images(*store),
      level_caches(*store),
      top_daily(*store, "top_daily"),
      top_month(*store, "top_month"),
      top_total(*store),
      notifications(*store),
      popup_queue(*store) {
  for (const DamagedRow& row : damaged())
    store->warn("damaged " + row.table + " " + std::to_string(row.id) + " " + row.what);

  // The last setting's result decides for the whole block: if it can't be saved, the quest and
  // general changes are taken back too.
  transaction([&] {
    takeOverLocalQuest();
    if (!currentGeneral()) checkGeneralLevelup();  // a new player's first one
    return setSetting("special_offer_showed", 0);
  });
}

// Defined here because unique_ptr needs the complete Store to delete it, and store.h is included
// in this place.
Data::~Data() = default;

bool Data::transaction(const std::function<bool()>& steps) { return store->change(steps); }
const std::vector<DamagedRow>& Data::damaged() const { return store->damaged; }

}
