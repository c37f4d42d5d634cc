#include "engine/atlas.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <utility>

#include "engine/decoded_image.h"

namespace engine {

constexpr int PAGE_WIDTH = 2048, PAGE_HEIGHT = 512;  // pixels

// The length of a side in a smaller copy. Copy 0 has the full size, each next copy half the size.
static int shrunk(float length, int copy) {
  int pixels = int(length);
  for (; copy > 0; --copy) pixels = (pixels + 1) / 2;
  return pixels;
}

int Texture::copyFor(Vec shown) const {
  const float seen = std::max(shown.x / size.x, shown.y / size.y);
  return std::min(seen > 0.52f ? 0 : seen > 0.26f ? 1 : 2, usefulCopies - 1);
}

// Where a copy lies in its page, with its border.
static int leftOf(const Rect& uv) { return int(uv.left * PAGE_WIDTH) - 1; }
static int topOf(const Rect& uv) { return int(uv.top * PAGE_HEIGHT) - 1; }

Texture::~Texture() {
  if (atlas) atlas->remove(*this);
}

bool Atlas::Page::place(int w, int h, int& x, int& y) {
  std::size_t best = 0;
  y = PAGE_HEIGHT;
  for (std::size_t i = 0; i < skyline.size() && skyline[i].x + w <= PAGE_WIDTH; ++i) {
    int top = 0;
    for (std::size_t k = i; k < skyline.size() && skyline[k].x < skyline[i].x + w; ++k)
      top = std::max(top, skyline[k].y);
    if (top + h > PAGE_HEIGHT || top >= y) continue;
    best = i;
    y = top;
  }
  if (y == PAGE_HEIGHT) return false;
  const auto first = skyline.begin() + std::ptrdiff_t(best);
  x = first->x;
  auto end = first;
  int next = 0;  // where the free room begins to the right of the picture
  while (end != skyline.end() && end->x <= x + w) next = (end++)->y;
  skyline.insert(skyline.erase(first, end), {{x, y + h}, {x + w, next}});
  return true;
}

bool Atlas::Page::place(Texture& t) {
  const auto before = skyline;
  float scale = 1;
  for (int copy = 0; copy < t.copies; ++copy, scale /= 2) {
    int x, y;
    // Without a border of one pixel around each copy, smoothing would mix in the neighbours.
    if (!place(shrunk(t.size.x, copy) + 2, shrunk(t.size.y, copy) + 2, x, y)) {
      skyline = before;
      return false;
    }
    t.uv[std::size_t(copy)] = {float(x + 1) / PAGE_WIDTH, float(y + 1) / PAGE_HEIGHT,
                               t.size.x * scale / PAGE_WIDTH, t.size.y * scale / PAGE_HEIGHT};
  }
  t.id = texture;
  return true;
}

void Atlas::place(Texture& texture) {
  inPages.insert(&texture);
  if (std::ranges::any_of(pages, [&](Page& page) { return page.place(texture); })) return;
  pages.push_back({screen.texture(PAGE_WIDTH, PAGE_HEIGHT, nullptr), {{0, 0}}});
  pages.back().place(texture);
}

void Atlas::put(Texture& texture, Pixels pixels, Vec shown, Source source) {
  // Larger pictures get a texture of their own, because a few of them would fill a page.
  constexpr std::size_t LARGEST_IN_PAGE = 3 << 18;  // bytes
  constexpr int LARGEST_COPIED = 1024;              // pixels; pictures with a longer side have no copies
  remove(texture);
  const int w = pixels.width, h = pixels.height;
  const std::size_t bytes = pixels.data.size() * 4;
  texture.atlas = this;
  texture.size = {float(w), float(h)};
  texture.copies = texture.usefulCopies = 1;
  if (w > PAGE_WIDTH - 2 || h > PAGE_HEIGHT - 2 || bytes >= LARGEST_IN_PAGE) {
    texture.id = screen.texture(w, h, pixels.data.data());
    texture.uv[0] = {0, 0, 1, 1};
    ownBytes += bytes;
    return;
  }
  if (source != code && std::max(w, h) <= LARGEST_COPIED)
    while (texture.usefulCopies < 3 && shrunk(float(std::min(w, h)), texture.usefulCopies - 1) >= 16)
      ++texture.usefulCopies;
  texture.copies = texture.copyFor(shown) + 1;
  place(texture);
  for (int copy = 0; copy < texture.copies; ++copy) {
    if (copy > 0) pixels = halved(pixels);
    const std::size_t width = std::size_t(pixels.width) + 2;
    std::vector<std::uint32_t> bordered(width * (std::size_t(pixels.height) + 2));
    const int border = source == sheet ? 0 : 1;
    for (int row = 1 - border; row < pixels.height + 1 + border; ++row) {
      const std::uint32_t* in =
          &pixels.data[std::size_t(std::clamp(row - 1, 0, pixels.height - 1)) * std::size_t(pixels.width)];
      std::uint32_t* out = &bordered[std::size_t(row) * width];
      std::copy_n(in, pixels.width, out + 1);
      if (!border) continue;
      out[0] = in[0];
      out[pixels.width + 1] = in[pixels.width - 1];
    }
    const Rect& uv = texture.uv[std::size_t(copy)];
    screen.update(texture.id, leftOf(uv), topOf(uv), pixels.width + 2, pixels.height + 2, bordered.data());
  }
}

void Atlas::remove(Texture& texture) {
  const unsigned id = std::exchange(texture.id, 0);
  if (!id || inPages.erase(&texture)) return;  // its place in a page stays empty until pack()
  screen.releaseTexture(id);
  ownBytes -= std::size_t(texture.size.x) * std::size_t(texture.size.y) * 4;
}

std::size_t Atlas::bytes() const { return ownBytes + pages.size() * PAGE_WIDTH * PAGE_HEIGHT * 4; }

bool Atlas::pack() {
  std::map<unsigned, float> used;  // the part of each page that its pictures take
  for (const Texture* t : inPages)
    for (int i = 0; i < t->copies; ++i)
      used[t->id] +=
          float((shrunk(t->size.x, i) + 2) * (shrunk(t->size.y, i) + 2)) / (PAGE_WIDTH * PAGE_HEIGHT);
  // Empties only as many pages as it takes to save the most, the emptiest first. Moving all pictures would take
  // longer than a frame.
  std::ranges::stable_sort(pages, {}, [&used](const Page& page) { return used[page.texture]; });
  constexpr float GAPS = 1.2f;  // pages are never quite full
  float needed = 0;             // number of new pages
  std::ptrdiff_t emptied = 0, saved = 0;
  for (std::ptrdiff_t count = 1; count <= std::ssize(pages); ++count) {
    needed += used[pages[std::size_t(count) - 1].texture];
    if (const auto fewer = count - std::ptrdiff_t(std::ceil(needed * GAPS)); fewer > saved)
      emptied = count, saved = fewer;
  }
  if (!saved) return false;

  const std::vector<Page> old(pages.begin(), pages.begin() + emptied);
  pages.erase(pages.begin(), pages.begin() + emptied);
  std::vector<Texture*> textures;
  std::ranges::copy_if(inPages, std::back_inserter(textures), [&old](const Texture* t) {
    return std::ranges::find(old, t->id, &Page::texture) != old.end();
  });
  std::ranges::sort(textures, std::greater{}, [](const Texture* t) {
    return std::tuple(t->size.y, t->id, t->uv[0].top, t->uv[0].left);
  });
  for (Texture* t : textures) {
    const unsigned from = t->id;
    const auto before = t->uv;
    place(*t);
    for (std::size_t i = 0; i < std::size_t(t->copies); ++i)
      if (!screen.copy(from, leftOf(before[i]), topOf(before[i]), shrunk(t->size.x, int(i)) + 2,
                       shrunk(t->size.y, int(i)) + 2, t->id, leftOf(t->uv[i]), topOf(t->uv[i]))) {
        remove(*t);  // the picture is loaded again when it is next drawn
        break;
      }
  }
  for (const Page& page : old) screen.releaseTexture(page.texture);
  return true;
}

}
