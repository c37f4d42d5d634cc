// Fetches the client pack before the game begins, where a device got the program without its files.
#pragma once
#include "engine/scenes.h"
#include "kit/context.h"
#include "net/client_pack.h"

namespace devtools {

struct OpenPack {};

class PackScene : public engine::Scene {
 public:
  PackScene(engine::Parent, kit::Context&, const OpenPack&);
  void didShow() override;

 private:
  void fetch();
  void offer();  // it didn't come: once more, or without
  void play();
  void show(double part);
  kit::Context& context;
  net::ClientPack pack;
  engine::Group *line, *bar, *buttons;
  engine::Text* figure;
};

// Packs what this game has. Lies unseen on the stage until it is done, and tells how it went.
class PackBuilder : public engine::Group {
 public:
  PackBuilder(engine::Parent, kit::Context&);

 private:
  net::ClientPack pack;
};

}
