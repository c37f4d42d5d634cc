// Downloads all files of the game (net/client_pack.h), on devices that got the program without them.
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
  void offer();  // after a failed download: offers to try again, or to play without the files
  void play();
  void show(double part);
  kit::Context& context;
  net::ClientPack pack;
  engine::Group *line, *bar, *buttons;
  engine::Text* figure;
};

// Packs the files of this game. It stays invisible on the stage until it is done, and then shows the result.
class PackBuilder : public engine::Group {
 public:
  PackBuilder(engine::Parent, kit::Context&);

 private:
  net::ClientPack pack;
};

}
