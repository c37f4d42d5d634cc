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

// Nearly every file has a palette of up to 256 colours. So a sheet is kept with one byte a point, and
// nothing for the empty ground around its frames: an eighth of what it takes on the graphics card.
class DecodedImage {
 public:
  DecodedImage() = default;
  DecodedImage(const std::string& file, bool isSheet);  // a width of 0: it can't be read
  explicit DecodedImage(Pixels pixels)
      : width(pixels.width), height(pixels.height), plain(std::move(pixels)) {}

  Pixels part(int left, int top, int width, int height) const;  // must lie within the picture
  Pixels whole() && { return std::move(plain); }                // of what is no sheet
  int width = 0, height = 0;

 private:
  bool readPalette(const std::string& file, bool isSheet);
  std::vector<std::uint32_t> palette;
  // By rows, one after the other: how many empty points, how many others, and the colours of these.
  std::vector<std::uint8_t> runs;
  std::vector<std::size_t> rows;  // where each begins
  Pixels plain;                   // of all others
};

}
