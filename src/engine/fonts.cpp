#include "engine/fonts.h"

#include <fribidi.h>

#include <algorithm>
#include <cmath>

#include "engine/files.h"
#include "engine/loop.h"
#include "engine/utf8.h"

namespace engine {

namespace {
std::filesystem::path fontFile(App& app, std::string name) {
  if (const auto slash = name.rfind('/'); slash != std::string::npos) name.erase(0, slash + 1);
  if (name.find('.') == std::string::npos) name += ".ttf";
  return app.ports().folders.resources / "assets/fonts" / name;
}

Pixels drawLetter(TTF_Font* face, char32_t letter, int& left, int& top) {
  SDL_Surface* drawn = TTF_RenderGlyph32_Blended(face, letter, {255, 255, 255, 255});
  if (!drawn) return {};
  const auto alpha = [&](int x, int y) -> std::uint32_t {
    if (x < 0 || y < 0 || x >= drawn->w || y >= drawn->h) return 0;
    return reinterpret_cast<const std::uint32_t*>(static_cast<const char*>(drawn->pixels) +
                                                  y * drawn->pitch)[x] >>
           24;
  };
  left = drawn->w, top = drawn->h;
  int right = 0, bottom = 0;
  for (int y = 0; y < drawn->h; ++y)
    for (int x = 0; x < drawn->w; ++x)
      if (alpha(x, y)) {
        left = std::min(left, x), right = std::max(right, x + 1);
        top = std::min(top, y), bottom = std::max(bottom, y + 1);
      }
  --left, --top, ++right, ++bottom;  // a clear border keeps the edges of turned letters smooth
  Pixels pixels{std::max(0, right - left), std::max(0, bottom - top), {}};
  for (int y = top; y < bottom; ++y)
    for (int x = left; x < right; ++x) pixels.data.push_back(alpha(x, y) * 0x01010101u);
  SDL_FreeSurface(drawn);
  return pixels;
}
}

Font::Font(App& app, const std::string& file, int pixels, float density)
    : app(app), name(file), pixels(pixels), density(density), own(open(file)) {
  replaced = !own;
  if (replaced) own = open(USUAL_FONT);
  height = own ? float(TTF_FontHeight(own)) / density : float(pixels) * 1.2f / density;
  lineSkip = own ? float(TTF_FontLineSkip(own)) / density : height;
}

Font::~Font() {
  if (own) TTF_CloseFont(own);
  for (const auto& [file, face] : others)
    if (face) TTF_CloseFont(face);
}

TTF_Font* Font::open(const std::string& file) const {
  TTF_Font* face = TTF_OpenFontRW(app.internals().fonts->read(fontFile(app, file)), 1, pixels);
  if (face) TTF_SetFontHinting(face, TTF_HINTING_LIGHT);
  return face;
}

TTF_Font* Font::faceFor(char32_t letter) {
  if (!own || TTF_GlyphIsProvided32(own, letter)) return own;
  const char* file = fontWith(letter);
  if (!file) return nullptr;
  const auto [other, isFirst] = others.try_emplace(file);
  if (isFirst) other->second = open(file);
  return other->second && TTF_GlyphIsProvided32(other->second, letter) ? other->second : nullptr;
}

float Font::kerning(char32_t before, char32_t letter) const {
  return own ? float(TTF_GetFontKerningSizeGlyphs32(own, before, letter)) / density : 0;
}

const Glyph& Font::glyph(char32_t letter) {
  const auto [found, fresh] = glyphs.try_emplace(letter);
  Glyph& glyph = found->second;
  if (!fresh) return glyph;
  TTF_Font* face = faceFor(letter);
  if (!face) {  // an empty frame stands for what no font has
    const int h = int(height * density * 0.6f), w = h / 2;
    glyph.advance = float(w + 3) / density;
    if (letter < ' ' || letter == 0x200b || letter == 0xfeff) return glyph = {};
    glyph.offset = Vec{1, height * density * 0.2f} * (1 / density);
    glyph.size = Vec{float(w), float(h)} * (1 / density);
    glyph.image = std::make_shared<Image>();
    glyph.image->make = [w, h] {
      Pixels frame{w, h, std::vector<std::uint32_t>(std::size_t(w * h))};
      for (int i = 0; i < w * h; ++i)
        if (i < w || i >= w * (h - 1) || i % w == 0 || i % w == w - 1)
          frame.data[std::size_t(i)] = 0xffffffff;
      return frame;
    };
  } else {
    int minX = 0, maxX = 0, minY = 0, maxY = 0, advance = 0, left = 0, top = 0;
    TTF_GlyphMetrics32(face, letter, &minX, &maxX, &minY, &maxY, &advance);
    glyph.advance = float(advance) / density;
    if (maxX <= minX || maxY <= minY) return glyph;
    const Pixels pixels = drawLetter(face, letter, left, top);
    if (pixels.data.empty()) return glyph;
    const int line = TTF_FontAscent(own) - TTF_FontAscent(face);  // one base line
    glyph.offset = Vec{float(left + std::min(minX, 0)), float(top + line)} * (1 / density);
    glyph.size = Vec{float(pixels.width), float(pixels.height)} * (1 / density);
    glyph.image = std::make_shared<Image>();
    glyph.image->make = [face, letter] {
      int x, y;
      return drawLetter(face, letter, x, y);
    };
  }
  // Known to the pictures, so that it is made anew when its texture is given up.
  app.pictures.internals().images[name + ':' + std::to_string(reinterpret_cast<std::uintptr_t>(this)) + ':' +
                                  std::to_string(letter)] = glyph.image;
  return glyph;
}

Fonts::Fonts(App& app) : app(app) { TTF_Init(); }
Fonts::~Fonts() {
  fonts.clear();
  TTF_Quit();
}

SDL_RWops* Fonts::read(const std::filesystem::path& file) {
  constexpr std::uintmax_t SMALL = 256 << 10;
  const auto [found, isFirst] = files.try_emplace(file.string());
  std::string& bytes = found->second;
  std::error_code error;
  if (isFirst && std::filesystem::file_size(file, error) <= SMALL) bytes = readFile(file).value_or("");
  return bytes.empty() ? SDL_RWFromFile(file.c_str(), "rb")
                       : SDL_RWFromConstMem(bytes.data(), int(bytes.size()));
}

std::shared_ptr<Font> Fonts::font(const std::string& name, float size) {
  const float density = app.pictures.internals().density();
  const int pixels = std::clamp(int(std::lround(size * density)), 4, 400);
  auto& font = fonts[{name, pixels}];
  if (font) return font;
  const std::string file = name.empty() ? std::string(USUAL_FONT) : name;
  const bool first = std::none_of(fonts.begin(), fonts.end(),
                                  [&](const auto& f) { return f.first.first == name && f.second; });
  font = std::make_shared<Font>(app, file, pixels, density);
  if (font->replaced && first) app.log("Failed to read font: " + file, Level::error);
  return font;
}

namespace {

// Chinese and Japanese put no spaces between words: a line may end before any of their letters.
bool isIdeograph(char32_t letter) {
  return (letter >= 0x3041 && letter <= 0x30ff) || (letter >= 0x3105 && letter <= 0x3129) ||
         (letter >= 0x4e00 && letter <= 0x9fff);
}

bool runsToTheLeft(char32_t letter) {
  return (letter >= 0x590 && letter < 0x900) || (letter >= 0xfb1d && letter < 0xfe00) ||
         (letter >= 0xfe70 && letter < 0xfeff);
}

// Arabic joins its letters and runs from right to left, with numbers and foreign words in it the other way.
// The letters of each line change into their joined forms and into the order in which they are seen.
void joinAndTurn(Layout& layout) {
  std::vector<FriBidiChar> codes, seen(layout.letters.size());
  for (const auto& letter : layout.letters) codes.push_back(letter.code);
  const auto count = FriBidiStrIndex(codes.size());
  std::vector<FriBidiCharType> types(codes.size());
  fribidi_get_bidi_types(codes.data(), count, types.data());
  FriBidiParType direction = fribidi_get_par_direction(types.data(), count);

  std::vector<FriBidiStrIndex> places(codes.size());
  std::vector<FriBidiLevel> levels(codes.size());
  for (auto& line : layout.lines) {
    std::size_t end = line.end;
    if (layout.lines.size() > 1)  // a space at the end of a broken line would come to its beginning
      while (end > line.first && codes[end - 1] == ' ') --end;
    const std::size_t first = line.first;
    if (first == end || !fribidi_log2vis(&codes[first], FriBidiStrIndex(end - first), &direction,
                                         &seen[first], &places[first], nullptr, &levels[first]))
      continue;
    float pen = 0;
    for (std::size_t i = first; i < end; ++i) {
      if (i > first) pen += layout.font->kerning(seen[i - 1], seen[i]);
      const Glyph& glyph = layout.font->glyph(seen[i]);
      layout.letters[i] = {&glyph, {pen, 0}, seen[i]};
      pen += glyph.advance;
    }
    line.width = pen;
  }
  if (layout.lines.size() > 1 || codes.empty()) return;
  const auto edge = [&](std::size_t i, bool after) {
    const auto& letter = layout.letters[std::size_t(places[i])];
    return letter.at.x + (after == (levels[i] % 2 == 0) ? letter.glyph->advance : 0);
  };
  for (std::size_t i = 0; i < codes.size(); ++i) layout.carets[i] = edge(i, false);
  layout.carets.back() = edge(codes.size() - 1, true);
}

}

std::shared_ptr<Layout> Fonts::layOut(std::string_view text, const TextStyle& style) {
  auto layout = std::make_shared<Layout>();
  layout->font = font(style.font, style.size);
  Font& font = *layout->font;
  const float skip = style.lineHeight > 0 ? style.lineHeight * style.size : font.lineSkip;

  auto& lines = layout->lines;
  // Letters; `wordStart`: after the last place where the line may break.
  std::size_t lineStart = 0, wordStart = 0;
  float pen = 0, widthBeforeWord = 0;
  char32_t before = 0;
  bool isTurned = false;
  const auto endLine = [&](std::size_t end, float width) {
    lines.push_back({lineStart, end, width});
    lineStart = wordStart = end;
    widthBeforeWord = 0;
    before = 0;
  };
  for (std::size_t i = 0; i < text.size();) {
    const char32_t letter = nextLetter(text, i);
    if (letter == '\n') {
      endLine(layout->letters.size(), pen);
      pen = 0;
      continue;
    }
    if (letter == '\r') continue;
    const Glyph& glyph = font.glyph(letter);
    if (before) pen += font.kerning(before, letter);
    isTurned |= runsToTheLeft(letter);
    if (isIdeograph(letter)) {
      if (before != ' ') widthBeforeWord = pen;
      wordStart = layout->letters.size();
    }
    if (style.width > 0 && pen + glyph.advance > style.width && letter != ' ' &&
        layout->letters.size() > lineStart) {
      if (wordStart > lineStart) {  // the word goes to the next line as a whole
        const float shift = wordStart < layout->letters.size() ? layout->letters[wordStart].at.x : pen;
        const std::size_t word = wordStart;
        endLine(word, widthBeforeWord);
        for (std::size_t k = word; k < layout->letters.size(); ++k) layout->letters[k].at.x -= shift;
        pen -= shift;
      } else {
        endLine(layout->letters.size(), pen);
        pen = 0;
      }
    }
    layout->carets.push_back(pen);
    layout->letters.push_back({&glyph, {pen, 0}, letter});
    if (letter == ' ') widthBeforeWord = wordStart == layout->letters.size() - 1 ? widthBeforeWord : pen;
    pen += glyph.advance;
    if (letter == ' ' || letter == '-' || letter == 0x2013) {
      wordStart = layout->letters.size();
      if (letter != ' ') widthBeforeWord = pen;
    }
    before = letter;
  }
  layout->carets.push_back(pen);
  endLine(layout->letters.size(), pen);
  if (isTurned) joinAndTurn(*layout);

  float widest = 0;
  for (const auto& line : lines) widest = std::max(widest, line.width);
  layout->size = {style.width > 0 ? style.width : widest, font.height + skip * float(lines.size() - 1)};
  for (std::size_t i = 0; i < lines.size(); ++i) {
    const float room = layout->size.x - lines[i].width;
    const Vec shift{style.align == Align::left    ? 0
                    : style.align == Align::right ? room
                                                  : room / 2,
                    skip * float(i)};
    for (std::size_t k = lines[i].first; k < lines[i].end; ++k)
      layout->letters[k].at = layout->letters[k].at + font.whole(shift);
  }
  return layout;
}

const std::vector<Layout::Letter>& Fonts::sharpen(Layout& layout, const TextStyle& style, float scale) {
  auto& sharp = layout.sharp;
  if (sharp.scale == scale) return sharp.letters;
  sharp.scale = scale;
  sharp.font = font(style.font, style.size * scale);
  sharp.letters = layout.letters;
  const float middle = (layout.font->height * scale - sharp.font->height) / 2;
  for (const auto& line : layout.lines) {  // keeps its words; how wide they are changes a little
    float pen = 0;
    char32_t before = 0;
    for (std::size_t i = line.first; i < line.end; ++i) {
      auto& letter = sharp.letters[i];
      letter.glyph = &sharp.font->glyph(letter.code);
      if (before) pen += sharp.font->kerning(before, letter.code);
      letter.at.x = pen;
      pen += letter.glyph->advance;
      before = letter.code;
    }
    if (line.first == line.end) continue;
    const float room = line.width * scale - pen;
    const Vec start = layout.letters[line.first].at * scale + Vec{style.align == Align::left    ? 0
                                                                  : style.align == Align::right ? room
                                                                                                : room / 2,
                                                                  middle};
    for (std::size_t i = line.first; i < line.end; ++i)
      sharp.letters[i].at = sharp.font->whole(start) + Vec{sharp.letters[i].at.x, 0};
  }
  return sharp.letters;
}

}
