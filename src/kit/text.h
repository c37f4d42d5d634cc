// Texts as the game sets them: bold, with a shadow, now and then with coloured words.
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
  bounce,  // springs: a number that changed
  expand,  // opens sideways: a value that was set
  fadein,
};

// A label. Its place is the middle of its left edge, its centre or the middle of its right edge, by `align`.
// Black shadow unless the style names another; Colour{0, 0, 0, 0} for none.
class TextShadow : public engine::Text {
 public:
  TextShadow(Parent, std::string text, engine::TextStyle = {});

  void setText(std::string text, TextAnimation = TextAnimation::none);
  // Its decimal form, without grouping.
  void setText(std::int64_t number, TextAnimation = TextAnimation::none);
  void animate(TextAnimation);  // stops the running one and starts from full size
  void setColor(Colour text);
  // From now on a text that is wider than this is drawn smaller,
  // so that long languages stay inside their plate. 0: no limit.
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
  Colour highlight = rgb(0xFFC322);   // inserted values, and words between "@"
  Colour highlight2 = rgb(0x9AF3D2);  // words between "@@"
  Colour shadow{0, 0, 0, 1};
  Vec shadowShift{0, 2};
  std::string font = {};
  // A corner that a picture covers: the lines beside it are shorter. {}: none.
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
  float widest() const { return longest; }  // of the lines

 private:
  struct Piece {
    std::string text;
    Colour colour;
    bool isGlued = false;  // to the word before
    int breaks = 0;        // lines that end before it
    Vec at;
  };
  // At the present size; a line ends when it would be longer than this part of the width. False: too high.
  bool arrange(std::vector<Piece>&, float part = 1);
  void even(std::vector<Piece>&);
  const RichStyle style;
  float size, pitch = 0;
  int lineCount = 0;
  float longest = 0, last = 0;  // widths of lines
};

// How long words have to stand for somebody who goes on playing: he needs a second to notice them, and one for
// each 15 letters. More, and what it covers is missed.
engine::Ms readingTime(std::string_view words);

// Sets a label at its place; one that is wider than `width` is drawn smaller.
TextShadow& write(Group& where, std::string text, float size, Vec at, Colour = {}, float width = 0,
                  Align = Align::centre);

// Breaks a text into lines that fit the width, for texts that aren't drawn as rich text.
std::string wrap(engine::App&, std::string_view text, const engine::TextStyle&, float width);

// All of them as small as the smallest, so that lines under each other look alike.
void makeAlike(std::span<TextShadow* const>);

// The greatest size, not above style.size, at which the wrapped text stays within a box and no word is cut.
float fittingSize(engine::App&, std::string_view text, engine::TextStyle style, Vec box, float smallest = 14);

}
