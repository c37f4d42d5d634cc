#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "battle/online_armies.h"
#include "server/matchmaking.h"

namespace store {
class Dictionary;
}

// Describes a battle between two devices.
struct Match {
  std::size_t map = 0;
  std::uint64_t seed = 1;
  std::array<std::vector<int>, 2> armies;  // kinds of the groups: the host's army, the guest's army
  std::array<battle::General, 2> generals{};
  battle::Controller controller = battle::Controller::local;  // who leads the device's own army
  std::optional<battle::TankHunt> hunt{};                     // empty: the players fight each other
};

// The maps of online battles.
class OnlineMaps {
 public:
  explicit OnlineMaps(const store::Dictionary&);
  battle::BattleSetup setup(std::size_t map) const;  // without armies
  battle::BattleSetup setup(const Match&, bool isHost) const;

  const std::shared_ptr<const battle::Catalogue> catalogue;
  static constexpr int MAPS = int(server::ONLINE_MAPS.size()), LAND_MAPS = server::LAND_MAPS;

 private:
  std::array<std::shared_ptr<const battle::LevelMap>, MAPS> maps;
};
