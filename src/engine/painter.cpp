/*
 * Turns a tree of nodes into the vertices and batches that the screen draws. frame() starts at the
 * root, child() sets matrix and alpha for a node and calls its draw(), and that calls back into
 * the methods for pictures, shapes, clips and cached groups. Everything ends up as quads of four
 * vertices, appended to one shared list, while the last batch counts them. So a batch must be
 * chosen, through pattern(), before the vertices of an object are added. A cached group is
 * recorded by a second Painter into a buffer of its own, and later frames only add its batches.
 */
#include "engine/painter.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/pictures_internals.h"

namespace engine {

namespace {
constexpr float DEGREE = std::numbers::pi_v<float> / 180;

// Rounds to the nearest step: 0.5 gives 128, and values outside 0 to 1 are clamped first.
std::uint8_t byte(float part) { return std::uint8_t(std::clamp(part, 0.f, 1.f) * 255 + 0.5f); }

// Red is in the lowest byte and alpha in the highest. The colours are multiplied by the alpha, so
// white at half alpha becomes 0x80808080.
std::uint32_t premultiplied(Colour c, float alpha) {
  const float a = c.a * alpha;
  return byte(c.r * a) | std::uint32_t(byte(c.g * a)) << 8 | std::uint32_t(byte(c.b * a)) << 16 |
         std::uint32_t(byte(a)) << 24;
}

Colour times(Colour a, Colour b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }

// Areas that don't meet give a width or height of 0, never a negative one. clip() relies on this
// for its test.
Rect intersection(Rect a, Rect b) {
  const float left = std::max(a.left, b.left), top = std::max(a.top, b.top);
  return {left, top, std::max(0.f, std::min(a.right(), b.right()) - left),
          std::max(0.f, std::min(a.bottom(), b.bottom()) - top)};
}
}

struct GroupCache {  // the vertices of a cached group, stored on the graphics card
  Screen& screen;
  const unsigned buffer;  // 0: the group has no vertices
  const std::vector<Batch> batches;
  // The recorded vertices and batches hold texture coordinates and texture ids, so cachedGroup()
  // records the group again once the pictures have another generation.
  const std::uint64_t generation;  // of the pictures
  ~GroupCache() {
    if (buffer) screen.releaseBuffer(buffer);
  }
};

// A matrix that flattens everything, such as one with a scale of 0, has no inverse. The result is
// then the origin.
Vec Matrix::applyInverse(Vec p) const {
  const float det = a * d - b * c;
  if (det == 0) return {};
  p = {p.x - tx, p.y - ty};
  return {(d * p.x - c * p.y) / det, (a * p.y - b * p.x) / det};
}

// Scales first, then rotates, then moves. At 90 degrees and scale 1 the point (1, 0) goes to (0,
// 1) before the move.
Matrix Matrix::of(const Node& n) {
  if (n.rotation == 0) return {n.xScale, 0, 0, n.yScale, n.x, n.y};
  const float sin = std::sin(n.rotation * DEGREE), cos = std::cos(n.rotation * DEGREE);
  return {cos * n.xScale, sin * n.xScale, -sin * n.yScale, cos * n.yScale, n.x, n.y};
}

struct Painter::Inner {
  App& app;
  Pictures::Inner& pictures;
  Screen& screen;
  std::vector<Vertex> vertices;
  std::vector<Batch> batches;
  Rect clip;                 // empty: no clipping
  bool isRecording = false;  // draws into a GroupCache, not on the screen
  Rect view;                 // the visible area, for culling
  unsigned white = 0;
  Image plain;  // the white texture as a picture
  // The slot found last, so that a run of objects with the same texture skips the search. It holds
  // for the last batch only, which is why open() resets it.
  unsigned lastTexture = 0;
  std::uint8_t lastSlot = 0;

  // The middle of the white texture is used for every corner, so only the tint gives the colour.
  void put(Vertex corner, Vec at, std::uint32_t tint) {  // a vertex of an area without a picture
    corner.x = at.x, corner.y = at.y, corner.u = corner.v = 0.5f;
    corner.tint = tint;
    vertices.push_back(corner);
  }

  // The batch copies the clip as it is now, so a change of `clip` needs a new batch to take
  // effect. White has slot 0 from the start, and shapes can join a batch of pictures without
  // taking another slot.
  void open(bool multiply) {
    Batch batch;
    batch.first = int(vertices.size());
    batch.clip = clip;
    batch.multiply = multiply;
    batch.textures[0] = white;
    batches.push_back(batch);
    lastTexture = white;
    lastSlot = 0;
  }

