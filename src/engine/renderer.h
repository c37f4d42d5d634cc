#pragma once
// renderer.h: one shader, one vertex format
struct Vertex {
  float x, y, u, v, maskU, maskV;
  std::uint32_t tint;                                    // with alpha
  std::int16_t hue;  std::uint8_t saturation, additive;
  float gain, offset;                                    // exposure, contrast, brightness folded together
  std::uint8_t texture, mask, unused[2];                 // slots of the batch; slot 0 is white
};
struct Batch {
  unsigned buffer;  int first, count;                    // buffer 0: this frame's vertices; others: still groups
  std::array<float, 6> transform;                        // places a still group
  Rect clip;  bool multiply;  std::array<unsigned, 8> textures;
};
struct Screen {                                          // NullScreen: fixed size, draws nothing
  virtual Vec pixels() = 0;
  virtual Insets insets() = 0;
  virtual unsigned texture(int width, int height, const std::uint32_t* pixels) = 0;
  virtual unsigned buffer(const std::vector<Vertex>&) = 0;
  virtual void release(unsigned textureOrBuffer) = 0;
  virtual void draw(const std::vector<Vertex>&, const std::vector<Batch>&) = 0;
};
