// A checksum of a battle's state: equal battles have equal hashes.
#pragma once
#include <cstdint>

namespace battle {
struct World;

std::uint64_t stateHash(const World&);
}
