// The visible objects of the display tree: pictures, sprites, texts and shapes.
#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/node.h"
#include "engine/utf8.h"

namespace engine {

struct Colour {
  float r = 1, g = 1, b = 1, a = 1;
  constexpr bool operator==(const Colour&) const = default;
};
constexpr Colour rgb(std::uint32_t hex, float a = 1) {
  return {float(hex >> 16 & 255) / 255, float(hex >> 8 & 255) / 255, float(hex & 255) / 255, a};
}

// `multiply` costs extra draw calls: use it for few objects.
enum class Blend { normal, add, multiply };
struct Look {
  Colour tint;
  float hue = 0;         // degrees; 120 turns green into red, and red into blue
  float saturation = 1;  // 0: grey
  float exposure = 0;    // 1: twice as bright; -1: half as bright
  float contrast = 1, brightness = 0;
  Blend blend = Blend::normal;
};
struct Mask {  // shows the object only where the mask picture is bright
  std::string picture;
  Vec offset;  // from the object's centre
  float scale = 1;
};
struct Wipe {  // shows only a part: bars that fill (linear), circles that fill (radial)
  enum Kind { none, linear, radial } kind = none;
  float shown = 1;  // 1: whole, 0: nothing
  // Degrees, clockwise. linear: direction of filling, 0 = to the right. radial: start, 0 = at the top.
  float angle = 0;
  float softness = 0;  // linear: width of the soft edge, as a part of the whole
};

class Drawable : public Node {
 public:
  using Node::Node;
  float width = 0, height = 0;  // negative: the picture is mirrored within the same box
  Vec anchor{0.5f, 0.5f};  // the point of the box that lies on (x, y); (0.5, 1): the middle of the lower edge
  Look look;
  Mask mask;
  Wipe wipe;

  Rect bounds() const override;
  bool hit(Vec local) const override;
  float* field(Pose::Value Pose::* which) override;
};

// One frame of a sprite sheet. Its empty edges may be cut off. `offset` and `full` restore them, so that an
// animation doesn't shift.
struct Frame {
  Rect stored;  // where it lies in the picture
  Vec offset;   // of the stored part within the full frame
  Vec full;     // size of the full frame
};
// A sprite sheet: one picture with many frames, and their names.
struct Sheet {
  std::string picture;
  Vec size;                               // of the whole picture, in units
  std::vector<Frame> frames;              // frame n is frames[n - 1]
  std::map<std::string, int> names;       // frame name -> number, from 1
  int find(std::string_view name) const;  // 0: no such frame
};
struct Sequence {
  std::string name;
  std::vector<int> frames;  // their numbers in the sheet, from 1
  Ms time = 0;              // duration of one pass
  int passes = 0;           // 0: endless
  bool bounce = false;      // each pass runs forwards, then backwards
  std::shared_ptr<const Sheet> sheet;
};
using Sequences = std::shared_ptr<const std::vector<Sequence>>;
std::vector<int> frameRange(int first, int count);

// Pictures are named by their path below assets/images/: "gui/battle/clock" for a PNG file, "popup-bg.jpg"
// for a JPG file. An absolute path names a downloaded file. A missing picture is drawn as a bright pattern,
// unless it is being downloaded. "-add" in the name, also in that of a sheet, sets look.blend to Blend::add.
class Picture : public Drawable {
 public:
  // size: {} means the natural size. If one side is 0, it follows from the other one.
  Picture(Parent, std::string_view file, Vec size = {});
  Picture(Parent, std::shared_ptr<const Sheet>, int frame = 1, Vec size = {});
  void set(std::string_view file, Vec size = {});
  void set(std::shared_ptr<const Sheet>, int frame);  // the picture keeps its size
  const std::string& name() const;
  void draw(Painter&) override;

 private:
  std::shared_ptr<struct Image> image;
  std::shared_ptr<const Sheet> sheet;
  int frame = 0;
};

// An animated picture. A new sprite stands still on the first frame of its first sequence. Its size
// follows the current frame.
class Sprite : public Drawable {
 public:
  Sprite(Parent, Sequences);
  Sprite(Parent, Sequence);
  ~Sprite() override;
  // Shows this frame and stops the animation. False: there is no such sequence, and nothing changes.
  bool show(std::string_view sequence, int frame = 1);
  void show(int frame);  // a frame of the current sequence, from 1; doesn't stop the animation
  void play();
  void pause();
  int frame() const;  // within the sequence, from 1
  const std::string& sequence() const;
  float speed = 1;

