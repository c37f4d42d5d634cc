/*
 * Fits texts into limited space by lowering the letter size until the measured layout fits. Label
 * remembers the size it was created with, so each new text starts from that size again. RichText
 * turns marked text into one string plus a list of colour changes, hands both to a single Label,
 * and then shrinks and evens out that label's lines itself, without Label::fit(). The free
 * functions at the end build on Label's current style.
 */
#include "kit/text.h"

#include <algorithm>
#include <utility>

#include "engine/utf8.h"
#include "kit/animations.h"
#include "kit/colours.h"

namespace kit {

using namespace engine;

// The order matters: a transparent shadow must still count as a shadow in the first check, or it
// would be replaced by the black one.
static TextStyle shadowed(TextStyle style) {
  if (!style.shadow && style.colour != INK) style.shadow = Colour{0, 0, 0, 1};
  if (style.shadow && style.shadow->a == 0) style.shadow.reset();
  return style;
}

Label::Label(Parent parent, std::string text, TextStyle style)
    : Text(parent, std::move(text), shadowed(style)), size(style.size) {
  anchor.x = style.align == Align::left ? 0 : style.align == Align::right ? 1 : 0.5f;
}

void Label::setText(std::string text, TextAnimation animation) {
  // An unchanged text skips the new layout, but the animation below still starts.
  if (text != get()) {
    set(std::move(text));
    shrink();
  }
  animate(animation);
}
void Label::setText(std::int64_t number, TextAnimation animation) {
  setText(std::to_string(number), animation);
}

void Label::animate(TextAnimation animation) {
  stop();
  // A stopped animation can leave the label partly scaled.
  scale(1);
  switch (animation) {
    case TextAnimation::none:
      break;
    case TextAnimation::bounce:
      alpha = 1;
      bounce(*this, {.time = 100, .range = 0.3f});
      break;
    case TextAnimation::expand:
      xScale = 0.1f;
      alpha = 0;
      to({.xScale = 1, .alpha = 1}, {250, 0, ease::inQuart});
      break;
    case TextAnimation::fadein:
      alpha = 0;
      to({.alpha = 1}, {250, 0, ease::inQuart});
      break;
  }
}

void Label::setColor(Colour text) { look.tint = text; }

void Label::fit(float width) { fit({width, 0}, 0); }
void Label::fit(Vec box, float smallest) {
  limit = box;
  least = smallest;
  shrink();
}
// Starts from the original size, not the current one, so a short text after a long one gets its
// large letters back.
void Label::shrink() {
  TextStyle shrunk = style();
  const bool wraps = limit.y > 0;
  if (shrunk.size != size || wraps) {
    shrunk.size = size;
    if (wraps) shrunk.width = limit.x;
    restyle(shrunk);
  }
  if (wraps) {
    // Ignores the extra height of one line. If an "A" of size 30 measures 36, a text 76 high still
    // fits into a box 70 high.
    const auto isTooHigh = [&] {
      const float air = measure(app(), "A", shrunk).y - shrunk.size;  // a line is higher than its letters
      return height - air > limit.y;
    };
    // At the smallest size the loop gives up, even if the text still doesn't fit.
    while (shrunk.size > least && (cutsWord() || isTooHigh())) {
      shrunk.size -= 1;
      restyle(shrunk);
    }
  } else if (limit.x > 0 && width > limit.x) {
    // One step is enough for a single line: size 30, width 300 and limit 200 give size 20.
    shrunk.size = size * limit.x / width;
    restyle(shrunk);
  }
}

// --- rich text

namespace {

// markColours() replaces each "@" by this character. The values of placeholders are inserted later, so an "@"
// in a value doesn't colour words.
constexpr char COLOUR_MARK = '\x01';

// Puts spaces around each run of "@" so that it becomes a word of its own. Where the run stood
// between two characters without a gap, "##<" removes the space again: "(@ten@)" still reads
// "(ten)".
std::string markColours(std::string_view text) {
  std::string out;
  const auto isGap = [](char c) { return c == ' ' || c == '\n' || c == '\t' || c == '\r'; };
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text[i] == '\n') {
      out += " ##N ";
    } else if (text[i] == '\t' || text[i] == '\r') {
      out += ' ';
    } else if (text[i] == '@') {
      const bool isGlued = i > 0 && !isGap(text[i - 1]);
      std::size_t end = i;
      while (end < text.size() && text[end] == '@') ++end;
      out += ' ';
      out.append(end - i, COLOUR_MARK);
      out += ' ';
      if (isGlued && end < text.size() && !isGap(text[end])) out += "##< ";
      // The loop's own increment then moves past the run.
      i = end - 1;
    } else {
      out += text[i];
    }
  }
  return out;
}

}

