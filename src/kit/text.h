// Texts in the game's style: bold, with a shadow, and with highlighted words.
#pragma once
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/format.h"
#include "kit/context.h"

namespace kit {

enum class TextAnimation {
  none,
  bounce,  // grows and shrinks for a moment
  expand,  // unfolds from the middle
  fadein,
};

// A label. `align` also sets its anchor: the middle of the left edge, the centre, or the middle of the right
// edge. The shadow is black by default. Colour{0, 0, 0, 0} removes it; texts in INK have none.
class TextShadow : public engine::Text {
 public:
  TextShadow(Parent, std::string text, engine::TextStyle = {});

  void setText(std::string text, TextAnimation = TextAnimation::none);
  // Shows a number without grouping its digits.
  void setText(std::int64_t number, TextAnimation = TextAnimation::none);
  void animate(TextAnimation);  // replaces a running animation
  void setColor(Colour text);
  // Wider texts get smaller letters from now on, so that translations stay inside their plate. 0: no limit.
  void fit(float width);

 private:
  void shrink();
  float limit = 0, size;
};

struct RichStyle {
  float size = 30, width = 400;
  float height = 0;             // greatest height; above 0: the letters get smaller until the text fits
  float lineHeight = 0;         // in units; 0: 1.1 × size
  Align align = Align::centre;  // of the lines within the width
  Colour colour;
  Colour highlight = rgb(0xFFC322);   // for inserted values, and words between "@"
  Colour highlight2 = rgb(0x9AF3D2);  // for words between "@@"
  Colour shadow{0, 0, 0, 1};
  Vec shadowShift{0, 2};
  std::string font = {};
  // Room for a picture in an upper corner: the lines beside it are shorter. {}: none.
  Vec gap = {};
  bool gapRight = false;
};

// A text that wraps into lines and can have coloured words. Marks in the text:
// "##N" or a real line break begins a new line; "##<" joins two words without a space;
// "##1", "#" and "##BOXES##" are replaced by values; "@words@" are coloured.
// A word that is wider than the text makes all letters smaller, but Chinese and Thai words are cut instead.
// The group's origin is the middle of the text.
class RichText : public Group {
 public:
  RichText(Parent, std::string_view text, RichStyle = {}, std::span<const core::Placeholder> values = {});
  RichText(Parent parent, std::string_view text, RichStyle style,
           std::initializer_list<core::Placeholder> values)
      : RichText(parent, text, std::move(style), std::span(values.begin(), values.size())) {}

  void setText(std::string_view text, std::span<const core::Placeholder> values = {});
  int lines() const { return lineCount; }
  float height() const;
  float widest() const { return longest; }

 private:
  struct Piece {
    std::string text;
    Colour colour;
    bool isGlued = false;  // no space before it
    int breaks = 0;        // line breaks before it
    Vec at;
  };
  // Places the words at the current letter size. `part`: the share of the width that lines may fill. Returns
  // false if the text doesn't fit.
  bool arrange(std::vector<Piece>&, float part = 1);
  void even(std::vector<Piece>&);
  const RichStyle style;
  float size, pitch = 0;
  int lineCount = 0;
  float longest = 0, last = 0;  // widths of the longest line and of the last one
};

// How long words must stay on the screen for a player who goes on playing: a second to notice them, and one
// more for every 15 letters.
engine::Ms readingTime(std::string_view words);

// Adds a label. If it is wider than `width`, its letters get smaller.
TextShadow& write(Group& where, std::string text, float size, Vec at, Colour = {}, float width = 0,
                  Align = Align::centre);

// Breaks a text into lines that fit the width. RichText does this itself.
std::string wrap(engine::App&, std::string_view text, const engine::TextStyle&, float width);

// Gives all labels the letter size of the smallest one.
void makeAlike(std::span<TextShadow* const>);

// The largest letter size, up to style.size, at which the wrapped text fits into a box without cut words.
float fittingSize(engine::App&, std::string_view text, engine::TextStyle style, Vec box, float smallest = 14);

}
