// Fonts and text layout. Each letter is a picture in the texture atlas. Only the engine and its
// tests include this.
#pragma once
#include <SDL_ttf.h>

#include <cmath>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/pictures_internals.h"

namespace engine {

struct Glyph {
  std::shared_ptr<Image> image;  // none: invisible, like a space
  Vec offset, size;              // in units; the picture is drawn at Layout::Letter::at + `offset`
  float advance = 0;
};

class Font {  // a font file at one size
 public:
  Font(App&, const std::string& file, int pixels, float pixelsPerUnit);
  ~Font();
  const Glyph& glyph(char32_t);
  float kerning(char32_t before, char32_t letter) const;
  Vec snapToPixels(Vec units) const {  // letters would blur between two pixels
    return {std::round(units.x * pixelsPerUnit) / pixelsPerUnit,
            std::round(units.y * pixelsPerUnit) / pixelsPerUnit};
  }
  float height = 0, lineSkip = 0;  // in units, not in pixels
  bool replaced = false;           // the font's file is missing or broken, so USUAL_FONT is used instead

 private:
  TTF_Font* open(const std::string& file) const;
  TTF_Font* faceFor(char32_t);
  App& app;
  int pixels;
  float pixelsPerUnit;
  TTF_Font* own = nullptr;
  // Fallback fonts, opened for the first letter that needs them.
  std::map<std::string_view, TTF_Font*> others;
  std::unordered_map<char32_t, Glyph> glyphs;
};

struct Layout {  // a text, ready to be drawn
  struct Letter {
    const Glyph* glyph;
    Vec at;
    char32_t code;
    Colour colour;
  };
  struct Line {
    std::size_t first, end;  // indexes of letters
    float width;
  };
  std::shared_ptr<Font> font;
  std::vector<Letter> letters;
  std::vector<Line> lines;
  float lineSkip = 0;  // distance from one line to the next
  bool cutsWord = false;
  std::vector<float> carets;  // x before each letter of a one-line text, and after the last
  Vec size;

  // The same text in letters of another size, for texts in scaled groups and resized windows: scaled
  // pictures of letters would blur.
  struct {
    float scale = 0;
    std::shared_ptr<Font> font;
    std::vector<Letter> letters;  // their positions are already multiplied by `scale`
  } sharp;
  float lastScale = 1;  // scale at which the text was drawn last
};

class Fonts {
 public:
  explicit Fonts(App&);
  ~Fonts();
  std::shared_ptr<Layout> layOut(std::string_view text, const TextStyle&);
  const std::vector<Layout::Letter>& sharpen(Layout&, const TextStyle&, float scale);
  // Opens a font file. Small files stay in memory, because each font size opens the file again.
  SDL_RWops* read(const std::filesystem::path&);

  // Of the window's first size. All texts are laid out for it, so that they keep their places when the player
  // resizes the window. Then sharpen() makes other letters for them.
  const float pixelsPerUnit;

 private:
  std::shared_ptr<Font> font(const std::string& name, float size);
  App& app;
  std::map<std::string, std::string> files;
  std::map<std::pair<std::string, int>, std::shared_ptr<Font>> fonts;
};

constexpr const char* USUAL_FONT = "corvessa";
const char* fontWith(char32_t letter);  // the name of a font that has this letter; nullptr: none

}
