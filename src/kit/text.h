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
  bounce,  // for numbers that have changed
  expand,  // for values that were set
  fadein,
};

// A label. `align` also sets its anchor: the middle of the left edge, the centre, or the middle of the right
// edge. The shadow is black unless the style names another one; Colour{0, 0, 0, 0}: none. INK has no shadow,
// either.
class TextShadow : public engine::Text {
 public:
  TextShadow(Parent, std::string text, engine::TextStyle = {});

  void setText(std::string text, TextAnimation = TextAnimation::none);
  // Shows a number without grouping its digits.
  void setText(std::int64_t number, TextAnimation = TextAnimation::none);
  void animate(TextAnimation);  // replaces a running animation
  void setColor(Colour text);
  // From now on, a text that is wider than this gets smaller letters, so that long translations stay inside
  // their plate. 0: no limit.
  void fit(float width);

 private:
  void shrink();
  float limit = 0, size;
};

struct RichStyle {
  float size = 30, width = 400;
  float height = 0;             // above 0: the letters are made smaller until the text is no higher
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

// A text with marks, set word by word and wrapped.
// Knows "##N" (new line; a real line break does the same), "##<" (joins the next word to the last),
// placeholders ("##1", "#", "##BOXES##") with their values, and "@words@" in colour. A word wider than the
// text makes all letters smaller. Its origin is the middle of the text block, which is `width` wide and as
// high as its lines.
class RichText : public Group {
 public:
  RichText(Parent, std::string_view text, RichStyle = {}, std::span<const core::Placeholder> values = {});
  RichText(Parent parent, std::string_view text, RichStyle style,
           std::initializer_list<core::Placeholder> values)
      : RichText(parent, text, std::move(style), std::span(values.begin(), values.size())) {}

  void setText(std::string_view text, std::span<const core::Placeholder> values = {});
  int lines() const { return lineCount; }
  float height() const;
  float widest() const { return longest; }  // the longest line

 private:
  struct Piece {
    std::string text;
    Colour colour;
    bool isGlued = false;  // no space before it
    int breaks = 0;        // line breaks before it
    Vec at;
  };
  // Sets the words at the current size, with lines up to this share of the width. Returns false if the text
  // doesn't fit.
  bool arrange(std::vector<Piece>&, float part = 1);
  void even(std::vector<Piece>&);
  const RichStyle style;
  float size, pitch = 0;
  int lineCount = 0;
  float longest = 0, last = 0;  // widths of the longest line and of the last one
};

// How long words have to stay for a player who goes on playing: a second to notice them, and one more for
// every 15 letters.
engine::Ms readingTime(std::string_view words);

// Adds a label at a place. If it is wider than `width`, it is drawn smaller.
TextShadow& write(Group& where, std::string text, float size, Vec at, Colour = {}, float width = 0,
                  Align = Align::centre);

// Breaks a text into lines that fit the width, for texts that aren't drawn as rich text.
std::string wrap(engine::App&, std::string_view text, const engine::TextStyle&, float width);

// Gives all labels the size of the smallest, for lines below each other.
void makeAlike(std::span<TextShadow* const>);

// The largest size, up to style.size, at which the wrapped text fits into a box without cutting a word.
float fittingSize(engine::App&, std::string_view text, engine::TextStyle style, Vec box, float smallest = 14);

}
