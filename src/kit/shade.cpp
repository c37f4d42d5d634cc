#include "kit/shade.h"

#include <algorithm>

namespace kit {

using namespace engine;

Shade::Shade(Parent parent, Vec view, Vec side, float width, Colour dark) : Mesh(parent) {
  const Vec edge{side.x * view.x / 2, side.y * view.y / 2}, inner = edge - side * width;
  const Vec half{side.y * view.x / 2, side.x * view.y / 2};  // from the middle of the edge to its end
  const Colour clear{dark.r, dark.g, dark.b, 0};
  corners = {{edge - half, dark}, {edge + half, dark}, {inner - half, clear}, {inner + half, clear}};
  triangles = {0, 1, 2, 1, 2, 3};
}

namespace {

class EndShade : public Shade {
 public:
  EndShade(Parent parent, const ScrollView& list, float side)
      : Shade(parent, list.size, list.isAcross() ? Vec{side, 0} : Vec{0, side}, WIDTH, GROUND),
        list(list),
        side(side) {}
  void draw(Painter& painter) override {
    const float hidden = side < 0 ? list.position() : list.range() - list.position();
    look.tint.a = std::clamp(hidden / WIDTH, 0.f, 1.f);
    Shade::draw(painter);
  }

 private:
  static constexpr float WIDTH = 50;
  static constexpr Colour GROUND = rgb(0x242518, 0.85f);  // like that of the windows, but a little darker
  const ScrollView& list;
  const float side;
};

}

void shadeEnds(ScrollView& list) {
  for (const float side : {-1.f, 1.f}) list.add<EndShade>(list, side);
}

}
