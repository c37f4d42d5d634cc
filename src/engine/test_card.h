// A test card for the engine: every kind of object, effect and widget on one page. One look shows whether
// drawing works. It uses the game's own pictures.
#pragma once
#include "engine/app.h"

namespace engine {

struct OpenTestCard {};

class TestCard : public Scene {
 public:
  TestCard(Parent, const OpenTestCard&);

 private:
  Group& panel(Vec corner, Vec size, std::string title);
  void pictures(Group&);
  void cuts(Group&);
  void shapes(Group&);
  void texts(Group&);
  void sprites(Group&);
  void widgets(Group&);
};

}
