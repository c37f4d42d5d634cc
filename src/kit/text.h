// Labels, and longer texts with coloured words. Both can have a shadow.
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
  bounce,  // grows and shrinks for 2 s, less each time
  expand,  // grows from a tenth of its width to the whole width
  fadein,
};

// A label. Its position is the middle of its left edge, its centre, or the middle of its right edge, as
// `align` says. If the style has no shadow, the label gets a black one, except a label in INK. For a label
// without a shadow, give the style a transparent shadow.
class Label : public engine::Text {
 public:
  Label(Parent, std::string text, engine::TextStyle = {});

  void setText(std::string text, TextAnimation = TextAnimation::none);
  // Shows a number without grouping its digits.
  void setText(std::int64_t number, TextAnimation = TextAnimation::none);
  void animate(TextAnimation);  // first ends all animations of the label, also for `none`
  void setColor(Colour text);
  // The greatest width, also for later texts. Wider texts get smaller letters. 0: no limit.
  void fit(float width);
  // The text wraps, and gets smaller letters until it fits into the box without a cut word.
  void fit(Vec box, float smallest = 14);

 private:
  void shrink();
  Vec limit;  // y is 0 if the text doesn't wrap
  float size, least = 0;
};

struct RichStyle {
  float size = 30, width = 400;
  float height = 0;             // higher texts get smaller letters, but not below size 12; 0: no limit
  float lineHeight = 0;         // distance of the lines, which shrinks with the letters; 0: 1.1 × size
  Align align = Align::centre;  // of the lines within the width
  Colour colour;
  Colour highlight = rgb(0xFFC322);   // for inserted values, and words between "@"
  Colour highlight2 = rgb(0x9AF3D2);  // for words between "@@"
  Colour shadow{0, 0, 0, 1};
  Vec shadowShift{0, 2};
  std::string font = {};
  // Width and height of an area that stays free of words, for example for a picture. It lies in the upper
  // left corner, or in the upper right one if isGapRight is true.
  Vec gap = {};
  bool isGapRight = false;
};

// A text that wraps into lines. Marks in the text:
// - "##N" (with the letter N) or a real line break begins a new line.
// - "##<" removes the space between the words before and after it.
// - "@words@" and "@@words@@" are coloured.
// - `values` replace their placeholders, such as "##1", "#" or "##BOXES##".
// Spaces must separate "##N", "##<" and placeholders from the words beside them.
// If a word is wider than style.width, all letters get smaller. Thai sentences are cut instead.
// The group's origin is the centre of an area that is style.width wide and height() high.
class RichText : public Group {
 public:
  RichText(Parent, std::string_view text, RichStyle = {}, std::span<const core::Placeholder> values = {});
  RichText(Parent parent, std::string_view text, RichStyle style,
           std::initializer_list<core::Placeholder> values)
      : RichText(parent, text, std::move(style), std::span(values.begin(), values.size())) {}

  void setText(std::string_view text, std::span<const core::Placeholder> values = {});
  float height() const;
  float widest() const;

 private:
  void evenLines(engine::TextStyle, std::size_t lines);
  const RichStyle style;
  Label* label = nullptr;  // none: the text is empty
};

// How long a player needs to read a text: 1 s, and 1 s more for every 15 characters.
engine::Ms readingTime(std::string_view words);

// Adds a label. If `width` isn't 0, a wider text gets smaller letters.
Label& write(Group& where, std::string text, float size, Vec at, Colour = {}, float width = 0,
             Align = Align::centre);

// Finds the smallest letter size among the labels, and gives it to all of them.
void makeAlike(std::span<Label* const>);

}
