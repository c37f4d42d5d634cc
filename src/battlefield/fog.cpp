#include "battlefield/fog.h"

#include <algorithm>
#include <cmath>

#include "core/matrix_replace.h"

namespace battlefield {

namespace {
constexpr float LIFT_MS = 450;
constexpr float SPARE = 200;  // built beyond the screen, so that small moves need no new mesh
constexpr int SHADE = 34;     // cells of shade beyond the map

// Blocks of fog (X) that jut into the clear (O) lose the corner that lies there:
// i the lower right one, l the lower left, m the upper right, n the upper left.
const std::vector<core::Scheme> WIDENING = {{{"XOX", "OOO"}, {"iOl", "OOO"}},
                                            {{"OOO", "XOX"}, {"OOO", "mOn"}},
                                            {{"XOO", "OOO", "XOO"}, {"iOO", "OOO", "mOO"}},
                                            {{"OOX", "OOO", "OOX"}, {"OOl", "OOO", "OOn"}}};
const std::vector<core::Scheme> SMALL = {{{"OX", "OO"}, {"Ol", "OO"}},
                                         {{"OO", "XO"}, {"OO", "mO"}},
                                         {{"XO", "OO"}, {"iO", "OO"}},
                                         {{"OO", "OX"}, {"OO", "On"}}};

// Is this cell of a block cut off? `x` and `y` run from 0 to 1 across the block.
bool isCut(char block, float x, float y) {
  const float right = block == 'i' || block == 'm' ? x : 1 - x,
              low = block == 'i' || block == 'l' ? y : 1 - y;
  return block != 'X' && (block == 'O' || right * right + low * low > 1);
}
}

Fog::Fog(engine::Group& layer, const battle::Vision* vision, int columns, int rows, Look style)
    : vision(vision),
      columns(columns),
      rows(rows),
      style(style),
      mesh(layer.add<engine::Mesh>()),
      now(columns + 2 * SHADE + 1, rows + 2 * SHADE + 1, 1.f),
      goal(columns + 2 * SHADE + 1, rows + 2 * SHADE + 1, 1.f) {}

void Fog::look() {
  const int block = std::max(1, style.block);
  core::Grid<float> dark(columns, rows);
  if (vision) {
    // One block of fog around the map: beyond it nothing is seen.
    const int across = (columns + block - 1) / block + 2, down = (rows + block - 1) / block + 2;
    std::vector<std::string> blocks(std::size_t(down), std::string(std::size_t(across), 'X'));
    const auto middle = [&](int at, int size) { return std::min((at - 1) * block + (block + 1) / 2, size); };
    for (int y = 1; y < down - 1; ++y)
      for (int x = 1; x < across - 1; ++x)
        if (vision->sees(battle::Side::own, {middle(x, columns), middle(y, rows)}))
          blocks[std::size_t(y)][std::size_t(x)] = 'O';
    if (style.isRounded) {
      core::matrixReplace(blocks, WIDENING);
      core::matrixReplace(blocks, SMALL);
    }
    const auto within = [&](int at) { return (float((at - 1) % block) + 0.5f) / float(block); };
    for (int y = 1; y <= rows; ++y)
      for (int x = 1; x <= columns; ++x) {
        const char kind = blocks[std::size_t((y - 1) / block + 1)][std::size_t((x - 1) / block + 1)];
        dark[{x, y}] = isCut(kind, within(x), within(y)) ? 0.f : 1.f;
      }
  }

  const int reach = std::max(1, int(std::lround(style.softness)));
  for (int y = 1 - reach; y <= rows + 1 + reach; ++y)
    for (int x = 1 - reach; x <= columns + 1 + reach; ++x) {
      float sum = 0;
      for (int dy = -reach; dy < reach; ++dy)
        for (int dx = -reach; dx < reach; ++dx) sum += dark.at({x + dx, y + dy}, 1.f);
      goal[{x + SHADE, y + SHADE}] = sum / float(4 * reach * reach);
    }
}

void Fog::step(double ms, const engine::Rect& view) {
  if (const int latest = vision ? vision->version() : 0; version != latest) {
    const bool first = version < 0;
    version = latest;
    look();
    if (first) now = goal;
    moving = true;
  }
  const bool inside = view.left >= built.left && view.top >= built.top && view.right() <= built.right() &&
                      view.bottom() <= built.bottom();
  if (!moving && inside) return;
  if (moving) {
    moving = false;
    const float step = float(ms) / LIFT_MS;
    auto& values = now.all();
    const auto& goals = goal.all();
    for (std::size_t i = 0; i < values.size(); ++i) {
      if (values[i] == goals[i]) continue;
      values[i] += std::clamp(goals[i] - values[i], -step, step);
      moving = true;
    }
  }
  build(view);
}

// Rows of cells; neighbours that are equally dark become one piece.
void Fog::build(const engine::Rect& view) {
  built = {view.left - SPARE, view.top - SPARE, view.width + 2 * SPARE, view.height + 2 * SPARE};
  mesh.corners.clear();
  mesh.triangles.clear();
  const int columns = now.width() - 1, rows = now.height() - 1;
  const auto place = [](int cell) { return (float(cell - SHADE) - 0.5f) * core::TILE; };
  const auto corner = [&](int x, int y) {
    const Vec at = toVec({place(x), place(y)});
    mesh.corners.push_back({at, {0.02f, 0.03f, 0.05f, now[{x, y}] * style.darkness}});
  };
  for (int y = 1; y <= rows; ++y) {
    // Along a row the picture's x grows by 32 a cell and its y by 16.
    const Vec start = toVec({place(1), place(y)});
    const int from = std::max({1, int((built.left - start.x) / 32), int((built.top - start.y) / 16)});
    const int to = std::min(
        {columns, int((built.right() - start.x) / 32) + 2, int((built.bottom() - start.y) / 16) + 2});
    for (int x = from; x <= to;) {
      const float upper = now[{x, y}], lower = now[{x, y + 1}];
      int end = x + 1;
      if (now[{end, y}] == upper && now[{end, y + 1}] == lower)
        while (end <= to && now[{end + 1, y}] == upper && now[{end + 1, y + 1}] == lower) ++end;
      if (upper > 0 || lower > 0 || now[{end, y}] > 0 || now[{end, y + 1}] > 0) {
        const auto first = std::uint32_t(mesh.corners.size());
        corner(x, y), corner(end, y), corner(end, y + 1), corner(x, y + 1);
        for (std::uint32_t i : {0u, 1u, 2u, 0u, 2u, 3u}) mesh.triangles.push_back(first + i);
      }
      x = end;
    }
  }
}

}
