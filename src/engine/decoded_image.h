// A decoded picture, before it becomes a texture. Only the engine's own sources include this.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/screen.h"

namespace engine {

// A copy of half the width and height. Each pixel is the average of four.
Pixels halved(const Pixels& full);
Pixels blurred(Pixels);  // a blurred copy with an eighth of the width and height

// Most files have a palette of up to 256 colours. A sprite sheet with a palette is kept with one byte a pixel,
// and run-length encoding for the transparent areas. This takes about an eighth of the memory of a texture.
class DecodedImage {
 public:
  DecodedImage() = default;
  DecodedImage(const std::string& file, bool isSheet);  // the width is 0 if the file is unreadable
  explicit DecodedImage(Pixels pixels)
      : width(pixels.width), height(pixels.height), plain(std::move(pixels)) {}

  Pixels part(int left, int top, int width, int height) const;  // must lie within the picture
  Pixels whole() && { return std::move(plain); }                // empty for a sheet with a palette
  int width = 0, height = 0;

 private:
  bool readPalette(const std::string& file, bool isSheet);
  std::vector<std::uint32_t> palette;
  // Each row is a list of runs. A run has the number of transparent pixels (2 bytes), the number of stored
  // pixels after them (2 bytes), and the palette index of each stored pixel (1 byte).
  std::vector<std::uint8_t> runs;
  std::vector<std::size_t> rows;  // start of each row in `runs`
  Pixels plain;                   // pixels of pictures that aren't sheets, and of sheets without a palette
};

}