  std::function<void(int frame)> onFrame;  // called after each step of the animation, not by show()

  void draw(Painter&) override;

 private:
  friend class App;
  void advance(Ms elapsed);
  void pick(int sequence, int frame);
  void fit();
  Sequences sequences;
  std::shared_ptr<struct Image> image;
  Vec natural;                         // size of the current frame
  int chosen = 0, step = 0, pass = 0;  // step: frames since the sequence last began
  double phase = 0;                    // part of the current frame's time that is over
  bool runs = false, listed = false;   // listed: play() has added the sprite to the app's list
  std::uint64_t order = 0, since = 0;  // order: greater for newer sprites; since: App's frame count at play()
};

enum class Align { left, centre, right };
struct TextStyle {
  std::string font;  // file in assets/fonts/, without ".ttf"; empty: the game's usual font
  float size = 40;   // in screen units
  Colour colour;
  Align align = Align::centre;  // of the lines within the text's width
  float width = 0;              // above 0: longer lines wrap
  float lineHeight = 0;         // distance of lines as a factor of size; 0: the font's own
  std::optional<Colour> shadow;
  Vec shadowShift{1, 2};
  // Other colours within the text. Each begins at this byte.
  std::vector<std::pair<std::size_t, Colour>> colours = {};
  // Width and height of an area that stays free, for example for a picture. It lies in the upper left corner,
  // or in the upper right one if isGapRight is true.
  Vec gap = {};
  bool isGapRight = false;
};
class Text : public Drawable {  // computes its own width and height
 public:
  Text(Parent, std::string text, TextStyle = {});
  void set(std::string text);
  const std::string& get() const { return words; }
  void restyle(TextStyle);  // lays the text out again, even if only the colour differs
  const TextStyle& style() const { return form; }
  std::vector<float> lineWidths() const;
  bool cutsWord() const;  // true: a word was wider than the style's width and is cut
  void draw(Painter&) override;

 protected:
  virtual void layOut();
  void drawLetters(Painter&, Vec corner, Vec scale);
  std::string words;
  TextStyle form;
  std::shared_ptr<struct Layout> layout;
};
Vec measure(App&, std::string_view text, const TextStyle&);

struct Stroke {
  Colour colour;
  float width = 0;
  bool dashed = false;  // the dashes move
};
class Shape : public Drawable {  // look.tint is the colour of the area
 public:
  using Drawable::Drawable;
  Stroke stroke;  // lies half inside, half outside the edge
};
class Box : public Shape {
 public:
  Box(Parent, Vec size, Colour, float radius = 0);
  float radius;
  std::optional<Colour> lower;  // if set: a gradient from look.tint at the top to this colour at the bottom
  void draw(Painter&) override;
};
class Circle : public Shape {
 public:
  Circle(Parent, float radius, Colour);
  bool hit(Vec local) const override;
  void draw(Painter&) override;
};
// The points of a Line, Polygon or Mesh are relative to (x, y). The anchor has no effect.
class Line : public Shape {
 public:
  Line(Parent, std::vector<Vec> points, Stroke);
  std::vector<Vec> points;
  Rect bounds() const override;
  bool hit(Vec local) const override;
  void draw(Painter&) override;
};
class Polygon : public Shape {  // any outline that doesn't cross itself, also a concave one
 public:
  Polygon(Parent, std::vector<Vec> points, Colour);
  void set(std::vector<Vec> points);
  const std::vector<Vec>& outline() const { return points; }
  Rect bounds() const override;
  bool hit(Vec local) const override;
  void draw(Painter&) override;

 private:
  std::vector<Vec> points;
  std::vector<std::uint32_t> triangles;
};
struct Corner {
  Vec at;
  Colour colour;
};
// Triangles with a colour at each corner and soft changes in between.
class Mesh : public Shape {
 public:
  explicit Mesh(Parent);
  std::vector<Corner> corners;
  std::vector<std::uint32_t> triangles;  // indexes of corners, three for each triangle
  Rect bounds() const override;
  bool hit(Vec) const override { return false; }
  void draw(Painter&) override;
};

}