  // Finds slots for an object's textures. Begins a new batch if the last one can't take the object.
  void selectTextures(bool multiply, unsigned texture, unsigned mask, std::uint8_t& slot,
                      std::uint8_t& maskSlot) {
    // A batch with a buffer belongs to a cached group and draws from that buffer, so vertices of
    // this frame can't be added to it.
    if (batches.empty() || batches.back().buffer || batches.back().multiply != multiply) open(multiply);
    if (!mask && texture == lastTexture) {
      slot = lastSlot;
      maskSlot = 0;
      return;
    }
    for (;;) {
      auto& textures = batches.back().textures;
      // Gives the slot of a texture, or takes the first free one, marked by 0. The result is -1 if
      // all slots hold other textures.
      const auto find = [&](unsigned t) -> int {
        for (std::size_t i = 0; i < textures.size(); ++i) {
          if (textures[i] == t) return int(i);
          if (!textures[i]) {
            textures[i] = t;
            return int(i);
          }
        }
        return -1;
      };
      const int first = find(texture), second = mask ? find(mask) : 0;
      if (first >= 0 && second >= 0) {
        slot = lastSlot = std::uint8_t(first);
        maskSlot = std::uint8_t(second);
        lastTexture = texture;
        return;
      }
      // Texture and mask must be in the same batch. If either finds no slot, both are looked up
      // again in a new one.
      open(multiply);
    }
  }

  // The values that all vertices of one object share.
  Vertex pattern(const Drawable& drawn, unsigned texture, unsigned mask) {
    const Look& look = drawn.look;
    Vertex v{};
    selectTextures(look.blend == Blend::multiply, texture, mask, v.texture, v.mask);
    // Only `multiply` needs a batch of its own. Adding and normal blending differ just in this
    // value of the vertices, so they can share a batch.
    v.cover = look.blend == Blend::add ? 0 : 255;
    v.saturation = 128;
    v.gain = 1;
    bool plain = !mask;
    if (look.hue != 0 || look.saturation != 1 || look.exposure != 0 || look.contrast != 1 ||
        look.brightness != 0) {
      // Brings the hue into -180 to 180 degrees: 270 becomes -90. For the saturation, 128 stands
      // for 1, so the largest value, 255, is just below 2.
      v.hue = std::int16_t(std::lround(std::remainder(look.hue, 360.f)));
      v.saturation = std::uint8_t(std::clamp(look.saturation * 128, 0.f, 255.f));
      v.gain = std::exp2(look.exposure) * look.contrast;
      // Contrast leaves the middle grey where it is: a contrast of 2 gives gain 2 and offset -0.5,
      // and 0.5 * 2 - 0.5 is 0.5 again.
      v.offset = 0.5f * (1 - look.contrast) + look.brightness;
      plain = false;
    }
    // One object with a mask or a colour change takes the mark from the whole batch. It must
    // follow selectTextures(), which may have begun another batch.
    if (!plain) batches.back().plain = false;
    return v;
  }

