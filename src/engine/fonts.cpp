/*
 * Turns letters into glyphs with sizes in logical units and images that are drawn on demand. Fonts
 * keeps one Font for each name and pixel size and supplies the font files, and a Font opens its
 * faces through Fonts::read(). Font::glyph() measures a letter when it is first asked for, falls
 * back to another font or an empty box, and leaves a function that draws the pixels later.
 */
#include "engine/fonts.h"

#include <algorithm>
#include <cmath>

#include "engine/app_internals.h"
#include "engine/files.h"

namespace engine {

namespace {
// Drops folders and adds the usual ending: "ui/Bold" becomes "Bold.ttf" in assets/fonts.
std::filesystem::path fontFile(App& app, std::string name) {
  if (const auto slash = name.rfind('/'); slash != std::string::npos) name.erase(0, slash + 1);
  if (name.find('.') == std::string::npos) name += ".ttf";
  return app.ports().folders.resources / "assets/fonts" / name;
}

// Cuts the letter out of its surface and sets left and top to the corner of the cut, border
// included. When drawing fails, both stay as they were.
Pixels drawLetter(TTF_Font* face, char32_t letter, int& left, int& top) {
  SDL_Surface* drawn = TTF_RenderGlyph32_Blended(face, letter, {255, 255, 255, 255});
  if (!drawn) return {};
  // Coordinates outside the surface count as transparent, since the border added below reaches one
  // pixel beyond it. The pitch is in bytes, hence the char pointer.
  const auto alpha = [&](int x, int y) -> std::uint32_t {
    if (x < 0 || y < 0 || x >= drawn->w || y >= drawn->h) return 0;
    return reinterpret_cast<const std::uint32_t*>(static_cast<const char*>(drawn->pixels) +
                                                  y * drawn->pitch)[x] >>
           24;
  };
  // The box starts inside out, so that the first visible pixel sets all its sides. If there is
  // none in a 10 x 10 surface, left becomes 9 and right 1, and the result is empty.
  left = drawn->w, top = drawn->h;
  int right = 0, bottom = 0;
  for (int y = 0; y < drawn->h; ++y)
    for (int x = 0; x < drawn->w; ++x)
      if (alpha(x, y)) {
        left = std::min(left, x), right = std::max(right, x + 1);
        top = std::min(top, y), bottom = std::max(bottom, y + 1);
      }
  // A transparent border keeps the edges of rotated letters smooth.
  --left;
  --top;
  ++right;
  ++bottom;
  Pixels pixels{std::max(0, right - left), std::max(0, bottom - top), {}};
  // The product copies alpha into all four bytes: 0x80 becomes 0x80808080, which is white
  // premultiplied by its alpha.
  for (int y = top; y < bottom; ++y)
    for (int x = left; x < right; ++x) pixels.data.push_back(alpha(x, y) * 0x01010101u);
  SDL_FreeSurface(drawn);
  return pixels;
}
}

// open() uses app and pixels, so these members must be declared before own. If even the usual font
// fails, own stays null, and the height is estimated from the pixel size.
Font::Font(App& app, const std::string& file, int pixels, float pixelsPerUnit)
    : app(app), pixels(pixels), pixelsPerUnit(pixelsPerUnit), own(open(file)) {
  replaced = !own;
  if (replaced) own = open(USUAL_FONT);
  height = own ? float(TTF_FontHeight(own)) / pixelsPerUnit : float(pixels) * 1.2f / pixelsPerUnit;
  lineSkip = own ? float(TTF_FontLineSkip(own)) / pixelsPerUnit : height;
}

Font::~Font() {
  if (own) TTF_CloseFont(own);
  for (const auto& [file, face] : others)
    if (face) TTF_CloseFont(face);
}

TTF_Font* Font::open(const std::string& file) const {
  // The 1 lets SDL_ttf close the stream together with the face, or at once on failure.
  TTF_Font* face = TTF_OpenFontRW(app.internals().fonts->read(fontFile(app, file)), 1, pixels);
  if (face) TTF_SetFontHinting(face, TTF_HINTING_LIGHT);
  return face;
}

TTF_Font* Font::faceFor(char32_t letter) {
  if (!own || TTF_GlyphIsProvided32(own, letter)) return own;
  const char* file = fontWith(letter);
  if (!file) return nullptr;
  // A file that failed to open stays in the map as null, so it isn't tried again for the next
  // letter.
  const auto [other, isFirst] = others.try_emplace(file);
  if (isFirst) other->second = open(file);
  return other->second && TTF_GlyphIsProvided32(other->second, letter) ? other->second : nullptr;
}

float Font::kerning(char32_t before, char32_t letter) const {
  return own ? float(TTF_GetFontKerningSizeGlyphs32(own, before, letter)) / pixelsPerUnit : 0;
}

const Glyph& Font::glyph(char32_t letter) {
  const auto [found, fresh] = glyphs.try_emplace(letter);
  Glyph& glyph = found->second;
  if (!fresh) return glyph;
  TTF_Font* face = faceFor(letter);
  if (!face) {  // draws an empty box for letters that no font has
    // A height of 20 pixels gives a box 12 high and 6 wide, with an advance of 9.
    const int h = int(height * pixelsPerUnit * 0.6f), w = h / 2;
    glyph.advance = float(w + 3) / pixelsPerUnit;
    // Control characters, the zero-width space and the byte order mark show no box; this also
    // discards the advance just set.
    if (letter < ' ' || letter == 0x200b || letter == 0xfeff) return glyph = {};
    glyph.offset = Vec{1, height * pixelsPerUnit * 0.2f} * (1 / pixelsPerUnit);
    glyph.size = Vec{float(w), float(h)} * (1 / pixelsPerUnit);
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
    glyph.advance = float(advance) / pixelsPerUnit;
    // A blank such as the space keeps its advance but gets no image.
    if (maxX <= minX || maxY <= minY) return glyph;
    const Pixels pixels = drawLetter(face, letter, left, top);
    if (pixels.data.empty()) return glyph;
    const int line = TTF_FontAscent(own) - TTF_FontAscent(face);  // all fonts share one base line
    // A negative minX means that the letter reaches left of the pen, and its surface starts there.
    // With minX -2 and left -1, the image begins 3 pixels before the pen.
    glyph.offset = Vec{float(left + std::min(minX, 0)), float(top + line)} * (1 / pixelsPerUnit);
    glyph.size = Vec{float(pixels.width), float(pixels.height)} * (1 / pixelsPerUnit);
    glyph.image = std::make_shared<Image>();
    // The function holds the bare face pointer, so it must not run after ~Font() has closed the
    // face.
    glyph.image->make = [face, letter] {
      int x, y;
      return drawLetter(face, letter, x, y);
    };
  }
  return glyph;
}

Fonts::Fonts(App& app) : pixelsPerUnit(app.pictures.internals().pixelsPerUnit), app(app) { TTF_Init(); }
Fonts::~Fonts() {
  // Faces must be closed before TTF_Quit(), so no Font may be held elsewhere by then.
  fonts.clear();
  TTF_Quit();
}

// Files up to 256 KiB are read once and shared by all sizes. The stream doesn't copy the bytes, so
// the entry must stay unchanged while a face uses it. Larger or unreadable files leave the entry
// empty and are opened from disk each time.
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
  // Sizes that round to the same pixel count share a Font: at 2 pixels per unit, 16 and 16.1 both
  // give 32.
  const int pixels = std::clamp(int(std::lround(size * pixelsPerUnit)), 4, 400);
  auto& font = fonts[{name, pixels}];
  if (font) return font;
  const std::string file = name.empty() ? std::string(USUAL_FONT) : name;
  // The entry made above is still null and doesn't count, so a missing font is logged for its
  // first size only.
  const bool first = std::none_of(fonts.begin(), fonts.end(),
                                  [&](const auto& f) { return f.first.first == name && f.second; });
  font = std::make_shared<Font>(app, file, pixels, pixelsPerUnit);
  if (font->replaced && first) app.log("Failed to read font: " + file, Level::error);
  return font;
}

}
