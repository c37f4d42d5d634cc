/*
 * Loads the dictionary of each edition and checks a few entries, then checks that a missing
 * database throws.
 */
#include <gtest/gtest.h>

#include "tests/player/test_player.h"

namespace player {
namespace {

TEST(Dictionary, ContainsWhatTheRulesNeed) {
  for (int party : {1, 2, 3}) {
    const core::Edition& edition = core::edition(party);
    const Dictionary dict("data/main.db", edition, party == 1 ? "ru" : "en");
    EXPECT_FALSE(dict.buildings[edition.hqId].name.text.empty());
    EXPECT_EQ(dict.units[1].body_dimension_points.size(), 16u);
    EXPECT_EQ(dict.units[0].id, 0);
    // Level 999 lies beyond the last one, so the request must be limited to that.
    EXPECT_EQ(dict.headquarters.level(999).id, dict.headquarters.size());
  }
  EXPECT_THROW(Dictionary("data/none.db", core::edition(1), "en"), std::exception);
}

}
}
