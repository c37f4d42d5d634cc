/*
 * Turns pictures, sprites, texts and shapes into calls of the Painter. Each class keeps what it
 * needs for that, such as a frame, a layout or a list of triangles, and its draw() hands this over
 * in local units. A sprite also takes part in the engine's loop: play() enters it there, advance()
 * moves it on by the elapsed time, and fit() adapts its size to the frame. A negative width or
 * height mirrors a picture or sprite, while Drawable::bounds() stays positive.
 */
#include "engine/drawable.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/app_internals.h"
#include "engine/fonts.h"
#include "engine/painter.h"
#include "engine/pictures_internals.h"

namespace engine {

Rect Drawable::bounds() const {
  const float w = std::abs(width), h = std::abs(height);
  return {-anchor.x * w, -anchor.y * h, w, h};
}
bool Drawable::hit(Vec local) const { return bounds().contains(local); }

float* Drawable::field(Pose::Value Pose::* which) {
  if (which == &Pose::width) return &width;
  if (which == &Pose::height) return &height;
  if (which == &Pose::hue) return &look.hue;
  if (which == &Pose::exposure) return &look.exposure;
  if (which == &Pose::saturation) return &look.saturation;
  if (which == &Pose::brightness) return &look.brightness;
  if (which == &Pose::shown) return &wipe.shown;
  return Node::field(which);
}

std::vector<int> frameRange(int first, int count) {
  std::vector<int> frames;
  for (int i = 0; i < count; ++i) frames.push_back(first + i);
  return frames;
}

// --- pictures and sprites

static Vec fitted(Vec wanted, Vec natural) {
  // A side of 0 means not given, and it then follows from the proportions: {0, 50} for a natural
  // size of 200 x 100 gives {100, 50}.
  if (wanted.x == 0 && wanted.y == 0) return natural;
  if (wanted.x == 0) return {wanted.y * natural.x / natural.y, wanted.y};
  if (wanted.y == 0) return {wanted.x, wanted.x * natural.y / natural.x};
  return wanted;
}

// "-add" marks pictures on black ground.
static Blend blendOf(std::string_view name) {
  return name.find("-add") != std::string_view::npos ? Blend::add : Blend::normal;
}

static void drawFrame(Painter& painter, const Drawable& drawn, Image& whole, const Sheet& sheet, int number) {
  // Frames count from 1, and a number outside the sheet shows the nearest frame. The sheet must
  // have at least one.
  const std::size_t index = std::size_t(std::clamp(number, 1, int(sheet.frames.size())) - 1);
  const Frame& frame = sheet.frames[index];
  Image& image = painter.app().pictures.internals().frame(whole, sheet, index);
  const Rect box = drawn.bounds();
  // The box stands for the full frame, of which only the part `stored` is drawn, moved by
  // `offset`. Scaling by the full size keeps frames with different stored parts in line with each
  // other.
  const float fx = box.width / frame.full.x, fy = box.height / frame.full.y;
  const Rect& in = frame.stored;
  Rect part = image.inner;
  Rect place{box.left + frame.offset.x * fx, box.top + frame.offset.y * fy, in.width * fx, in.height * fy};
  if (drawn.width < 0) {
    // Mirrored, the offset counts from the other side. In a frame 100 wide, a part 30 wide at 10
    // goes to 100 - 10 - 30 = 60. The negative width of `part` then reads the image backwards.
    place.left = box.right() - frame.offset.x * fx - place.width;
    part = {part.right(), part.top, -part.width, part.height};
  }
  if (drawn.height < 0) {
    place.top = box.bottom() - frame.offset.y * fy - place.height;
    part = {part.left, part.bottom(), part.width, -part.height};
  }
  painter.picture(drawn, image, part, place);
}

Picture::Picture(Parent parent, std::string_view file, Vec size) : Drawable(parent) { set(file, size); }

// The size comes from the frame given here. set() with another frame leaves the size as it is,
// while set() with a file sets it again.
Picture::Picture(Parent parent, std::shared_ptr<const Sheet> from, int frame, Vec size) : Drawable(parent) {
  set(std::move(from), frame);
  const Vec full = sheet->frames[std::size_t(std::clamp(frame, 1, int(sheet->frames.size())) - 1)].full;
  width = fitted(size, full).x, height = fitted(size, full).y;
}

void Picture::set(std::string_view file, Vec size) {
  image = app().pictures.internals().get(file);
  sheet = nullptr;
  look.blend = blendOf(file);
  width = fitted(size, image->file.naturalSize).x, height = fitted(size, image->file.naturalSize).y;
  changed();
}

void Picture::set(std::shared_ptr<const Sheet> from, int number) {
  if (from != sheet) {
    sheet = std::move(from);
    image = app().pictures.internals().get(sheet->picture, true);
    look.blend = blendOf(sheet->picture);
  }
  frame = number;
  changed();
}

const std::string& Picture::name() const { return image->name; }

void Picture::draw(Painter& painter) {
  if (sheet) return drawFrame(painter, *this, *image, *sheet, frame);
  painter.picture(
      *this, *image,
      {width < 0 ? 1.f : 0.f, height < 0 ? 1.f : 0.f, width < 0 ? -1.f : 1.f, height < 0 ? -1.f : 1.f},
      bounds());
}

Sprite::Sprite(Parent parent, Sequences all) : Drawable(parent), sequences(std::move(all)) {
  order = app().internals().order++;
  pick(0, 1);
}
Sprite::Sprite(Parent parent, Sequence only)
    : Sprite(parent, std::make_shared<const std::vector<Sequence>>(1, std::move(only))) {}

Sprite::~Sprite() {
  if (!listed) return;
  auto& loop = app().internals();
  // The place in the list becomes null instead of closing up, so that the other sprites keep their
  // positions. Whoever goes through the list must expect null.
  std::replace(loop.sprites.begin(), loop.sprites.end(), this, static_cast<Sprite*>(nullptr));
  std::erase(loop.startedSprites, this);
}

// Number of steps in one pass. With `bounce`, the first and the last frame aren't shown twice in a row.
static int steps(const Sequence& s) {
  // Four frames with `bounce` run 1 2 3 4 3 2, which makes 6 steps. On the way back, indexOf()
  // turns step 4 into index 2 and step 5 into index 1. A sequence without frames counts as one
  // step.
  const int n = std::max(int(s.frames.size()), 1);
  return s.bounce && n > 1 ? 2 * n - 2 : n;
}
static int indexOf(const Sequence& s, int step) {
  const int n = std::max(int(s.frames.size()), 1);
  return step < n ? step : 2 * n - 2 - step;
}

void Sprite::pick(int sequence, int frame) {
  const Sequence& s = (*sequences)[std::size_t(sequence)];
  // This must come before `chosen` changes, because it compares with the sequence shown until now.
  // On the first call there is no image yet.
  const bool otherSheet = !image || s.sheet != (*sequences)[std::size_t(chosen)].sheet;
  chosen = sequence;
  step = std::clamp(frame, 1, std::max(int(s.frames.size()), 1)) - 1;
  pass = 0;
  phase = 0;
  if (otherSheet) {
    image = app().pictures.internals().get(s.sheet->picture, true);
    look.blend = blendOf(s.sheet->picture);
  }
  fit();
}

// The sprite takes the size of the frame. If the game has set another size, the sprite stays enlarged or
// reduced by the same factor.
void Sprite::fit() {
  const Sequence& s = (*sequences)[std::size_t(chosen)];
  const int number = s.frames.empty() ? 1 : s.frames[std::size_t(indexOf(s, step))];
  const Vec full = s.sheet->frames[std::size_t(std::clamp(number, 1, int(s.sheet->frames.size())) - 1)].full;
  // At first `natural` is 0, and the sprite takes the size of the frame. Later, a sprite enlarged
  // to 200 from a natural width of 100 gets 200 * 50 / 100 = 100 when a frame 50 wide follows.
  if (full != natural) {
    width = natural.x > 0 ? width * full.x / natural.x : full.x;
    height = natural.y > 0 ? height * full.y / natural.y : full.y;
    natural = full;
  }
  changed();
}

bool Sprite::show(std::string_view name, int frame) {
  for (std::size_t i = 0; i < sequences->size(); ++i)
    if ((*sequences)[i].name == name) {
      runs = false;
      pick(int(i), frame);
      return true;
    }
  return false;
}
void Sprite::show(int frame) {
  // pick() clears the passes. Here they are kept, and `runs` isn't touched either, so a moving
  // sprite goes on from the new frame with the passes it had left.
  const int kept = pass;
  pick(chosen, frame);
  pass = kept;
}

void Sprite::play() {
  const Sequence& s = (*sequences)[std::size_t(chosen)];
  if (runs || removed()) return;
  if (s.passes && pass >= s.passes) {  // had run to its end: start again
    pass = step = 0;
    phase = 0;
  }
  runs = true;
  auto& loop = app().internals();
  // advance() does nothing in the frame of the loop in which play() was called, so that time from
  // before the start doesn't count.
  since = loop.frame;
  if (!listed) loop.startedSprites.push_back(this);
  listed = true;
}
void Sprite::pause() { runs = false; }
int Sprite::frame() const { return indexOf((*sequences)[std::size_t(chosen)], step) + 1; }
const std::string& Sprite::sequence() const { return (*sequences)[std::size_t(chosen)].name; }

void Sprite::advance(Ms elapsed) {
  if (!runs || removed() || since == app().internals().frame) return;
  const Sequence* s = &(*sequences)[std::size_t(chosen)];
  // `time` is the length of a whole pass: 600 ms for 6 steps give 100 ms a step. Without it, a
  // step takes 1/60 s.
  const Ms frameTime = s->time > 0 ? s->time / steps(*s) : 1000.0 / 60;
  // `phase` counts steps, not ms. At 100 ms a step and normal speed, 250 ms add 2.5: two steps are
  // taken, and 0.5 stays for the next call.
  phase += elapsed * speed / frameTime;
  if (phase < 1) return;
  if (!onFrame && !s->passes) {  // an endless sequence can skip frames if nobody listens
    step = int(std::fmod(step + std::floor(phase), steps(*s)));
    phase -= std::floor(phase);
    return fit();
  }
  // Goes one step at a time, because onFrame() must hear of each step and may pause, remove or
  // switch the sprite. The end of the last pass returns without calling it.
  while (phase >= 1 && runs && !removed()) {
    phase -= 1;
    const int count = steps(*s);
    const bool passOver = step + 1 >= count;
    // At the end a sprite stays on its last frame, or on the first one with `bounce`.
    if (passOver && s->passes && pass + 1 >= s->passes) {
      pass = s->passes;
      runs = false;
      phase = 0;
      // With `bounce` a pass ends on the second frame, so the sprite still has to go back to the
      // first.
      if (s->bounce) step = 0;
      return fit();
    }
    step = passOver ? 0 : step + 1;
    pass += passOver;
    fit();
    if (onFrame) app().internals().guard([this] { onFrame(frame()); });
    // `s` and `frameTime` belong to the old sequence, so the loop must not go on if onFrame() has
    // chosen another.
    if (s != &(*sequences)[std::size_t(chosen)]) break;
  }
}

void Sprite::draw(Painter& painter) {
  const Sequence& s = (*sequences)[std::size_t(chosen)];
  drawFrame(painter, *this, *image, *s.sheet, s.frames.empty() ? 1 : s.frames[std::size_t(indexOf(s, step))]);
}

// --- texts

Text::Text(Parent parent, std::string text, TextStyle style)
    : Drawable(parent), words(std::move(text)), form(std::move(style)) {
  layOut();
}
void Text::set(std::string text) {
  if (text == words) return;
  words = std::move(text);
  layOut();
}
void Text::restyle(TextStyle style) {
  form = std::move(style);
  layOut();
}
void Text::layOut() {
  layout = app().internals().fonts->layOut(words, form);
  // Each new layout sets the natural size, so a size set by the game lasts only until the text or
  // style changes.
  width = layout->size.x, height = layout->size.y;
  changed();
}

std::vector<float> Text::lineWidths() const {
  std::vector<float> widths;
  for (const auto& line : layout->lines) widths.push_back(line.width);
  return widths;
}
bool Text::cutsWord() const { return layout->cutsWord; }

void Text::draw(Painter& painter) {
  const Rect box = Drawable::bounds();
  const Vec size = layout->size;
  drawLetters(painter, {box.left, box.top},
              {size.x > 0 ? box.width / size.x : 1, size.y > 0 ? box.height / size.y : 1});
}

void Text::drawLetters(Painter& painter, Vec corner, Vec scale) {
  Fonts& fonts = *painter.app().internals().fonts;
  const float pixelsPerUnit = painter.app().pictures.internals().pixelsPerUnit;
  const float zoom = pixelsPerUnit / fonts.pixelsPerUnit;  // 1, unless the player has resized the window
  float sharp = zoom;                                      // size of the letters that look sharp
  const Matrix& m = painter.matrix;
  const auto* letters = &layout->letters;
  const float size = m.a * scale.x;  // scale on the screen
  // Only a text that isn't turned, skewed or mirrored, and whose two scales differ by less than
  // 1%, can be aligned with the pixels.
  const bool upright = m.b == 0 && m.c == 0 && size > 0 && std::abs(m.d * scale.y - size) < 0.01f * size;
  if (upright) {
    // Move the letters to whole pixels. Between two pixels they would blur.
    const Vec at = m * corner;
    const auto whole = [pixelsPerUnit](float units) {
      return std::round(units * pixelsPerUnit) / pixelsPerUnit;
    };
    // The shift is found on the stage and divided by the matrix to get local units. With 2 pixels
    // per unit, 10.3 becomes 10.5; at a scale of 2 the corner then moves by 0.1.
    corner = corner + Vec{(whole(at.x) - at.x) / m.a, (whole(at.y) - at.y) / m.d};
    // While the scale changes, new letters for each size would cost too much.
    const bool rests =
        size == std::exchange(layout->lastScale, size) || painter.app().ports().screen.waitsForPictures();
    // The last scale is stored at each upright draw, so a text rests from the second draw at the
    // same scale. From a scale of 4 on, the letters aren't made any larger for it.
    if (rests && size < 4) sharp *= size;
  }
  if (std::abs(sharp - 1) > 0.01f) {
    letters = &fonts.sharpen(*layout, form, sharp);
    // The sharpened letters are laid out `sharp` times as large, so the scale shrinks by the same
    // factor and the text keeps its size.
    scale = scale * (1 / sharp);
  }
  const auto put = [&](Vec shift, std::optional<Colour> shadow) {
    for (const auto& letter : *letters) {
      const Glyph& glyph = *letter.glyph;
      if (!glyph.image) continue;
      const Vec at = letter.at + glyph.offset;
      painter.picture(*this, *glyph.image, {0, 0, 1, 1},
                      {corner.x + at.x * scale.x + shift.x, corner.y + at.y * scale.y + shift.y,
                       glyph.size.x * scale.x, glyph.size.y * scale.y},
                      shadow.value_or(letter.colour));
    }
  };
  // All shadows come before the first letter, so that no shadow falls on a neighbouring letter.
  if (form.shadow) put(form.shadowShift, form.shadow);
  put({}, {});
}

Vec measure(App& app, std::string_view text, const TextStyle& style) {
  return app.internals().fonts->layOut(text, style)->size;
}

// --- shapes

Box::Box(Parent parent, Vec size, Colour colour, float radius) : Shape(parent), radius(radius) {
  width = size.x, height = size.y;
  look.tint = colour;
}

static void arc(std::vector<Vec>& points, Vec centre, Vec radius, float from, float to, int steps) {
  // Both ends are included, which makes steps + 1 points. As y grows downwards, rising angles go
  // clockwise: 180 is left, 270 is top.
  for (int i = 0; i <= steps; ++i) {
    const float angle = (from + (to - from) * float(i) / float(steps)) * std::numbers::pi_v<float> / 180;
    points.push_back(centre + Vec{std::cos(angle) * radius.x, std::sin(angle) * radius.y});
  }
}
static int arcSteps(float radius, float pixelsPerUnit, float degrees) {  // enough for a smooth curve
  // A radius of 16 pixels gives 4 * 1 * 1.6, cut to 6 steps, for a quarter, and 25 steps for a
  // whole circle.
  return std::clamp(int(std::sqrt(radius * pixelsPerUnit) * degrees / 90 * 1.6f), 3, 64);
}

void Box::draw(Painter& painter) {
  const Rect r = bounds();
  // Corners larger than half the shorter side would overlap, so a radius of 8 in a box of 40 x 10
  // becomes 5.
  const float round = std::min({radius, r.width / 2, r.height / 2});
  std::vector<Vec> outline;
  if (round > 0) {
    const int steps = arcSteps(round, painter.pixelsPerLocalUnit(), 90);
    arc(outline, {r.left + round, r.top + round}, {round, round}, 180, 270, steps);
    arc(outline, {r.right() - round, r.top + round}, {round, round}, 270, 360, steps);
    arc(outline, {r.right() - round, r.bottom() - round}, {round, round}, 0, 90, steps);
    arc(outline, {r.left + round, r.bottom() - round}, {round, round}, 90, 180, steps);
  } else {
    outline = {{r.left, r.top}, {r.right(), r.top}, {r.right(), r.bottom()}, {r.left, r.bottom()}};
  }
  // With a wipe or a mask, the area is a plain rectangle: no round corners, no gradient.
  if (wipe.kind != Wipe::none || !mask.picture.empty()) {
    painter.block(*this, r);
  } else if (look.tint.a > 0 || lower) {
    std::vector<Corner> corners;
    for (const Vec& p : outline) {
      Colour colour;
      if (lower && r.height > 0) {
        const float t = (p.y - r.top) / r.height;
        const auto mix = [t](float a, float b) { return a + (b - a) * t; };
        colour = {mix(look.tint.r, lower->r), mix(look.tint.g, lower->g), mix(look.tint.b, lower->b),
                  mix(look.tint.a, lower->a)};
      } else {
        colour = look.tint;
      }
      corners.push_back({p, colour});
    }
    painter.polygon(*this, corners, round > 0 || painter.matrix.b != 0);
  }
  painter.stroke(*this, outline, true, stroke);
}

Circle::Circle(Parent parent, float radius, Colour colour) : Shape(parent) {
  width = height = 2 * radius;
  look.tint = colour;
}
bool Circle::hit(Vec local) const {
  const Rect r = bounds();
  const Vec way = local - r.centre();
  // Dividing by width and height turns an ellipse into a circle of radius 0.5. At 100 x 50, a
  // point 40 right of the centre and 10 below it gives hypot(0.4, 0.2) = 0.45 and is inside.
  return r.width > 0 && r.height > 0 && std::hypot(way.x / r.width, way.y / r.height) <= 0.5f;
}
void Circle::draw(Painter& painter) {
  const Rect r = bounds();
  std::vector<Vec> outline;
  arc(outline, r.centre(), {r.width / 2, r.height / 2}, 0, 360,
      arcSteps(std::max(r.width, r.height) / 2, painter.pixelsPerLocalUnit(), 360));
  // The point at 360 degrees repeats the one at 0, and the outline is closed anyway.
  outline.pop_back();
  if (look.tint.a > 0) {
    std::vector<Corner> corners;
    for (const Vec& p : outline) corners.push_back({p, look.tint});
    painter.polygon(*this, corners);
  }
  painter.stroke(*this, outline, true, stroke);
}

static Rect boundsOf(const std::vector<Vec>& points) {
  if (points.empty()) return {};
  Vec low = points[0], high = low;
  for (const Vec& p : points) {
    low = {std::min(low.x, p.x), std::min(low.y, p.y)};
    high = {std::max(high.x, p.x), std::max(high.y, p.y)};
  }
  return {low.x, low.y, high.x - low.x, high.y - low.y};
}

Line::Line(Parent parent, std::vector<Vec> way, Stroke style) : Shape(parent), points(std::move(way)) {
  stroke = style;
}
Rect Line::bounds() const { return boundsOf(points); }
bool Line::hit(Vec local) const {
  for (std::size_t i = 1; i < points.size(); ++i) {
    const Vec way = points[i] - points[i - 1], to = local - points[i - 1];
    const float square = way.x * way.x + way.y * way.y;
    // `t` is the nearest place on the piece, from 0 at its start to 1 at its end. A piece without
    // length counts as a point. Even a thin line can be hit up to 1 unit from its middle.
    const float t = square > 0 ? std::clamp((to.x * way.x + to.y * way.y) / square, 0.f, 1.f) : 0;
    if (std::hypot(to.x - way.x * t, to.y - way.y * t) <= std::max(stroke.width / 2, 1.f)) return true;
  }
  return false;
}
void Line::draw(Painter& painter) { painter.stroke(*this, points, false, stroke); }

Polygon::Polygon(Parent parent, std::vector<Vec> points, Colour colour) : Shape(parent) {
  look.tint = colour;
  set(std::move(points));
}

static float cross(Vec a, Vec b, Vec c) { return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x); }

