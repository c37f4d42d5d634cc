#include "kit/text.h"

#include <algorithm>
#include <cctype>
#include <iterator>
#include <sstream>

#include "engine/utf8.h"
#include "kit/animations.h"
#include "kit/colours.h"

namespace kit {

using namespace engine;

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

void Label::fit(float width) {
  limit = width;
  shrink();
}
void Label::shrink() {
  TextStyle shrunk = style();
  if (shrunk.size != size) {
    shrunk.size = size;
    restyle(shrunk);
  }
  if (limit > 0 && width > limit) {
    shrunk.size = size * limit / width;
    restyle(shrunk);
  }
}

// --- rich text

namespace {

// Cuts a word into parts that are at most `width` wide. In Chinese and Thai, a "word" can be a whole sentence,
// because there are no spaces between words.
std::vector<std::string> cutIntoLines(App& app, std::string_view word, const TextStyle& style, float width) {
  const auto isThaiMark = [](std::string_view letter) {  // Thai marks above or below a letter stay with it
    return (letter >= "\u0e34" && letter <= "\u0e3a") || (letter >= "\u0e47" && letter <= "\u0e4e") ||
           letter == "\u0e31";
  };
  std::vector<std::string> lines(1);
  const int count = letters(word);
  for (int i = 0; i < count; ++i) {
    const std::string_view letter = part(word, i, 1);
    std::string& line = lines.back();
    if (!line.empty() && !isThaiMark(letter) && measure(app, line + std::string(letter), style).x > width)
      lines.emplace_back(letter);
    else
      line += letter;
  }
  return lines;
}

// markColours() replaces each "@" by this character. The values of placeholders are inserted later, so an "@"
// in a value doesn't colour words.
constexpr char COLOUR_MARK = '\x01';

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
    : Group(parent), style(std::move(style)), size(this->style.size) {
  setText(text, values);
}

float RichText::height() const { return float(lineCount) * pitch; }

void RichText::setText(std::string_view text, std::span<const core::Placeholder> values) {
  std::vector<Piece> pieces;
  int group = 0, breaks = 0;
  bool isGlued = false;
  for (core::Word& word : core::richText(markColours(text), values)) {
    if (word.kind == core::Word::lineBreak) {
      ++breaks;
    } else if (word.kind == core::Word::pullBack) {
      isGlued = true;
    } else if (word.text.starts_with(COLOUR_MARK)) {
      group = group ? 0 : int(word.text.size());
    } else if (!word.text.empty()) {
      const bool isMarked = group == 1 || word.kind == core::Word::replaced;
      const Colour colour = group > 1 ? style.highlight2 : isMarked ? style.highlight : style.colour;
      const TextStyle plain{.font = style.font, .size = style.size};
      const bool usesSpaces = std::ranges::all_of(word.text, [](unsigned char c) { return c < 0xe0; });
      if (usesSpaces || measure(app(), word.text, plain).x <= style.width) {
        pieces.push_back({std::move(word.text), colour, isGlued, breaks});
      } else {
        for (std::string& line : cutIntoLines(app(), word.text, plain, style.width)) {
          pieces.push_back({std::move(line), colour, isGlued, breaks});
          isGlued = true, breaks = 0;
        }
      }
      isGlued = false;
      breaks = 0;
    }
  }
  size = style.size;
  while (!arrange(pieces) && size > 12) size -= 1;
  const bool isUneven = style.align == Align::centre || last < longest * 0.3f;
  if (isUneven && style.gap.y <= 0 && lineCount > 1) evenLines(pieces);

  clear();
  for (Piece& piece : pieces)
    add<Label>(std::move(piece.text), TextStyle{.font = style.font,
                                                .size = size,
                                                .colour = piece.colour,
                                                .align = Align::left,
                                                .shadow = style.shadow,
                                                .shadowShift = style.shadowShift})
        .place(piece.at);
}

// Makes the lines about equally long, but doesn't add lines.
void RichText::evenLines(std::vector<Piece>& pieces) {
  const int lines = lineCount;
  float tooNarrow = 0.4f, enough = 1;
  while (enough - tooNarrow > 0.03f) {
    const float part = (tooNarrow + enough) / 2;
    arrange(pieces, part);
    (lineCount > lines || longest > part * style.width ? tooNarrow : enough) = part;
  }
  arrange(pieces, enough);
}

bool RichText::arrange(std::vector<Piece>& pieces, float part) {
  const TextStyle plain{.font = style.font, .size = size};
  const float blank = measure(app(), "a a", plain).x - measure(app(), "aa", plain).x;
  pitch = (style.lineHeight > 0 ? style.lineHeight / style.size : 1.1f) * size;

  lineCount = pieces.empty() ? 0 : 1;
  longest = 0;
  float start = 0, room = 0, width = 0;
  std::size_t first = 0;  // first word of the line
  const auto open = [&] {
    const float top = float(lineCount - 1) * pitch;
    const float taken = style.gap.y > top ? std::min(style.gap.x, style.width) : 0;
    start = style.gapRight ? 0 : taken;
    room = style.width - taken;
    width = 0;
  };
  const auto close = [&](std::size_t end) {
    const float rest = room - width;
    const float shift = style.align == Align::left ? 0 : style.align == Align::right ? rest : rest / 2;
    for (std::size_t i = first; i < end; ++i) pieces[i].at.x += start + shift - style.width / 2;
    longest = std::max(longest, width);
    last = width;
    first = end;
  };
  open();
  for (std::size_t i = 0; i < pieces.size(); ++i) {
    Piece& piece = pieces[i];
    const float own = measure(app(), piece.text, plain).x;
    float before = piece.isGlued || i == first ? 0 : blank;
    // A word moves to the next line together with the punctuation that follows it.
    const bool hasTail = i + 1 < pieces.size() && pieces[i + 1].isGlued && pieces[i + 1].text.size() < 4;
    const float tail = hasTail ? measure(app(), pieces[i + 1].text, plain).x : 0;
    const int breaks =
        piece.breaks > 0 ? piece.breaks : i > first && width + before + own + tail > room * part;
    if (breaks > 0) {
      close(i);
      lineCount += breaks;
      open();
      before = 0;
    }
    piece.at = {width + before, (float(lineCount) - 0.5f) * pitch};
    width += before + own;
  }
  close(pieces.size());
  for (Piece& piece : pieces) piece.at.y -= height() / 2;
  const bool isTooWide = longest > style.width + 1;  // a single word is too wide
  return !isTooWide && (style.height <= 0 || height() <= style.height);
}

engine::Ms readingTime(std::string_view words) { return 1000 + 1000. / 15 * letters(words); }

// --- plain text

Label& write(Group& where, std::string text, float size, Vec at, Colour colour, float width, Align align) {
  auto& label = where.add<Label>(std::move(text), TextStyle{.size = size, .colour = colour, .align = align});
  label.place(at);
  if (width > 0) label.fit(width);
  return label;
}

void makeAlike(std::span<Label* const> texts) {
  float smallest = 1000;
  for (const Label* text : texts) smallest = std::min(smallest, text->style().size);
  for (Label* text : texts) {
    TextStyle style = text->style();
    style.size = smallest;
    text->restyle(style);
  }
}

std::string wrap(App& app, std::string_view text, const TextStyle& style, float width) {
  std::string out, line;
  for (std::size_t i = 0; i < text.size();) {
    while (i < text.size() && std::isspace(static_cast<unsigned char>(text[i]))) ++i;
    std::size_t end = i;
    while (end < text.size() && !std::isspace(static_cast<unsigned char>(text[end]))) ++end;
    if (end == i) break;
    const std::string word(text.substr(i, end - i));
    i = end;
    if (measure(app, word, style).x > width) {
      if (!line.empty()) out += line + '\n';
      const std::vector<std::string> cut = cutIntoLines(app, word, style, width);
      for (std::size_t k = 0; k + 1 < cut.size(); ++k) out += cut[k] + '\n';
      line = cut.back();
      continue;
    }
    const std::string longer = line.empty() ? word : line + ' ' + word;
    if (line.empty() || measure(app, longer, style).x <= width) {
      line = longer;
    } else {
      out += line + '\n';
      line = word;
    }
  }
  return out + line;
}

float fittingSize(App& app, std::string_view text, TextStyle style, Vec box, float smallest) {
  style.width = 0;
  const auto words = [](std::string_view all) {
    std::istringstream stream{std::string(all)};
    return std::distance(std::istream_iterator<std::string>(stream), {});
  };
  for (; style.size > smallest; style.size -= 1) {
    const std::string lines = wrap(app, text, style, box.x);
    const Vec size = measure(app, lines, style);
    const float air = measure(app, "A", style).y - style.size;  // a line is higher than its letter size
    // If wrap() has cut a word, `lines` has more words than `text`.
    if (size.x <= box.x && size.y - air <= box.y && words(lines) == words(text)) break;
  }
  return style.size;
}

}
