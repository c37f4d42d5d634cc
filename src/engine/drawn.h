#pragma once
// drawn.h: what can be seen
struct Colour { float r = 1, g = 1, b = 1, a = 1; };
constexpr Colour rgb(std::uint32_t hex, float a = 1) {
  return {(hex >> 16 & 255) / 255.f, (hex >> 8 & 255) / 255.f, (hex & 255) / 255.f, a};
}
std::optional<Colour> parseColour(std::string_view);     // "#FFC322", "FFC32280", "ff"

enum class Blend { normal, add, multiply };
struct Look {                                            // travels in the vertices
  Colour tint;
  float hue = 0, saturation = 1, exposure = 0, contrast = 1, brightness = 0;
  Blend blend = Blend::normal;
};
struct Mask { std::string picture; Vec offset; float scale = 1; };
struct Wipe { enum Kind { none, linear, radial } kind = none; float shown = 1, angle = 0, softness = 0; };

class Drawn : public Node {
 public:
  using Node::Node;
  float width = 0, height = 0;                           // negative: mirrored in place
  Vec anchor{0.5f, 0.5f};
  Look look;  Mask mask;  Wipe wipe;
};

struct Frame { Rect stored; Vec offset, full; };         // offset and full size of a trimmed frame
struct Sheet { std::string picture; Vec size; std::vector<Frame> frames; std::map<std::string, int> names; };
struct Sequence {
  std::string name;  std::vector<int> frames;  Ms time = 0;              // time of one pass
  int passes = 0;  bool bounce = false;                  // 0: endless
  std::shared_ptr<const Sheet> sheet;
};
using Sequences = std::shared_ptr<const std::vector<Sequence>>;

class Picture : public Drawn {
 public:
  Picture(Parent, std::string_view file, Vec size = {}); // {}: natural size
  Picture(Parent, std::shared_ptr<const Sheet>, int frame);
};
class Sprite : public Drawn {
 public:
  Sprite(Parent, Sequences);
  bool show(std::string_view sequence, int frame = 1);   // stops there; false: no such sequence
  void play();
  void pause();
  bool playing() const;
  int frame() const;                                     // within the sequence, from 1
  float speed = 1;
  Task onFrame(std::function<void(int frame)>);
  Task onPass(std::function<void()>);                    // after each pass but the last
  Task onEnd(std::function<void()>);                     // after the last
};

enum class Align { left, centre, right };
struct TextStyle {
  std::string font;  float size = 40;  Colour colour;  Align align = Align::centre;
  float width = 0;                                       // above 0: wraps
  std::optional<Colour> shadow;  Vec shadowShift{1, 2};
};
class Text : public Drawn {                              // width and height are set by the text
 public:
  Text(Parent, std::string text, TextStyle = {});
  void set(std::string text);
  const std::string& get() const;
  TextStyle style;
};
Vec measure(App&, std::string_view text, const TextStyle&);

struct Stroke { Colour colour; float width = 0; bool dashed = false; };
class Shape : public Drawn { public: using Drawn::Drawn; Stroke stroke; };
class Box : public Shape { public: Box(Parent, Vec size, Colour, float radius = 0); };
class Circle : public Shape { public: Circle(Parent, float radius, Colour); };
class Line : public Shape { public: Line(Parent, std::vector<Vec> points, Stroke); };
class Polygon : public Shape { public: Polygon(Parent, std::vector<Vec> points, Colour); };
