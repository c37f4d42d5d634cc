#include "player/player.h"

#include "core/tuning.h"
#include "player/army.h"
#include "player/device_data.h"
#include "player/generals.h"
#include "player/home_base.h"
#include "player/lessons.h"
#include "player/offers.h"
#include "player/quests.h"
#include "player/records.h"
#include "player/wallet.h"
#include "store/dictionary.h"
#include "store/store.h"

namespace player {

struct Player::Modules {
  Modules(Player& player, store::Store& store)
      : army(player, store),
        deviceData(player, store),
        homeBase(player, store),
        lessons(player),
        offers(player, store),
        generals(player, store),
        quests(player, store),
        records(player, store),
        wallet(player) {}

  Army army;
  DeviceData deviceData;
  HomeBase homeBase;
  Lessons lessons;
  Offers offers;
  Generals generals;
  Quests quests;
  Records records;
  Wallet wallet;
};

Player::Player(Options options, store::Dictionary dictionary, core::Tuning numbers)
    : store(std::make_unique<store::Store>(options.file, options.hashKey, options.skipsHashCheck, options.bus,
                                           options.log)),
      dictionary(std::make_unique<store::Dictionary>(std::move(dictionary))),
      numbers(std::make_unique<const core::Tuning>(std::move(numbers))),
      edition(options.edition),
      tuning(*this->numbers),
      dict(*this->dictionary),
      now(options.now),
      zone(options.zone ? options.zone : core::utc),
      country(core::lowerCase(options.country)),
      random(options.seed),
      settings(*store, options.now, options.defaultName),
      modules(std::make_unique<Modules>(*this, *store)),
      army(modules->army),
      deviceData(modules->deviceData),
      homeBase(modules->homeBase),
      lessons(modules->lessons),
      offers(modules->offers),
      generals(modules->generals),
      quests(modules->quests),
      records(modules->records),
      wallet(modules->wallet) {
  if (!generals.currentGeneral()) generals.updateCurrentGeneral();  // appoints the default general
  if (wasDamaged()) store->warn("the disk had damaged the saved game");
}

void Player::replaceDictionary(const store::Dictionary& changed) { *dictionary = changed; }

Player::Player(Options options, store::Dictionary dictionary)
    : Player(std::move(options), std::move(dictionary), core::Tuning()) {}

Player::~Player() = default;

bool Player::transaction(const std::function<bool()>& steps) { return store->change(steps); }
void Player::whenSaved(std::function<void()> then) { store->whenSaved(std::move(then)); }
void Player::keepCopy() { store->keepCopy(); }
bool Player::sync() {
  try {
    store->database().run("PRAGMA wal_checkpoint(FULL)");
  } catch (const store::DatabaseError& error) {
    store->warn(error.what());
    return false;
  }
  keepCopy();
  return true;
}
bool Player::wasDamaged() const { return store->wasDamaged; }

PlayerModule::PlayerModule(Player& player)
    : player(player),
      edition(player.edition),
      tuning(player.tuning),
      dict(player.dict),
      settings(player.settings) {}

bool PlayerModule::transaction(const std::function<bool()>& steps) { return player.transaction(steps); }
Time PlayerModule::now() const { return player.now(); }

}
