#pragma once
#include "engine/driver.h"
#include "kit/context.h"
#include "kit/sounds.h"
#include "kit/windows.h"

namespace app {

// Everything that lives as long as the program, in the order in which it is built. Scenes get the context.
class Game : public engine::Owner {
 public:
  Game(engine::App&, const engine::Options&);

  core::Texts texts;
  data::Data data;
  core::GameClock kronos;
  kit::Sounds sounds;
  kit::Windows windows;
  kit::Server server;
  kit::Context context;

 private:
  void addScenes();
  // Opens the scene named on the command line; false: there is none of this name.
  bool start(const std::string& name, const std::map<std::string, std::string>& parameters);
};

}
