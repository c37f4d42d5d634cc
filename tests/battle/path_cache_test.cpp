#include <gtest/gtest.h>

#include "battle/path_cache.h"
#include "engine/files.h"

using namespace battle;
using core::Cell;

TEST(PathCacheFile, ReadsWhatItHasWritten) {
  PathCacheFile file;
  file.paths = {{{3, 7}, {5, 7}, {{4, 7}, {5, 7}}}};
  file.events[{12, 57}] = {{{3, 7}, {5, 7}, -1}, {{1, 1}, {2, 2}, 0}};
  file.zones["2412"] = {{3, 7}, {5, 7}};
  auto text = writePathCache(file);
  EXPECT_NE(text.find("\"2412\":[3,7,5,7]"), std::string::npos) << text;
  EXPECT_EQ(text.find('\n'), std::string::npos);
  EXPECT_NE(text.find("\"" + engine::md5Hex("3-7-5-7") + "\":[[4,7],[5,7]]"), std::string::npos) << text;
  EXPECT_NE(text.find("{\"12\":{\"57\":[[[3,7],[5,7],false],[[1,1],[2,2],1]]}"), std::string::npos) << text;
  auto again = readPathCache(text, "cache1", 10, 10);
  ASSERT_EQ(again.problem, "");
  EXPECT_EQ(again.value.paths[0].from, (Cell{3, 7}));  // recovered from the digest
  EXPECT_EQ(again.value.paths[0].steps, file.paths[0].steps);
  EXPECT_EQ((again.value.events[{12, 57}][1].goalObject), 0);
  EXPECT_EQ(again.value.zones["2412"].to, (Cell{5, 7}));

  for (std::size_t end = 0; end < text.size(); end += 5)
    EXPECT_FALSE(readPathCache(text.substr(0, end), "cut", 10, 10));
}

TEST(PathCacheFile, RefusesInvalidTexts) {
  std::string key = engine::md5Hex("3-7-5-7");
  struct Case {
    std::string text, problem;
  };
  for (const auto& [text, problem] : std::vector<Case>{
           {"", "bad: 1: no object with \"cache\" and \"predefinedPaths\""},
           {"{\"cache\":{}}", "bad: 1: no object with \"cache\" and \"predefinedPaths\""},
           {"{\"cache\":{\"" + key + "\":[[4,7],[5,700]]},\"predefinedPaths\":{}}",
            "bad: " + key + ": a cell off the map"},
           {"{\"cache\":{\"" + key + "\":[[1,1],[5,7]]},\"predefinedPaths\":{}}",
            "bad: " + key + ": the digest names another way"},
           {"{\"cache\":{\"" + key + "\":7},\"predefinedPaths\":{}}", "bad: " + key + ": no way"},
           {"{\"cache\":{},\"predefinedPaths\":{\"2412\":[1,1,5]}}", "bad: 2412: no way between zones"},
           {"{\"cache\":{},\"predefinedPaths\":{\"x\":{\"1\":[]}}}", "bad: event x, unit 1: no number: x"}})
    EXPECT_EQ(readPathCache(text, "bad", 10, 10).problem, problem);
}
