// The developers' menu and editors in a complete game with a server of its own.
#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <thread>

#include "app/game.h"
#include "core/constants.h"
#include "devtools/menu.h"
#include "devtools/widget_gallery.h"
#include "engine/devices.h"
#include "engine/files.h"
#include "engine/testgame.h"
#include "store/dictionary.h"

namespace {

// Keeps the text of error lines and drops other levels, so a test can compare `lines` with an
// empty list and see the messages themselves when it fails.
struct Errors : engine::Log {
  void write(engine::Level level, std::string_view line, std::source_location) override {
    if (level == engine::Level::error) lines.emplace_back(line);
  }
  std::vector<std::string> lines;
};

TEST(Menu, OpensASceneOrWindowWithEachButton) {
  const std::string_view quiet = "CREATE\nZIP";  // this button answers by an alert of the device
  engine::TestGame device;
  const engine::Ports& p = device.app.ports();
  Errors errors;
  const auto http = engine::makeHttp();
  // A second app on the ports of `device`, with two replaced: the log, to catch errors, and a real
  // HTTP client, to reach the game's server. `device.app` itself gets no frames here, so `run`
  // must move the clock and call `app.frame()`.
  engine::App app({p.clock, errors, *http, p.sockets, p.system, p.screen, p.speaker, p.appStore, p.phone,
                   p.folders, p.device});
  app::Game game(app, engine::Options{.start = "menu", .parameters = {{"funds", "1"}, {"developer", "1"}}});
  // Simulated time is in milliseconds and moves only here: 60 frames make one second for the game,
  // but the real pauses in them are only three of about 1 ms, at i = 0, 20 and 40.
  const auto run = [&](int frames) {
    for (int i = 0; i < frames; ++i) {
      device.clock.time += 1000.0 / 60;
      // The server needs real time.
      if (i % 20 == 0) std::this_thread::sleep_for(std::chrono::milliseconds(1));
      app.frame();
    }
  };
  // Each phase gets a frame of its own, so the game handles the press before the release arrives.
  const auto tap = [&](engine::Vec at) {
    for (const auto phase : {engine::Touch::began, engine::Touch::ended}) {
      app.feed({engine::InputEvent::touch, 0, phase, at, {}});
      run(1);
    }
  };
  run(60);
  EXPECT_EQ(game.player.getSetting("current_mission"), 11);

  const int always = app.stage().count();  // only the back button
  for (const devtools::MenuEntry& button : devtools::menuEntries()) {
    SCOPED_TRACE(button.label);
    app.scenes.go(devtools::OpenMenu{});
    run(60);
    ASSERT_EQ(app.scenes.name(), "menu");
    // Counted afresh for each button, when the menu has settled. A window can appear as a child of
    // the scene or of the stage, so both are compared later.
    const int inScene = app.scenes.current()->count(), above = app.stage().count();
    tap(app.stage().centre() + button.at);
    bool hasOpened = false;
    // The result is looked at after each simulated second and kept once true, so a window that
    // closes again before the fourth second still counts.
    for (int second = 0; second < 4; ++second) {
      run(60);
      hasOpened |= app.scenes.name() != "menu" || app.scenes.current()->count() != inScene ||
                   app.stage().count() != above;
    }
    EXPECT_TRUE(hasOpened || quiet == button.label);
    EXPECT_EQ(errors.lines, std::vector<std::string>{});
    // Otherwise one button's errors would also fail the buttons after it.
    errors.lines.clear();
    while (app.stage().count() > always) app.stage().child(app.stage().count() - 1).remove();
  }
}

TEST(WidgetGallery, ShowsEachPageToANewPlayer) {
  for (const std::string_view page : devtools::WidgetGallery::pages()) {
    engine::TestGame device;
    app::Game game(device.app,
                   engine::Options{.start = "kitcard", .parameters = {{"page", std::string(page)}}});
    device.run(1000);
    EXPECT_EQ(device.app.scenes.name(), "kitcard") << page;
  }
}

// A folder with copies of the files that editors write, and with links to the others that the game needs.
struct Tree {
  Tree() {
    // mkdtemp() overwrites the six X in place, so it needs a string that can be changed.
    std::string name = (std::filesystem::temp_directory_path() / "editors-test-XXXXXX").string();
    if (!mkdtemp(name.data())) throw std::runtime_error("no temporary folder");
    root = name;
    for (const char* folder : {"assets", "server", "src"})
      std::filesystem::create_directory_symlink(std::filesystem::absolute(folder), root / folder);
    // The recursive copy below doesn't create missing parents of its target.
    std::filesystem::create_directory(root / "content");
    for (const char* folder : {"content/dictionary", "data"})
      std::filesystem::copy(folder, root / folder, std::filesystem::copy_options::recursive);
  }
  // remove_all() deletes the links themselves, not the folders they point to.
  ~Tree() { std::filesystem::remove_all(root); }
  std::filesystem::path root;
};

TEST(Editors, SaveValuesForTheNextStart) {
  using Dictionary = store::Dictionary;
  const struct {
    const char* scene;  // also the name of its drive file
    std::string (*value)(const Dictionary&);
    const char* changed;
  } editors[] = {
      {"building", [](const Dictionary& d) { return std::to_string(d.buildings_ingame[1].width); }, "3"},
      {"tow", [](const Dictionary& d) { return std::to_string(int(d.units[85].towing_distance)); }, "33"},
      {"unit", [](const Dictionary& d) { return std::to_string(int(d.units[1].tower_position)); }, "20"},
      {"front", [](const Dictionary& d) { return std::to_string(d.missions[1].animation.size()); }, "1"}};
  const auto game = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "game";
  const Tree tree;
  // Opens the database anew at each call, so the value comes from what the editor has stored on
  // disk.
  const auto read = [&](auto value) {
    return value(Dictionary(tree.root / "data/main.db", core::edition(3), "en"));
  };
  for (const auto& editor : editors) {
    SCOPED_TRACE(editor.scene);
    // If the value were already there, the check after the editor's run would prove nothing.
    EXPECT_NE(read(editor.value), editor.changed);
    const auto play = [&](const std::filesystem::path& script) {
      // The shell changes into the tree first, so `.`, `homes` and `log` lie inside it, while the
      // paths of the game and the script must be absolute. Each run overwrites `log`.
      const std::string command = "cd '" + tree.root.string() + "' && XDG_DATA_HOME=\"$PWD\"/homes '" +
                                  game.string() + "' --headless --resources . --start " + editor.scene +
                                  " save=1 --drive '" + script.string() + "' >log 2>&1";
      EXPECT_EQ(std::system(command.c_str()), 0) << engine::readFile(tree.root / "log").value_or("");
    };
    const std::string name = editor.scene;
    play(std::filesystem::absolute("tests/drive/" + name + ".txt"));
    EXPECT_EQ(read(editor.value), editor.changed) << engine::readFile(tree.root / "log").value_or("");
    // The next start shows the change.
    engine::writeFile(tree.root / "again.txt", "wait 1\nshot again.png\nquit\n");
    play(tree.root / "again.txt");
    // The first picture must come from the editor's own drive script, under the scene's name, such
    // as tow.png.
    const auto before = engine::readFile(tree.root / (name + ".png")),
               after = engine::readFile(tree.root / "again.png");
    ASSERT_TRUE(before && after);
    EXPECT_TRUE(*before != *after);
  }
  EXPECT_FALSE(std::filesystem::exists(tree.root / "homes" / core::APP_NAME))
      << "editors must not create a player's saved game";
}

}
