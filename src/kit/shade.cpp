#include "kit/shade.h"

namespace kit {

using namespace engine;

Shade::Shade(Parent parent, Vec view, Vec side, float width, Colour dark) : Mesh(parent) {
  const Vec edge{side.x * view.x / 2, side.y * view.y / 2}, inner = edge - side * width;
  const Vec half{side.y * view.x / 2, side.x * view.y / 2};  // from the middle of the edge to its end
  const Colour clear{dark.r, dark.g, dark.b, 0};
  corners = {{edge - half, dark}, {edge + half, dark}, {inner - half, clear}, {inner + half, clear}};
  triangles = {0, 1, 2, 1, 2, 3};
}

}
