#include "battlefield/fog.h"

#include <algorithm>
#include <cmath>

#include "core/pattern_replacement.h"

namespace battlefield {

namespace {
constexpr float LIFT_MS = 450;
// The fog's mesh reaches this far beyond the screen, so that small camera moves need no new mesh.
constexpr float FOG_SPARE = 200;
constexpr int SHADE = 34;     // the fog continues this many cells beyond the map's edge
constexpr float NO_GO = 1.5;  // darkness outside the map, relative to fog

// These patterns round the fog's corners. Fogged blocks (X) that stick out into the clear area (O) lose one
// corner. A letter tells which one: i the lower right, l the lower left, m the upper right, n the upper left.
const std::vector<core::PatternReplacement> WIDENING = {{{"XOX", "OOO"}, {"iOl", "OOO"}},
                                                        {{"OOO", "XOX"}, {"OOO", "mOn"}},
                                                        {{"XOO", "OOO", "XOO"}, {"iOO", "OOO", "mOO"}},
                                                        {{"OOX", "OOO", "OOX"}, {"OOl", "OOO", "OOn"}}};
const std::vector<core::PatternReplacement> SMALL = {{{"OX", "OO"}, {"Ol", "OO"}},
                                                     {{"OO", "XO"}, {"OO", "mO"}},
                                                     {{"XO", "OO"}, {"iO", "OO"}},
                                                     {{"OO", "OX"}, {"OO", "On"}}};

// Whether a point of a block is clear. If the block has lost a corner, only that corner is clear. `x` and `y`
// run from 0 to 1 across the block.
bool isClear(char block, float x, float y) {
  const float right = block == 'i' || block == 'm' ? x : 1 - x,
              low = block == 'i' || block == 'l' ? y : 1 - y;
  return block != 'X' && (block == 'O' || right * right + low * low > 1);
}

Vec cornerAt(int x, int y) {
  const auto place = [](int cell) { return (float(cell - SHADE) - 0.5f) * core::TILE; };
  return toVec({place(x), place(y)});
}
}

Fog::Fog(engine::Group& layer, const battle::Vision* vision, int columns, int rows, Look style)
    : vision(vision),
      columns(columns),
      rows(rows),
      style(style),
      mesh(layer.add<engine::Mesh>()),
      shownDarkness(columns + 2 * SHADE + 1, rows + 2 * SHADE + 1, NO_GO),
      newDarkness(columns + 2 * SHADE + 1, rows + 2 * SHADE + 1, NO_GO),
      joints(columns + 2 * SHADE + 1, rows + 2 * SHADE + 1) {}

void Fog::computeDarkness() {
  const int block = std::max(1, style.block);
  core::Grid<float> dark(columns, rows);
  if (vision) {
    // A border of fogged blocks surrounds the map.
    const int across = (columns + block - 1) / block + 2, down = (rows + block - 1) / block + 2;
    std::vector<std::string> blocks(std::size_t(down), std::string(std::size_t(across), 'X'));
    const auto middle = [&](int at, int size) { return std::min((at - 1) * block + (block + 1) / 2, size); };
    for (int y = 1; y < down - 1; ++y)
      for (int x = 1; x < across - 1; ++x)
        if (vision->sees(battle::Side::own, {middle(x, columns), middle(y, rows)}))
          blocks[std::size_t(y)][std::size_t(x)] = 'O';
    if (style.isRounded) {
      core::replacePatterns(blocks, WIDENING);
      core::replacePatterns(blocks, SMALL);
    }
    const auto within = [&](int at) { return (float((at - 1) % block) + 0.5f) / float(block); };
    for (int y = 1; y <= rows; ++y)
      for (int x = 1; x <= columns; ++x) {
        const char kind = blocks[std::size_t((y - 1) / block + 1)][std::size_t((x - 1) / block + 1)];
        dark[{x, y}] = isClear(kind, within(x), within(y)) ? 0.f : 1.f;
      }
  }

  const int reach = std::max(1, int(std::lround(style.softness)));
  for (int y = 1 - reach; y <= rows + 1 + reach; ++y)
    for (int x = 1 - reach; x <= columns + 1 + reach; ++x) {
      float sum = 0;
      for (int dy = -reach; dy < reach; ++dy)
        for (int dx = -reach; dx < reach; ++dx) sum += dark.at({x + dx, y + dy}, NO_GO);
      newDarkness[{x + SHADE, y + SHADE}] = sum / float(4 * reach * reach);
    }
}

bool Fog::isDark(core::Cell cell) const {
  return shownDarkness.at({cell.x + SHADE, cell.y + SHADE}, NO_GO) > 0.5f;
}

void Fog::step(double ms, const engine::Rect& view) {
  if (const int latest = vision ? vision->version() : 0; version != latest) {
    const bool first = version < 0;
    version = latest;
    computeDarkness();
    if (first) shownDarkness = newDarkness;
    moving = true;
  }
  const bool inside = view.left >= built.left && view.top >= built.top && view.right() <= built.right() &&
                      view.bottom() <= built.bottom();
  if (!moving && inside) return;
  if (moving) {
    moving = false;
    const float step = float(ms) / LIFT_MS;
    auto& values = shownDarkness.all();
    const auto& goals = newDarkness.all();
    for (std::size_t i = 0; i < values.size(); ++i) {
      if (values[i] == goals[i]) continue;
      values[i] += std::clamp(goals[i] - values[i], -step, step);
      moving = true;
    }
  }
  build(view);
}

// Builds the mesh row by row. Neighbouring cells of equal darkness become one piece.
void Fog::build(const engine::Rect& view) {
  built = {view.left - FOG_SPARE, view.top - FOG_SPARE, view.width + 2 * FOG_SPARE,
           view.height + 2 * FOG_SPARE};
  mesh.corners.clear();
  mesh.triangles.clear();
  pieces.clear();
  std::fill(joints.all().begin(), joints.all().end(), 0);
  const int columns = shownDarkness.width() - 1, rows = shownDarkness.height() - 1;
  for (int y = 1; y <= rows; ++y) {
    // Each cell of a row lies 32 to the right of the one before, and 16 lower.
    const Vec start = cornerAt(1, y);
    const int from = std::max({1, int((built.left - start.x) / 32), int((built.top - start.y) / 16)});
    const int to = std::min(
        {columns, int((built.right() - start.x) / 32) + 2, int((built.bottom() - start.y) / 16) + 2});
    for (int x = from; x <= to;) {
      const float upper = shownDarkness[{x, y}], lower = shownDarkness[{x, y + 1}];
      int end = x + 1;
      if (shownDarkness[{end, y}] == upper && shownDarkness[{end, y + 1}] == lower)
        while (end <= to && shownDarkness[{end + 1, y}] == upper && shownDarkness[{end + 1, y + 1}] == lower)
          ++end;
      if (upper > 0 || lower > 0 || shownDarkness[{end, y}] > 0 || shownDarkness[{end, y + 1}] > 0) {
        pieces.push_back({x, end, y});
        for (int line : {y, y + 1}) joints[{x, line}] = joints[{end, line}] = 1;
      }
      x = end;
    }
  }
  for (const Piece& piece : pieces) addTriangles(piece);
}

// Adds the triangles of a piece. Where a piece of the row above or below has a corner on the shared edge,
// this piece gets a corner, too. Otherwise, rounding could let both pieces cover the same pixels, which shows
// as a dotted line.
void Fog::addTriangles(const Piece& piece) {
  const auto corner = [&](int x, int y) {
    mesh.corners.push_back({cornerAt(x, y), {0.05f, 0.09f, 0.14f, shownDarkness[{x, y}] * style.darkness}});
    return std::uint32_t(mesh.corners.size() - 1);
  };
  const auto next = [&](int x, int y) {
    do ++x;
    while (x < piece.to && !joints[{x, y}]);
    return x;
  };
  int x[2] = {piece.from, piece.from};  // on the upper and on the lower edge
  std::uint32_t last[2] = {corner(x[0], piece.row), corner(x[1], piece.row + 1)};
  while (x[0] < piece.to || x[1] < piece.to) {
    const int edge = x[0] <= x[1] ? 0 : 1, line = piece.row + edge;
    x[edge] = next(x[edge], line);
    const std::uint32_t added = corner(x[edge], line);
    mesh.triangles.insert(mesh.triangles.end(), {last[0], added, last[1]});
    last[edge] = added;
  }
}

}