RichText::RichText(Parent parent, std::string_view text, RichStyle style,
                   std::span<const core::Placeholder> values)
    : Group(parent), style(std::move(style)) {
  setText(text, values);
}

// Collects breaks, glue and colour marks as state, and applies them when the next visible word
// arrives. Line breaks after the last word are therefore dropped.
void RichText::setText(std::string_view text, std::span<const core::Placeholder> values) {
  TextStyle look{.font = style.font,
                 .size = style.size,
                 .align = style.align,
                 .width = style.width,
                 .lineHeight = style.lineHeight > 0 ? style.lineHeight / style.size : 1.1f,
                 .shadow = style.shadow,
                 .shadowShift = style.shadowShift,
                 .gap = style.gap,
                 .isGapRight = style.isGapRight};
  std::string words;
  int group = 0, breaks = 0;
  bool isGlued = true;
  for (core::Word& word : core::richText(markColours(text), values)) {
    if (word.kind == core::Word::lineBreak) {
      ++breaks;
    } else if (word.kind == core::Word::pullBack) {
      isGlued = true;
    } else if (word.text.starts_with(COLOUR_MARK)) {
      // The first mark opens a colour, with its length as the group. The next mark closes it,
      // whatever its length.
      group = group ? 0 : int(word.text.size());
    } else if (!word.text.empty()) {
      if (breaks > 0)
        words.append(std::size_t(std::exchange(breaks, 0)), '\n');
      else if (!isGlued)
        words += ' ';
      const bool isMarked = group == 1 || word.kind == core::Word::replaced;
      // Each colour begins at the byte offset of its word, so the separator must already be in
      // place. "Win @ten@ coins" gives the offsets 0, 4 and 8. Inside "@@", the second highlight
      // also wins over the colour of inserted values.
      look.colours.emplace_back(words.size(), group > 1  ? style.highlight2
                                              : isMarked ? style.highlight
                                                         : style.colour);
      for (const char c : word.text) words += c == ' ' ? "\u00a0" : std::string(1, c);  // a value stays whole
      isGlued = false;
    }
  }

  clear();
  // height() and widest() rely on null for an empty text.
  label = nullptr;
  if (words.empty()) return;
  label = &add<Label>(std::move(words), look);
  // Moves the label to the edge it is aligned to: at width 400, x is -200 for left, 0 for centre
  // and 200 for right.
  label->x = (label->anchor.x - 0.5f) * style.width;
  while (look.size > 12 && (label->cutsWord() || (style.height > 0 && height() > style.height))) {
    look.size -= 1;
    label->restyle(look);
  }
  const std::vector<float> lines = label->lineWidths();
  // Text aligned to a side is evened out only if its last line is shorter than 30% of the label's
  // width.
  const bool isUneven = style.align == Align::centre || lines.back() < label->width * 0.3f;
  if (isUneven && style.gap.y <= 0 && lines.size() > 1) evenLines(look, lines.size());
}

// Makes the lines about equally long, but doesn't add lines.
void RichText::evenLines(TextStyle look, std::size_t lines) {
  // Halves the range between a width that fails and one that works. At width 400 it starts with
  // 160 to 400 and stops after five steps, when the range is 7.5.
  float tooNarrow = 0.4f * style.width, enough = style.width;
  while (enough - tooNarrow > 0.03f * style.width) {
    look.width = (tooNarrow + enough) / 2;
    label->restyle(look);
    (label->cutsWord() || label->lineWidths().size() > lines ? tooNarrow : enough) = look.width;
  }
  // The last width tried may have been too narrow, so the label gets the best one that worked.
  look.width = enough;
  label->restyle(look);
}

// Uses the label's current style, so the result follows every change of size while setText()
// shrinks the letters.
float RichText::height() const {
  if (!label) return 0;
  const TextStyle& look = label->style();
  return float(label->lineWidths().size()) * look.lineHeight * look.size;
}
float RichText::widest() const { return label ? label->width : 0; }

// Thirty characters give 3000 ms.
engine::Ms readingTime(std::string_view words) { return 1000 + 1000. / 15 * letters(words); }

// --- plain text

Label& write(Group& where, std::string text, float size, Vec at, Colour colour, float width, Align align) {
  auto& label = where.add<Label>(std::move(text), TextStyle{.size = size, .colour = colour, .align = align});
  label.place(at);
  if (width > 0) label.fit(width);
  return label;
}

// Call it after the labels have been fitted, and again after a text changes, because a new text
// makes a label start from its own size. Sizes above 1000 come down to 1000.
void makeAlike(std::span<Label* const> texts) {
  float smallest = 1000;
  for (const Label* text : texts) smallest = std::min(smallest, text->style().size);
  for (Label* text : texts) {
    TextStyle style = text->style();
    style.size = smallest;
    text->restyle(style);
  }
}

}
