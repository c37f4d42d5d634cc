// Draw-call batching: turns the display tree into vertices, and draws as many objects as possible with one
// call. To add a new kind of object, override Node::draw() and call the Painter's functions there.
#pragma once
#include <array>
#include <span>
#include <vector>

#include "engine/drawable.h"
#include "engine/screen.h"

namespace engine {

struct GroupCache;
struct Image;

struct Matrix {  // column vectors: x' = a x + c y + tx
  float a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;
  Vec operator*(Vec p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
  Matrix operator*(const Matrix& m) const {
    return {a * m.a + c * m.b, b * m.a + d * m.b,        a * m.c + c * m.d,
            b * m.c + d * m.d, a * m.tx + c * m.ty + tx, b * m.tx + d * m.ty + ty};
  }
  Vec applyInverse(Vec p) const;  // (0, 0) if there is no inverse
  static Matrix of(const Node&);
};

class Painter {
 public:
  explicit Painter(App&);
  ~Painter();

  void frame(Node& root);  // draws the whole tree and shows it
  void child(Node&);       // draws it as a child of the object whose draw() is running
  // Clips all that `draw` draws to a box, in the object's coordinates. A cached group isn't clipped inside.
  void clip(Rect own, const std::function<void()>& draw);
  void cachedGroup(Group&);  // draws a group with Group::cached set; records its vertices first if necessary

  // picture() and block() apply the object's look, mask and wipe. The functions from polygon() to stroke()
  // apply only the look, without its tint. `colour` is multiplied with the tint. `part`: the shown part of
  // the image, 0 to 1.
  void picture(const Drawable&, Image&, Rect part, Rect box, Colour colour = {});
  void block(const Drawable&, Rect box);  // a box in the colour of the tint
  // For convex outlines only.
  void polygon(const Drawable&, std::span<const Corner>, bool smooth = true);
  void triangles(const Drawable&, std::span<const Corner>, std::span<const std::uint32_t> indexes,
                 Colour tint);
  // Anti-aliasing: adds a rim of one pixel that fades out.
  void edge(const Drawable&, std::span<const Vec> outline, Colour);
  void stroke(const Drawable&, std::span<const Vec> points, bool closed, const Stroke&);

  float pixelsPerLocalUnit() const;  // in the coordinates of the current object
  App& app() const;
  Matrix matrix;  // from the current object's coordinates to the screen's, in units
  float alpha = 1;

 private:
  std::shared_ptr<GroupCache> record(Group&) const;
  static void markCached(Node&);
  // For pictures with a mask or a wipe. uv: within the texture.
  void cutPicture(const Drawable&, const Image&, Rect uv, Rect box, Colour);
  struct Inner;
  explicit Painter(Inner*);
  std::unique_ptr<Inner> inner;
};

}