void Polygon::set(std::vector<Vec> outline) {  // triangulation by ear clipping
  points = std::move(outline);
  triangles.clear();
  changed();
  float area = 0;
  std::vector<std::uint32_t> rest;
  for (std::uint32_t i = 0; i < points.size(); ++i) {
    rest.push_back(i);
    // The sum is twice the signed area. Its sign tells the direction of the outline, and `side`
    // makes both directions work alike.
    area += cross({}, points[i], points[(i + 1) % points.size()]);
  }
  const float side = area < 0 ? -1.f : 1.f;
  while (rest.size() > 2) {
    const std::size_t n = rest.size();
    // Each round cuts off one corner, so n points give n - 2 triangles. If no corner qualifies, as
    // when all points lie on one line, the first one goes, so that the loop still ends.
    std::size_t ear = 0;
    for (std::size_t i = 0; i < n; ++i) {
      const Vec a = points[rest[(i + n - 1) % n]], b = points[rest[i]], c = points[rest[(i + 1) % n]];
      if (cross(a, b, c) * side <= 0) continue;
      // Points are compared by position, so that a second point in the same place as a corner
      // doesn't block the ear. In the square (0,0), (10,0), (10,10), (0,10), the first corner is
      // an ear, and the triangles are 3 0 1 and 3 1 2.
      const bool free = std::none_of(rest.begin(), rest.end(), [&](std::uint32_t k) {
        const Vec p = points[k];
        return p != a && p != b && p != c && cross(a, b, p) * side >= 0 && cross(b, c, p) * side >= 0 &&
               cross(c, a, p) * side >= 0;
      });
      if (free) {
        ear = i;
        break;
      }
    }
    triangles.insert(triangles.end(), {rest[(ear + n - 1) % n], rest[ear], rest[(ear + 1) % n]});
    rest.erase(rest.begin() + std::ptrdiff_t(ear));
  }
}
Rect Polygon::bounds() const { return boundsOf(points); }
bool Polygon::hit(Vec p) const {
  bool inside = false;
  for (std::size_t i = 0, k = points.size() - 1; i < points.size(); k = i++) {
    const Vec a = points[i], b = points[k];
    // Counts the edges that a line from p to the right crosses; an odd number means inside. A
    // level edge fails the first test, so nothing is divided by zero.
    if ((a.y > p.y) != (b.y > p.y) && p.x < (b.x - a.x) * (p.y - a.y) / (b.y - a.y) + a.x) inside = !inside;
  }
  return inside;
}
void Polygon::draw(Painter& painter) {
  if (look.tint.a > 0) {
    std::vector<Corner> corners;
    for (const Vec& p : points) corners.push_back({p, {}});
    painter.triangles(*this, corners, triangles, look.tint);
    painter.edge(*this, points, look.tint);
  }
  painter.stroke(*this, points, true, stroke);
}

Mesh::Mesh(Parent parent) : Shape(parent) {}
Rect Mesh::bounds() const {
  std::vector<Vec> points;
  for (const Corner& c : corners) points.push_back(c.at);
  return boundsOf(points);
}
void Mesh::draw(Painter& painter) { painter.triangles(*this, corners, triangles, look.tint); }

}