  void count(int quads) { batches.back().count += quads * 4; }
};

Painter::Painter(App& app) : inner(new Inner{app, app.pictures.internals(), app.ports().screen}) {
  const std::vector<std::uint32_t> white(16, 0xffffffff);
  if (!inner->screen.drawsNothing()) inner->white = inner->screen.texture(4, 4, white.data());
}
Painter::Painter(Inner* inner) : inner(inner) {}
Painter::~Painter() = default;

App& Painter::app() const { return inner->app; }
// The root of the determinant is the mean scale of both directions: scales of 2 and 8 count as 4.
float Painter::pixelsPerLocalUnit() const {
  return inner->pictures.pixelsPerUnit * std::sqrt(std::abs(matrix.a * matrix.d - matrix.b * matrix.c));
}

void Painter::frame(Node& root) {
  inner->vertices.clear();
  inner->batches.clear();
  inner->clip = {};
  const Stage& stage = inner->app.stage();
  inner->view = {0, 0, stage.width, stage.height};
  matrix = {};
  alpha = 1;
  child(root);
  inner->screen.draw(inner->vertices, inner->batches);
}

void Painter::child(Node& node) {
  if (!node.visible || node.alpha <= 0) return;
  const Matrix before = matrix;
  const float above = alpha;
  // Without a rotation two entries of the node's matrix are 0. This is the product below with
  // those terms left out.
  if (node.rotation == 0)
    matrix = {before.a * node.xScale,
              before.b * node.xScale,
              before.c * node.yScale,
              before.d * node.yScale,
              before.a * node.x + before.c * node.y + before.tx,
              before.b * node.x + before.d * node.y + before.ty};
  else
    matrix = before * Matrix::of(node);
  alpha = above * node.alpha;
  node.draw(*this);
  matrix = before;
  alpha = above;
}

void Painter::clip(Rect own, const std::function<void()>& draw) {
  // A recording starts from the group's own units and doesn't know its place on the stage, so no
  // clip box is set here.
  if (inner->isRecording) return draw();
  const Vec a = matrix * Vec{own.left, own.top}, b = matrix * Vec{own.right(), own.bottom()};
  Rect box{std::min(a.x, b.x), std::min(a.y, b.y), std::abs(b.x - a.x), std::abs(b.y - a.y)};
  const Rect clip = inner->clip, view = inner->view;
  box = intersection(box, view);
  // Besides saving work, this return is needed because an empty clip means "no clipping": the
  // content would otherwise appear in full.
  if (box.width <= 0 || box.height <= 0) return;
  // The box already lies within the outer view, so nested clips can only get smaller. Setting the
  // view as well lets picture() skip what the clip would hide.
  inner->clip = inner->view = box;
  inner->open(false);
  draw();
  inner->clip = clip;
  inner->view = view;
  inner->open(false);
}

void Painter::cachedGroup(Group& group) {
  if (inner->isRecording) {  // an outer group is being recorded, and this one with it
    for (Node* child : group.children) this->child(*child);
    return;
  }
  if (!group.cache || group.cache->generation != inner->pictures.generation) group.cache = record(group);
  // The batches are copied because matrix, alpha and clip belong to this frame, whereas the
  // vertices stay in the group's units. So a group can move or fade without a new recording.
  for (Batch batch : group.cache->batches) {
    batch.buffer = group.cache->buffer;
    batch.transform = {matrix.a, matrix.b, matrix.c, matrix.d, matrix.tx, matrix.ty};
    batch.alpha = alpha;
    batch.clip = inner->clip;
    if (batch.count) inner->batches.push_back(batch);
  }
}

std::shared_ptr<GroupCache> Painter::record(Group& group) const {
  Painter recorder(new Inner{.app = inner->app,
                             .pictures = inner->pictures,
                             .screen = inner->screen,
                             .isRecording = true,
                             .view = {-1e9f, -1e9f, 2e9f, 2e9f},
                             .white = inner->white});
  // The recorder's huge view keeps picture() from leaving out children that are off the stage now
  // but may be moved into sight later.
  for (Node* child : group.children) recorder.child(*child);
  markCached(group);
  const auto& vertices = recorder.inner->vertices;
  return std::make_shared<GroupCache>(inner->screen, vertices.empty() ? 0 : inner->screen.buffer(vertices),
                                      std::move(recorder.inner->batches), inner->pictures.generation);
}

// Goes down into nested groups too, because their children are recorded into the outer group's
// buffer.
void Painter::markCached(Node& node) {
  node.wasCached = true;
  if (auto* group = dynamic_cast<Group*>(&node))
    for (Node* child : group->children) markCached(*child);
}

// --- pictures

namespace {
struct Point {  // a corner of a picture that is clipped by a wipe or a mask
  Vec at, uv;
  float alpha = 1;
};

Point lerp(const Point& a, const Point& b, float t) {
  return {a.at + (b.at - a.at) * t, a.uv + (b.uv - a.uv) * t, a.alpha + (b.alpha - a.alpha) * t};
}

// Sutherland-Hodgman clipping: the part of a convex polygon where `side` is not negative.
template <class F>
std::vector<Point> clipPolygon(const std::vector<Point>& polygon, F side) {
  std::vector<Point> result;
  for (std::size_t i = 0; i < polygon.size(); ++i) {
    const Point &a = polygon[i], &b = polygon[(i + 1) % polygon.size()];
    const float sa = side(a), sb = side(b);
    if (sa >= 0) result.push_back(a);
    // The edge crosses the border between a and b. With sa = 3 and sb = -1 the crossing is at 3 /
    // 4 of the way. The signs differ, so the divisor can't be 0.
    if ((sa >= 0) != (sb >= 0)) result.push_back(lerp(a, b, sa / (sa - sb)));
  }
  return result;
}

// Gives the visible pieces as convex polygons, and none at all if nothing is shown. Positions are
// measured against `box`, even if a mask has already cut `whole`.
std::vector<std::vector<Point>> wiped(const Wipe& wipe, const std::vector<Point>& whole, Rect box) {
  if (wipe.shown >= 1 || wipe.kind == Wipe::none) return {whole};
  if (wipe.shown <= 0) return {};
  const Vec centre = box.centre();
  if (wipe.kind == Wipe::linear) {
    const Vec way{std::cos(wipe.angle * DEGREE), std::sin(wipe.angle * DEGREE)};
    // The extent of the box in the wipe's direction. Dividing by it makes along() run from 0 to 1
    // across the box.
    const float reach = std::abs(way.x) * box.width + std::abs(way.y) * box.height;
    // The edge travels to 1 + soft so that the soft rim has left the box when the wipe is
    // complete. With a softness of 0.2 and half shown, the edge is at 0.6: full up to 0.4, then
    // fading to nothing at 0.6. The minimum avoids a division by 0.
    const float soft = std::max(wipe.softness, 1e-4f), edge = wipe.shown * (1 + soft);
    const auto along = [&](const Point& p) {
      return ((p.at.x - centre.x) * way.x + (p.at.y - centre.y) * way.y) / reach + 0.5f;
    };
    auto full = clipPolygon(whole, [&](const Point& p) { return edge - soft - along(p); });
    auto rim = clipPolygon(clipPolygon(whole, [&](const Point& p) { return along(p) - (edge - soft); }),
                           [&](const Point& p) { return edge - along(p); });
    for (Point& p : rim) p.alpha *= std::clamp((edge - along(p)) / soft, 0.f, 1.f);
    return {full, rim};
  }
  std::vector<std::vector<Point>> pieces;  // sectors of at most 120 degrees are convex
  // With half shown, the sectors are 0 to 120 and 120 to 180 degrees.
  for (float from = 0; from < wipe.shown * 360; from += 120) {
    const float to = std::min(from + 120, wipe.shown * 360);
    // At angle 0 the ray points up, and growing angles turn clockwise: 90 degrees is to the right.
    const auto ray = [&](float angle) {
      return Vec{std::sin((angle + wipe.angle) * DEGREE), -std::cos((angle + wipe.angle) * DEGREE)};
    };
    // Positive on the clockwise side of the ray. A sector is what lies clockwise of its first ray
    // and not of its second.
    const auto rightOf = [&](Vec edge, const Point& p) {
      return edge.x * (p.at.y - centre.y) - edge.y * (p.at.x - centre.x);
    };
    pieces.push_back(clipPolygon(clipPolygon(whole, [&](const Point& p) { return rightOf(ray(from), p); }),
                                 [&](const Point& p) { return -rightOf(ray(to), p); }));
  }
  return pieces;
}
}

void Painter::picture(const Drawable& drawn, Image& image, Rect part, Rect box, Colour colour) {
  // Culling: a picture outside the visible area isn't drawn.
  const Vec middle = matrix * box.centre();
  // Half the size of the upright rectangle around the transformed box, so that rotated pictures
  // aren't culled too early.
  const float halfWidth = (std::abs(matrix.a) * box.width + std::abs(matrix.c) * box.height) / 2;
  const float halfHeight = (std::abs(matrix.b) * box.width + std::abs(matrix.d) * box.height) / 2;
  if (middle.x + halfWidth < inner->view.left || middle.x - halfWidth > inner->view.right() ||
      middle.y + halfHeight < inner->view.top || middle.y - halfHeight > inner->view.bottom())
    return;

  // The size in pixels that the whole picture would have, even if only a part is drawn. If half
  // its width fills 100 units at 2 pixels per unit, the whole is 400 pixels wide. A mirrored part
  // has a negative size, hence abs().
  const Vec shown = Vec{halfWidth / std::abs(part.width), halfHeight / std::abs(part.height)} *
                    (2 * inner->pictures.pixelsPerUnit);
  if (!image.texture.id) {
    // Until a worker has decoded a sprite sheet, its frames aren't drawn. For a cached group, the sheet is
    // decoded at once, because the group isn't recorded again when the sheet is ready.
    if (image.sheet && !inner->isRecording && !inner->pictures.isReady(*image.sheet)) return;
    inner->pictures.load(image, shown);
  }
  const int copy = image.texture.copyFor(shown);
  if (copy >= image.texture.copies) inner->pictures.shrink(image, shown, inner->isRecording);
  // If the wanted copy still doesn't exist after shrink(), the last existing one is used.
  const Rect& whole = image.texture.uv[std::size_t(std::min(copy, image.texture.copies - 1))];
  const Rect uv{whole.left + part.left * whole.width, whole.top + part.top * whole.height,
                part.width * whole.width, part.height * whole.height};
  const std::uint32_t tint = premultiplied(times(drawn.look.tint, colour), alpha);

  if (drawn.mask.picture.empty() && drawn.wipe.kind == Wipe::none) {
    // This must come before the vertices are added, because a batch begun here takes the current
    // number of vertices as its first one.
    Vertex v = inner->pattern(drawn, image.texture.id, 0);
    v.tint = tint;
    const std::size_t first = inner->vertices.size();
    inner->vertices.resize(first + 4);
    Vertex* out = &inner->vertices[first];
    // The transformed sides of the box. Adding them to the top left corner gives the others
    // without three more matrix products. The order is clockwise from the top left.
    const float ax = matrix.a * box.width, ay = matrix.b * box.width;
    const float cx = matrix.c * box.height, cy = matrix.d * box.height;
    const Vec at = matrix * Vec{box.left, box.top};
    v.x = at.x, v.y = at.y, v.u = uv.left, v.v = uv.top;
    out[0] = v;
    v.x = at.x + ax, v.y = at.y + ay, v.u = uv.right();
    out[1] = v;
    v.x += cx, v.y += cy, v.v = uv.bottom();
    out[2] = v;
    v.x = at.x + cx, v.y = at.y + cy, v.u = uv.left;
    out[3] = v;
    return inner->count(1);
  }
  cutPicture(drawn, image, uv, box, colour);
}

void Painter::cutPicture(const Drawable& drawn, const Image& image, Rect uv, Rect box, Colour colour) {
  std::vector<Point> outline{{{box.left, box.top}, {uv.left, uv.top}},
                             {{box.right(), box.top}, {uv.right(), uv.top}},
                             {{box.right(), box.bottom()}, {uv.right(), uv.bottom()}},
                             {{box.left, box.bottom()}, {uv.left, uv.bottom()}}};
  std::shared_ptr<Image> mask;
  Rect maskBox;
  if (!drawn.mask.picture.empty()) {
    mask = inner->pictures.get(drawn.mask.picture);
    if (!mask->texture.id) inner->pictures.load(*mask);
    // The mask is centred on the box and moved by its offset, in the node's units, so it needn't
    // have the size of the picture.
    const Vec size = mask->file.naturalSize * drawn.mask.scale, middle = box.centre() + drawn.mask.offset;
    maskBox = {middle.x - size.x / 2, middle.y - size.y / 2, size.x, size.y};
    // Outside the picture of the mask nothing is visible.
    outline = clipPolygon(outline, [&](const Point& p) { return p.at.x - maskBox.left; });
    outline = clipPolygon(outline, [&](const Point& p) { return maskBox.right() - p.at.x; });
    outline = clipPolygon(outline, [&](const Point& p) { return p.at.y - maskBox.top; });
    outline = clipPolygon(outline, [&](const Point& p) { return maskBox.bottom() - p.at.y; });
  }
  for (const auto& piece : wiped(drawn.wipe, outline, box)) {
    // Clipping can leave nothing of a piece, or too few points for an area.
    if (piece.size() < 3) continue;
    const Vertex pattern = inner->pattern(drawn, image.texture.id, mask ? mask->texture.id : 0);
    const auto put = [&](const Point& p) {
      Vertex v = pattern;
      const Vec at = matrix * p.at;
      v.x = at.x, v.y = at.y, v.u = p.uv.x, v.v = p.uv.y;
      v.tint = premultiplied(times(drawn.look.tint, colour), alpha * p.alpha);
      if (mask) {
        const Rect& whole = mask->texture.uv[0];
        // The place within the mask's box, from 0 to 1, is carried over to the area that the mask
        // has in its texture.
        v.maskU = whole.left + (p.at.x - maskBox.left) / maskBox.width * whole.width;
        v.maskV = whole.top + (p.at.y - maskBox.top) / maskBox.height * whole.height;
      }
      inner->vertices.push_back(v);
    };
    // Five points give the quads 0, 1, 2, 3 and 0, 3, 4, 4. In the second, the repeated point
    // makes one triangle empty.
    for (std::size_t i = 1; i + 1 < piece.size(); i += 2) {  // two triangles of the fan make a quad
      put(piece[0]);
      put(piece[i]);
      put(piece[i + 1]);
      put(piece[std::min(i + 2, piece.size() - 1)]);
      inner->count(1);
    }
  }
}

void Painter::block(const Drawable& drawn, Rect box) {
  Texture& white = inner->plain.texture;
  white.id = inner->white;
  // Only the inner half of the texture is used, so that filtering doesn't reach its border. Going
  // through picture() gives a block culling, masks and wipes.
  white.uv[0] = {0.25f, 0.25f, 0.5f, 0.5f};
  white.size = {4, 4};
  picture(drawn, inner->plain, {0, 0, 1, 1}, box);
}

// --- shapes

void Painter::triangles(const Drawable& drawn, std::span<const Corner> corners,
                        std::span<const std::uint32_t> indexes, Colour tint) {
  const Vertex pattern = inner->pattern(drawn, inner->white, 0);
  const auto put = [&](const Corner& corner) {
    inner->put(pattern, matrix * corner.at, premultiplied(times(tint, corner.colour), alpha));
  };
  for (std::size_t i = 0; i + 2 < indexes.size(); i += 3) {
    // The third corner is put twice, as the screen takes quads: the second triangle of each has no
    // area.
    for (std::size_t k : {i, i + 1, i + 2, i + 2}) put(corners[indexes[k]]);
    inner->count(1);
  }
}

void Painter::polygon(const Drawable& drawn, std::span<const Corner> corners, bool smooth) {
  if (corners.size() < 3) return;
  const Vertex pattern = inner->pattern(drawn, inner->white, 0);
  const auto put = [&](const Corner& corner) {
    inner->put(pattern, matrix * corner.at, premultiplied(corner.colour, alpha));
  };
  // The fan starts at the first corner, so the polygon must be convex or at least be wholly
  // visible from there.
  for (std::size_t i = 1; i + 1 < corners.size(); i += 2) {
    put(corners[0]);
    put(corners[i]);
    put(corners[i + 1]);
    put(corners[std::min(i + 2, corners.size() - 1)]);
    inner->count(1);
  }
  if (!smooth) return;
  std::vector<Vec> outline;
  for (const auto& corner : corners) outline.push_back(corner.at);
  // The soft edge has the first corner's colour all the way round, even if the corners differ.
  edge(drawn, outline, corners[0].colour);
}

namespace {
// For each point, the vector to its place on the parallel line at distance 1 (miter joins).
std::vector<Vec> offsets(std::span<const Vec> points, bool closed) {
  const std::size_t n = points.size();
  std::vector<Vec> sides(n), result(n);
  for (std::size_t i = 0; i < n; ++i) {
    const Vec way = points[(i + 1) % n] - points[i];
    const float length = std::hypot(way.x, way.y);
    // A segment without length has no direction and takes that of the one before, so a doubled
    // point doesn't bend the outline.
    sides[i] = length > 0 ? Vec{way.y / length, -way.x / length} : i ? sides[i - 1] : Vec{};
  }
  for (std::size_t i = 0; i < n; ++i) {
    const bool first = i == 0 && !closed, last = i + 1 == n && !closed;
    // The ends of an open line have one neighbouring segment. The side from the last point back to
    // the first is then left out.
    const Vec before = first ? sides[i] : sides[(i + n - 1) % n], after = last ? before : sides[i];
    const Vec sum = before + after;
    const float square = sum.x * sum.x + sum.y * sum.y;
    // For sides (0, -1) and (1, 0) the sum is (1, -1) with square 2, so the result is (1, -1), at
    // distance 1 from both lines. The limit keeps a miter shorter than 4.
    result[i] = square > 0.25f ? sum * (2 / square) : after;  // a sharp corner gets no miter
  }
  return result;
}

// The sign tells the direction: with y pointing down, an outline that runs clockwise on the screen
// has a positive area.
float area(std::span<const Vec> points) {
  float twice = 0;
  for (std::size_t i = 0; i < points.size(); ++i) {
    const Vec a = points[i], b = points[(i + 1) % points.size()];
    twice += a.x * b.y - a.y * b.x;
  }
  return twice / 2;
}
}

void Painter::edge(const Drawable& drawn, std::span<const Vec> outline, Colour colour) {
  const float size = pixelsPerLocalUnit();
  if (outline.size() < 3 || size <= 0) return;
  // One pixel in local units. offsets() points outwards for a clockwise outline only, so the sign
  // of the area turns it round for the others.
  const float width = (area(outline) > 0 ? 1 : -1) / size;
  const auto out = offsets(outline, true);
  std::vector<Corner> corners;
  std::vector<std::uint32_t> indexes;
  const std::uint32_t n = std::uint32_t(outline.size());
  Colour faint = colour;
  faint.a = 0;
  for (std::uint32_t i = 0; i < n; ++i) {
    corners.push_back({outline[i], colour});
    corners.push_back({outline[i] + out[i] * width, faint});
    const std::uint32_t a = 2 * i, b = 2 * ((i + 1) % n);
    // Two triangles between this point and the next, where even indexes are on the outline and odd
    // ones on its faint outer side.
    indexes.insert(indexes.end(), {a, a + 1, b + 1, a, b + 1, b});
  }
  triangles(drawn, corners, indexes, {});
}

void Painter::stroke(const Drawable& drawn, std::span<const Vec> points, bool closed, const Stroke& stroke) {
  if (stroke.width <= 0 || points.size() < 2) return;
  if (stroke.dashed) {
    constexpr float DASH = 12, GAP = 8, SPEED = 0.03f;  // DASH, GAP: units; SPEED: units per ms
    Stroke plain = stroke;
    plain.dashed = false;
    // Where the next dash begins, in units from points[i]. It changes with the time, so the dashes move.
    float at = float(std::fmod(app().now() * SPEED, DASH + GAP)) - (DASH + GAP);
    for (std::size_t i = 0; i + (closed ? 0 : 1) < points.size(); ++i) {
      const Vec a = points[i], way = points[(i + 1) % points.size()] - a;
      const float length = std::hypot(way.x, way.y);
      if (length <= 0) continue;
      for (; at < length; at += DASH + GAP) {
        // A dash may begin before this segment or reach beyond it, and only the part inside is
        // drawn.
        const float from = std::max(at, 0.f), to = std::min(at + DASH, length);
        if (to <= from) continue;
        const std::array dash{a + way * (from / length), a + way * (to / length)};
        this->stroke(drawn, dash, false, plain);
        if (at + DASH > length) break;  // the dash continues after the corner
      }
      // The rest of a dash goes on along the next segment. With length 30 and a dash at 25, 5
      // units are drawn here, `at` becomes -5, and the next segment gets the other 7.
      at -= length;
    }
    return;
  }
  // The fading band is one pixel wide and centred on the true border. At one pixel per unit, a
  // width of 4 is solid up to 1.5 from the middle and gone at 2.5. A line thinner than a pixel has
  // no solid part but keeps both bands, so it stays visible.
  const float soft = 1 / std::max(pixelsPerLocalUnit(), 1e-3f),
              half = std::max(stroke.width / 2 - soft / 2, 0.f);
  const auto side = offsets(points, closed);
  Colour faint = stroke.colour;
  faint.a = 0;
  std::vector<Corner> corners;
  std::vector<std::uint32_t> indexes;
  const std::uint32_t n = std::uint32_t(points.size());
  for (std::uint32_t i = 0; i < n; ++i) {
    corners.push_back({points[i] - side[i] * (half + soft), faint});
    corners.push_back({points[i] - side[i] * half, stroke.colour});
    corners.push_back({points[i] + side[i] * half, stroke.colour});
    corners.push_back({points[i] + side[i] * (half + soft), faint});
    // The last point of an open line has no segment after it, but its four corners are needed by
    // the one before.
    if (i + 1 == n && !closed) break;
    const std::uint32_t a = 4 * i, b = 4 * ((i + 1) % n);
    // Three strips side by side: fading in, solid and fading out.
    for (std::uint32_t k = 0; k < 3; ++k)
      indexes.insert(indexes.end(), {a + k, a + k + 1, b + k + 1, a + k, b + k + 1, b + k});
  }
  triangles(drawn, corners, indexes, {});
}

}
