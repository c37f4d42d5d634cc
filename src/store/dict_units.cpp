/*
 * Looks for a role among the space-separated words of a unit's `roles`, skipping words that
 * core::ROLES doesn't have.
 */
#include "store/dict_units.h"

#include <algorithm>
#include <string_view>

namespace store::dict {

bool Unit::is(core::Role role) const {
  const std::string_view words = roles;
  for (std::size_t start = 0, end; start < words.size(); start = end + 1) {
    end = std::min(words.find(' ', start), words.size());
    if (const core::Role* known = core::find(core::ROLES, words.substr(start, end - start)))
      if (*known == role) return true;
  }
  return false;
}

}
