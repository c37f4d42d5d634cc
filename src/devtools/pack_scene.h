// A scene that downloads the client pack (net/client_pack.h) and then opens the base.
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

// Creates the client pack, then shows a message and removes itself.
class PackBuilder : public engine::Group {
 public:
  PackBuilder(engine::Parent, kit::Context&);

 private:
  net::ClientPack pack;
};

}
