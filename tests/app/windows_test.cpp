// Opens a window, taps one of its controls, and soon after that closes the window. Does so with each window,
// for up to 15 of its controls. If a callback uses a closed window, a program built with sanitizers ends.
#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <thread>

#include "app/game.h"
#include "devtools/window_page.h"
#include "engine/devices.h"
#include "engine/testgame.h"

namespace {

TEST(Windows, GetNoCallbacksAfterClosing) {
  engine::TestGame device;
  const engine::Ports& p = device.app.ports();
  const auto http = engine::makeHttp();
  engine::App app({p.clock, p.log, *http, p.sockets, p.system, p.screen, p.speaker, p.appStore, p.phone,
                   p.folders, p.device});
  app::Game game(app, engine::Options{.start = "windows", .parameters = {{"developer", "1"}}});
  app.onFault([](const std::string&, const std::string&) { throw; });  // an exception fails the test
  const auto run = [&](int frames) {
    for (int i = 0; i < frames; ++i) {
      device.clock.time += 1000.0 / 30;
      app.frame();
    }
  };
  const auto open = [&](const std::string& name) {
    if (app.scenes.name() != "windows") {
      app.scenes.go(devtools::OpenWindows{});
      run(30);
    }
    for (const auto phase : {engine::Touch::began, engine::Touch::ended})
      app.feed({engine::InputEvent::key, 0, phase, {}, name});
    std::this_thread::sleep_for(std::chrono::milliseconds(2));  // the server needs real time
    run(50);
  };
  run(60);
  const auto always = app.input.touchable();  // the list of windows and the back button
  int tapped = 0;
  for (const std::string& name : devtools::windowNames()) {
    std::size_t things = 1;
    for (std::size_t thing = 0; thing < things; ++thing) {
      open(name);
      auto found = app.input.touchable();
      std::erase_if(found,
                    [&](const engine::Rect& at) { return std::ranges::find(always, at) != always.end(); });
      things = std::min<std::size_t>(found.size(), 15);  // the cards of a long row are alike
      if (thing >= things) break;
      for (const auto phase : {engine::Touch::began, engine::Touch::ended}) {
        app.feed({engine::InputEvent::touch, 0, phase, found[thing].centre(), {}});
        run(1);
      }
      run(11);  // a control acts after its animation
      ++tapped;
    }
  }
  EXPECT_GT(tapped, 400);
}

}
