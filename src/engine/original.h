// A picture as its file has it. Only the engine's own sources include this.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/renderer.h"

namespace engine {

// Half the size in both directions: a picture made for dense screens, on a plain one. Looks better than
// leaving the shrinking to the graphics card and takes a quarter of the memory.
Pixels halved(const Pixels& full);

// Nearly every file has a palette of up to 256 colours. So its picture is kept with one byte a point, and
// nothing for the empty ground around the frames of a sheet: an eighth of what it takes on the graphics card.
class Original {
 public:
  Original() = default;
  explicit Original(const std::string& file);  // a width of 0: it can't be read
  explicit Original(Pixels pixels) : width(pixels.width), height(pixels.height), plain(std::move(pixels)) {}

  Pixels part(int left, int top, int width, int height) const;  // must lie within the picture
  Pixels whole() && { return plain.data.empty() ? part(0, 0, width, height) : std::move(plain); }
  int width = 0, height = 0;

 private:
  bool readPalette(const std::string& file);
  std::vector<std::uint32_t> palette;
  // By rows, one after the other: how many empty points, how many others, and the colours of these.
  std::vector<std::uint8_t> runs;
  std::vector<std::size_t> rows;  // where each begins
  Pixels plain;                   // of a file without a palette
};

}
