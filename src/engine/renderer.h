// The border between the display tree and the graphics card: one shader, one vertex format, few batches.
#pragma once
#include <array>
#include <cstdint>
#include <filesystem>
#include <vector>

#include "engine/types.h"

namespace engine {

struct Vertex {
  float x, y, u, v, maskU, maskV;
  std::uint32_t tint;  // bytes r, g, b, a; colours premultiplied with alpha
  std::int16_t hue;    // degrees
  std::uint8_t saturation, additive;
  float gain, offset;          // exposure, contrast and brightness folded together
  std::uint8_t texture, mask;  // slots of the batch; slot 0 is white
  std::uint8_t unused[2];
};

struct Batch {
  unsigned buffer;  // 0: this frame's vertices; others: those of a still group
  int first, count;
  std::array<float, 6> transform;  // places a still group
  Rect clip;                       // in units; empty: none
  bool multiply;
  std::array<unsigned, 8> textures;
};

struct Screen {
  virtual ~Screen() = default;
  virtual Vec pixels() = 0;     // size of the window
  virtual Insets insets() = 0;  // in pixels
  virtual unsigned texture(int width, int height, const std::uint32_t* pixels) = 0;
  virtual unsigned buffer(const std::vector<Vertex>&) = 0;
  virtual void release(unsigned textureOrBuffer) = 0;
  virtual void draw(const std::vector<Vertex>&, const std::vector<Batch>&) = 0;
  virtual bool save(const std::filesystem::path& png) = 0;  // the last picture drawn
};

}
