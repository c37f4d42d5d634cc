// Every kind of object, effect and widget on one page: one look tells whether the engine draws as it should.
// What it shows comes from the game's own pictures.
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
