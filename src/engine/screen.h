// The interface between the display tree and the graphics card.
#pragma once
#include <array>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <vector>

#include "engine/types.h"

namespace engine {

// Four vertices make a quad: top left, top right, bottom right, bottom left.
struct Vertex {
  float x, y, u, v, maskU, maskV;
  std::uint32_t tint;          // bytes r, g, b, a; premultiplied
  std::int16_t hue;            // degrees
  std::uint8_t saturation;     // 128: unchanged
  std::uint8_t cover;          // 0 for Blend::add, otherwise 255
  float gain, offset;          // made of exposure, contrast and brightness
  std::uint8_t texture, mask;  // indexes into Batch::textures
  std::uint8_t unused[2];
};

struct Batch {
  unsigned buffer = 0;  // 0: this frame's vertices; others: those of a cached group (Group::cached)
  int first = 0, count = 0;
  std::array<float, 6> transform{1, 0, 0, 1, 0, 0};  // place of a cached group
  float alpha = 1;                                   // of a cached group
  Rect clip;                                         // empty: no clipping
  bool multiply = false;
  // True: no vertex has a mask, hue, saturation, gain or offset, so a shorter shader is enough.
  bool plain = true;
  std::array<unsigned, 8> textures{};  // the texture in each slot, 0: none; the first is always white
};

struct Pixels {
  int width = 0, height = 0;
  std::vector<std::uint32_t> data;  // r, g, b, a in memory order, premultiplied
};

struct Screen {
  virtual ~Screen() = default;
  virtual bool drawsNothing() { return false; }
  virtual bool needsFrame() { return !drawsNothing(); }
  virtual bool waitsForPictures() { return true; }  // a frame has all of its pictures, even if it gets late
  virtual Vec pixels() = 0;                         // size of the picture; the player may resize the window
  virtual Insets insets() = 0;                      // strips that a notch may hide, in pixels
  // If `pixels` is null, update() fills the texture later.
  virtual unsigned texture(int width, int height, const std::uint32_t* pixels) = 0;
  virtual void update(unsigned texture, int x, int y, int width, int height, const std::uint32_t* pixels) = 0;
  // Copies a part of one texture into another. False: this graphics card can't.
  virtual bool copy(unsigned from, int x, int y, int width, int height, unsigned to, int toX, int toY) = 0;
  virtual unsigned buffer(const std::vector<Vertex>&) = 0;
  virtual void releaseTexture(unsigned) = 0;
  virtual void releaseBuffer(unsigned) = 0;
  virtual void draw(const std::vector<Vertex>&, const std::vector<Batch>&) = 0;
  // Calls the function with the pixels of the next frame, from inside draw(). If the screen draws nothing,
  // the function is never called.
  virtual void capture(std::function<void(Pixels)>) {}
  virtual void saveScreenshot(std::filesystem::path png) = 0;  // saves the next frame to this file
};

}
