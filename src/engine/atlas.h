// A texture atlas: small pictures share textures (pages), so that a screen full of different pictures needs
// few draw calls. Only the engine's own sources include this.
#pragma once
#include <unordered_set>

#include "engine/screen.h"

namespace engine {

struct Texture {  // a picture on the graphics card, until it is destroyed
  Texture() = default;
  Texture(const Texture&) = delete;
  ~Texture();
  // Returns the copy to draw if the picture covers `shown` pixels of the screen (0 is the full size, 1 half,
  // 2 a quarter). A smaller copy would look blurred.
  int copyFor(Vec shown) const;

  unsigned id = 0;  // 0: not on the graphics card
  Vec size;         // in pixels
  // Mipmaps: copies of half and quarter size. Without them, a picture that is shown much smaller than it is
  // would flicker.
  std::array<Rect, 3> uv;            // where the full size and the copies are in the texture, 0 to 1
  int copies = 1, usefulCopies = 1;  // number of sizes now and at most; 1: only the full size
  class Atlas* atlas = nullptr;
};

class Atlas {
 public:
  explicit Atlas(Screen& screen) : screen(screen) {}
  // Where the pixels come from. A frame of a sheet gets a transparent border, others one that repeats their
  // edge. Letters and blurred screens, which are made by code, get no smaller copies.
  enum Source { file, sheet, code };
  // Puts the pixels on the graphics card, instead of the old ones. `shown` as for Texture::copyFor().
  void put(Texture&, Pixels, Vec shown, Source);
  void remove(Texture&);
  bool pack();                // moves pictures to fewer pages; false: they need as many as now
  std::size_t bytes() const;  // of all textures

 private:
  struct Page {  // filled by skyline bin packing
    unsigned texture;
    struct Step {
      int x, y;  // it ends where the next one begins
    };
    std::vector<Step> skyline;
    bool place(int w, int h, int& x, int& y);
    bool place(Texture&);  // places the full size and the copies: all of them or none
  };
  void place(Texture&);
  Screen& screen;
  std::vector<Page> pages;
  std::unordered_set<Texture*> inPages;
  std::size_t ownBytes = 0;  // of textures outside the pages
};

}
