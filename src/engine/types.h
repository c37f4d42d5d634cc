// Basic types: milliseconds, points, rectangles. If nothing else is said, lengths are in logical units.
#pragma once

namespace engine {

using Ms = double;  // milliseconds

constexpr float SCREEN_HEIGHT = 768;  // of every screen, in logical units

struct Vec {
  float x = 0, y = 0;
  constexpr Vec operator+(Vec o) const { return {x + o.x, y + o.y}; }
  constexpr Vec operator-(Vec o) const { return {x - o.x, y - o.y}; }
  constexpr Vec operator*(float f) const { return {x * f, y * f}; }
  constexpr bool operator==(const Vec&) const = default;
};

struct Rect {
  float left = 0, top = 0, width = 0, height = 0;
  constexpr float right() const { return left + width; }
  constexpr float bottom() const { return top + height; }
  constexpr Vec centre() const { return {left + width / 2, top + height / 2}; }
  constexpr bool contains(Vec p) const {
    return p.x >= left && p.x <= right() && p.y >= top && p.y <= bottom();
  }
  constexpr bool operator==(const Rect&) const = default;
};

struct Insets {
  float left = 0, top = 0, right = 0, bottom = 0;
};

}
