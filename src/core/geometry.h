// Cells and positions of battle maps, and their conversion to the screen.
#pragma once
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <vector>

namespace core {

// A cell, counted from 1 as in level files. x grows to the lower right of the screen, y to the lower left.
struct Cell {
  int x = 0, y = 0;
  bool operator==(const Cell&) const = default;
  auto operator<=>(const Cell&) const = default;
  Cell operator+(Cell other) const { return {x + other.x, y + other.y}; }
  Cell operator-(Cell other) const { return {x - other.x, y - other.y}; }
};

// The Chebyshev distance: the steps from one cell to the other. A diagonal step counts as one.
inline int cellDistance(Cell a, Cell b) { return std::max(std::abs(a.x - b.x), std::abs(a.y - b.y)); }

constexpr int TILE = 32;  // side of a cell on the square grid; on the screen it is a diamond of 64 × 32

// A position on the square grid, where distances are true. The screen shows the map rotated and flattened: a
// ScenePoint is a position on that picture.
struct MapPoint {
  float x = 0, y = 0;
  bool operator==(const MapPoint&) const = default;
  MapPoint operator+(MapPoint other) const { return {x + other.x, y + other.y}; }
  MapPoint operator-(MapPoint other) const { return {x - other.x, y - other.y}; }
  MapPoint operator*(float factor) const { return {x * factor, y * factor}; }
};
struct ScenePoint {
  float x = 0, y = 0;
};

inline ScenePoint toScene(MapPoint at) { return {at.x - at.y, (at.x + at.y) / 2}; }
inline MapPoint toMap(ScenePoint at) { return {at.y + at.x / 2, at.y - at.x / 2}; }
inline MapPoint centre(Cell cell) { return {float(cell.x * TILE), float(cell.y * TILE)}; }
inline Cell cellAt(MapPoint at) { return {int(std::lround(at.x / TILE)), int(std::lround(at.y / TILE))}; }

// A two-dimensional array that is indexed by cells, from 1.
template <class T>
class Grid {
 public:
  Grid() = default;
  Grid(int width, int height, T value = {})
      : columns(width), lines(height), cells(std::size_t(width) * height, value) {}
  int width() const { return columns; }
  int height() const { return lines; }
  bool holds(Cell cell) const { return cell.x >= 1 && cell.y >= 1 && cell.x <= columns && cell.y <= lines; }
  int index(Cell cell) const { return (cell.y - 1) * columns + cell.x - 1; }
  Cell cell(int index) const { return {index % columns + 1, index / columns + 1}; }
  typename std::vector<T>::reference operator[](Cell cell) { return cells[index(cell)]; }
  typename std::vector<T>::const_reference operator[](Cell cell) const { return cells[index(cell)]; }
  T at(Cell cell, T outside = {}) const { return holds(cell) ? T(cells[index(cell)]) : outside; }
  void fill(T value) { std::fill(cells.begin(), cells.end(), value); }
  const std::vector<T>& all() const { return cells; }
  std::vector<T>& all() { return cells; }

 private:
  int columns = 0, lines = 0;
  std::vector<T> cells;
};

}
