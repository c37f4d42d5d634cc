#include "kit/text.h"

#include <algorithm>
#include <cctype>

#include "kit/motion.h"

namespace kit {

using namespace engine;

static TextStyle shadowed(TextStyle style) {
  if (!style.shadow) style.shadow = Colour{0, 0, 0, 1};
  if (style.shadow->a == 0) style.shadow.reset();
  return style;
}

TextShadow::TextShadow(Parent parent, std::string text, TextStyle style)
    : Text(parent, std::move(text), shadowed(style)), size(style.size) {
  anchor.x = style.align == Align::left ? 0 : style.align == Align::right ? 1 : 0.5f;
}

void TextShadow::setText(std::string text, TextAnimation animation) {
  if (text != get()) {
    set(std::move(text));
    shrink();
  }
  animate(animation);
}
void TextShadow::setText(std::int64_t number, TextAnimation animation) {
  setText(std::to_string(number), animation);
}

void TextShadow::animate(TextAnimation animation) {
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
      xScale = 0.1f, alpha = 0;
      to({.xScale = 1, .alpha = 1}, {250, 0, ease::inQuart});
      break;
    case TextAnimation::fadein:
      alpha = 0;
      to({.alpha = 1}, {250, 0, ease::inQuart});
      break;
  }
}

void TextShadow::setColor(Colour text) { look.tint = text; }

void TextShadow::fit(float width) {
  limit = width;
  shrink();
}
void TextShadow::shrink() {
  TextStyle now = style();
  if (now.size != size) {
    now.size = size;
    restyle(now);
  }
  if (limit > 0 && width > limit) {
    now.size = size * limit / width;
    restyle(now);
  }
}

// --- rich text

namespace {

// Colour marks become words of their own, and what stood close to them stays close.
constexpr char COLOUR = '\x01';

std::string prepared(std::string_view text) {
  std::string out;
  const auto isGap = [](char c) { return c == ' ' || c == '\n' || c == '\t' || c == '\r'; };
  for (std::size_t i = 0; i < text.size(); i++) {
    if (text[i] == '\n') {
      out += " ##N ";
    } else if (text[i] == '\t' || text[i] == '\r') {
      out += ' ';
    } else if (text[i] == '@') {
      const bool isGlued = i > 0 && !isGap(text[i - 1]);
      std::size_t end = i;
      while (end < text.size() && text[end] == '@') end++;
      out += ' ';
      out.append(end - i, COLOUR);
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
    : Group(parent), style(std::move(style)) {
  setText(text, values);
}

float RichText::height() const {
  return float(lineCount) * (style.lineHeight > 0 ? style.lineHeight : style.size * 1.1f);
}

void RichText::setText(std::string_view text, std::span<const core::Placeholder> values) {
  clear();
  const float pitch = style.lineHeight > 0 ? style.lineHeight : style.size * 1.1f;
  const TextStyle plain{
      .font = style.font, .size = style.size, .shadow = style.shadow, .shadowShift = style.shadowShift};
  const float blank = measure(app(), "a a", plain).x - measure(app(), "aa", plain).x;

  struct Line {
    std::vector<TextShadow*> words;
    float start, room, width = 0;
  };
  std::vector<Line> lines;
  const auto open = [&] {
    const float top = float(lines.size()) * pitch;
    const float taken = style.gap.y > top ? std::min(style.gap.x, style.width) : 0;
    lines.push_back({{}, style.gapRight ? 0 : taken, style.width - taken});
  };
  open();
  int group = 0;
  bool isGlued = true;  // nothing lies before the first word
  for (const core::Word& word : core::richText(prepared(text), values)) {
    if (word.kind == core::Word::lineBreak) {
      open();
      isGlued = true;
    } else if (word.kind == core::Word::pullBack) {
      isGlued = true;
    } else if (word.text.starts_with(COLOUR)) {
      group = group ? 0 : int(word.text.size());
    } else if (!word.text.empty()) {
      TextStyle look = plain;
      look.align = Align::left;
      look.colour = group > 1                                         ? style.highlight2
                    : group == 1 || word.kind == core::Word::replaced ? style.highlight
                                                                      : style.colour;
      auto& drawn = add<TextShadow>(word.text, look);
      float before = isGlued || lines.back().words.empty() ? 0 : blank;
      if (lines.back().width + before + drawn.width > lines.back().room && !lines.back().words.empty()) {
        open();
        before = 0;
      }
      Line& line = lines.back();
      drawn.x = line.width + before;
      line.width += before + drawn.width;
      line.words.push_back(&drawn);
      isGlued = false;
    }
  }
  lineCount = count() == 0 ? 0 : int(lines.size());
  longest = 0;
  for (std::size_t i = 0; i < lines.size(); i++) {
    const Line& line = lines[i];
    longest = std::max(longest, line.width);
    const float rest = line.room - line.width;
    const float shift = style.align == Align::left ? 0 : style.align == Align::right ? rest : rest / 2;
    for (TextShadow* word : line.words) {
      word->x += line.start + shift - style.width / 2;
      word->y = (float(i) + 0.5f) * pitch - height() / 2;
    }
  }
}

void RichText::setColor(Colour text, std::string_view pattern) {
  std::vector<std::string_view> pieces;
  for (std::size_t i = 0; i < pattern.size();) {
    const std::size_t end = std::min(pattern.find_first_of(" \n\t", i), pattern.size());
    if (end > i) pieces.push_back(pattern.substr(i, end - i));
    i = end + 1;
  }
  for (int i = 0; i < count(); i++) {
    auto& word = static_cast<TextShadow&>(child(i));
    const bool isMeant = pieces.empty()
                             ? pattern.empty()
                             : std::any_of(pieces.begin(), pieces.end(), [&](std::string_view piece) {
                                 return word.get().find(piece) != std::string::npos;
                               });
    if (!isMeant) continue;
    TextStyle look = word.style();
    look.colour = text;
    word.restyle(look);
  }
}

// --- plain text in a box

std::string wrap(App& app, std::string_view text, const TextStyle& style, float width) {
  std::string out, line;
  for (std::size_t i = 0; i < text.size();) {
    while (i < text.size() && std::isspace(static_cast<unsigned char>(text[i]))) i++;
    std::size_t end = i;
    while (end < text.size() && !std::isspace(static_cast<unsigned char>(text[end]))) end++;
    if (end == i) break;
    const std::string word(text.substr(i, end - i));
    i = end;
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
  for (; style.size > smallest; style.size -= 1) {
    const Vec size = measure(app, wrap(app, text, style, box.x), style);
    const float air = measure(app, "A", style).y - style.size;  // above and below the letters
    if (size.x <= box.x && size.y - air <= box.y) break;
  }
  return style.size;
}

}
