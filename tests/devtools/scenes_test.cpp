/*
 * Opens developer scenes and editors in a simulated game and drives them with game time, taps and
 * button presses. The scenes are added to the app first, then one is started by name, and its
 * effects are checked after the game has run for a while. A new game for each case keeps the log
 * and the scene state of one case out of the next.
 */
#include <gtest/gtest.h>

#include "battlefield/field.h"
#include "devtools/devtools.h"
#include "devtools/test_battle.h"
#include "tests/kit/game.h"

namespace {

// Looks only at direct children of the group and returns the battle of the first field. The
// pointer belongs to that field, so it is valid only as long as the scene lives; null means that
// there is no field yet.
const battle::Battle* battleIn(const engine::Group& group) {
  for (int i = 0; i < group.count(); ++i) {
    if (const auto* field = dynamic_cast<const battlefield::Field*>(&group.child(i))) return &field->battle;
  }
  return nullptr;
}

}

TEST(Scenes, RunForAMinuteWithoutErrors) {
  struct Case {
    std::string name;
    std::map<std::string, std::string> words;
  };
  std::vector<Case> cases{{"staging", {}}, {"arena", {{"bot", "1"}}}};
  for (const auto& test : devtools::testBattles()) cases.push_back({"test", {{"scene", test.name}}});
  for (const Case& test : cases) {
    SCOPED_TRACE(test.name + (test.words.empty() ? "" : " " + test.words.begin()->second));
    kit::Game game(3);
    for (const char* map : {"1", "multiplayer_2_8"})
      std::filesystem::copy_file(std::string("server/static/orbek/maps/") + map + ".level",
                                 game.app.ports().folders.caches / (std::string(map) + ".level"));
    devtools::addScenes(game.app.scenes, game.context);
    ASSERT_TRUE(devtools::start(game.app.scenes, test.name, core::StartOptions(test.words)));
    const battle::Battle* battle = nullptr;
    // A scene may need a while before its field exists, so this polls in steps of 50 ms, for at
    // most 400 * 50 = 20,000 ms of game time.
    for (int tries = 0; tries < 400 && !battle; ++tries) {
      game.run(50);
      if (game.app.scenes.current()) battle = battleIn(*game.app.scenes.current());
    }
    ASSERT_TRUE(battle);
    game.run(60'000);
    EXPECT_EQ(game.log, std::vector<std::string>{});
    EXPECT_EQ(game.app.scenes.name(), test.name);
    EXPECT_FALSE(battle->over());  // it must not end while a developer looks around
    // Battle time has to advance in all scenes but staging, where it must not pass 50,000 although
    // the game ran for 60,000 ms.
    EXPECT_EQ(battle->time() > 50'000, test.name != "staging");
  }
}

TEST(Editors, LeaveUnsavedWorkOnlyAtTheSecondTry) {
  const struct {
    const char* scene;
    engine::Vec change;  // where a button is that changes something
  } editors[] = {{"building", {205, 638}}, {"unit", {1296, 300}}, {"front", {410, 50}}};
  for (const auto& editor : editors) {
    SCOPED_TRACE(editor.scene);
    kit::Game game;
    devtools::addScenes(game.app.scenes, game.context);
    devtools::addMenuButton(game.stage);
    devtools::start(game.app.scenes, editor.scene, core::StartOptions(std::map<std::string, std::string>()));
    game.run(700);
    game.tap(editor.change);
    game.run(700);
    game.press("BACK");
    EXPECT_EQ(game.app.scenes.name(), editor.scene);
    game.press("BACK");
    EXPECT_EQ(game.app.scenes.name(), "menu");
  }
}
