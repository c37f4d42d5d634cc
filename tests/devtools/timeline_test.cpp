/*
 * Builds short animations frame by frame and checks which edits a timeline accepts and how it
 * rounds and prints its pieces.
 */
#include <gtest/gtest.h>

#include "devtools/timeline.h"

namespace devtools {
namespace {

TEST(Timeline, TakesItsPiecesFromTheFirstFrame) {
  Timeline line;
  const int arrow = line.add(1), mark = line.add(5);
  line.append(), line.append();
  EXPECT_EQ(line.current(), 3);
  EXPECT_EQ(line.add(1), 0);
  // Both calls run only if erase() refuses, because || stops at the first true. Frame 3 accepts
  // neither.
  EXPECT_FALSE(line.erase(arrow) || line.changeSide(arrow));
  line.go(1);
  EXPECT_TRUE(line.changeSide(mark));
  EXPECT_EQ(line.count(), 1);
  line.append();
  line.go(1);
  EXPECT_TRUE(line.erase(arrow));
  EXPECT_EQ(line.count(), 1);
  EXPECT_EQ(line.add(1), 3);  // numbers aren't used twice
  line.dropLast();
  EXPECT_EQ(line.count(), 1);
}

TEST(Timeline, StaysTheSameWhenSavedRepeatedly) {
  Timeline line({{{.objectId = 4, .type = 1, .x = -12.4f, .yScale = 1.1f, .rotation = 180}}});
  for (int i = 0; i < 3; ++i) line.pose(*line.find(4));
  EXPECT_EQ(line.text(),
            R"([[{"objectId":4,"type":1,"x":-12,"y":0,"xScale":1,"yScale":1.1,"rotation":180,"visibility":1,)"
            R"("alliance":1}]])");
  // Scales and angles go up to the next hundredth: 0.9975 becomes 1 and 10.001 becomes 10.01. The
  // loop above makes sure that 1.1, which a float can't hold exactly, doesn't creep up with each
  // save.
  line.pose({.objectId = 4, .xScale = 0.9975f, .rotation = 10.001f});
  EXPECT_EQ(line.find(4)->xScale, 1);
  EXPECT_FLOAT_EQ(line.find(4)->rotation, 10.01f);
}

}
}
