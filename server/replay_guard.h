// Protects against replay attacks: each serial number of a player's requests is accepted only once.
#pragma once
#include <algorithm>
#include <cstdint>
#include <map>
#include <optional>
#include <vector>

namespace server {

class ReplayGuard {
 public:
  // Returns nothing if the number is accepted, otherwise the player's highest number so far. `stored` returns the
  // highest number in the database. It is called for a player whose numbers aren't in memory.
  std::optional<std::int64_t> refuses(std::int64_t player, std::int64_t number, const auto& stored) {
    // Clients send several requests at once, so the numbers may arrive in any order. But a number below all
    // remembered ones is refused.
    constexpr std::size_t MOST_NUMBERS = 32, MOST_PLAYERS = 5'000;
    if (used.size() > MOST_PLAYERS) used.clear();
    const auto [place, isNew] = used.try_emplace(player);
    std::vector<std::int64_t>& numbers = place->second;  // sorted
    if (isNew) numbers = {stored()};
    const auto after = std::ranges::upper_bound(numbers, number);
    if (after == numbers.begin() || *std::prev(after) == number) return numbers.back();
    numbers.insert(after, number);
    if (numbers.size() > MOST_NUMBERS) numbers.erase(numbers.begin());
    return {};
  }

 private:
  std::map<std::int64_t, std::vector<std::int64_t>> used;
};

}
