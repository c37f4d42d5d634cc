/*
 * Decodes picture files into pixels whose colours are already multiplied by their alpha, and makes
 * smaller or blurred versions of them. The DecodedImage constructor first tries readPalette() and
 * falls back on readPlain() for files without a usable palette. Sheets with a palette stay packed
 * as runs of palette indices, which saves memory, and everything else is kept as full pixels in
 * `plain`. part() cuts out a rectangle from either form and tells them apart by whether `plain` is
 * empty.
 */
#include "engine/decoded_image.h"

#include <SDL_image.h>
#include <png.h>

#include <algorithm>
#include <cstring>
#include <utility>

namespace engine {

namespace {

// Without branches, so that the compiler can vectorise it.
void premultiply(const std::uint32_t* in, std::uint32_t* out, int count) {
  // Alpha is the top byte. `even` handles two channels at once, as 255 * 255 + 128 plus the
  // correction stays below 65536 and can't spill into the upper one. For channel 200 and alpha
  // 128, 25600 + 128 = 25728, plus 25728 >> 8 = 100 gives 25828, and >> 8 gives 100. `in` and
  // `out` may be the same array.
  for (int i = 0; i < count; ++i) {
    const std::uint32_t a = in[i] >> 24;
    std::uint32_t even = (in[i] & 0x00ff00ff) * a + 0x00800080, odd = (in[i] >> 8 & 0xff) * a + 0x80;
    even = (even + (even >> 8 & 0x00ff00ff)) >> 8 & 0x00ff00ff;  // divided by 255 and rounded
    odd = (odd + (odd >> 8)) & 0xff00;
    out[i] = even | odd | a << 24;
  }
}

Pixels readPlain(const std::string& file) {
  SDL_Surface* loaded = IMG_Load(file.c_str());
  if (!loaded) return {};
  if (loaded->format->format != SDL_PIXELFORMAT_RGBA32) {
    SDL_Surface* plain = SDL_ConvertSurfaceFormat(loaded, SDL_PIXELFORMAT_RGBA32, 0);
    SDL_FreeSurface(loaded);
    if (!plain) return {};
    loaded = plain;
  }
  Pixels pixels{loaded->w, loaded->h, {}};
  const std::size_t width = std::size_t(loaded->w);
  pixels.data.resize(width * std::size_t(loaded->h));
  // Goes row by row, because a surface may have padding after each row (`pitch`).
  for (int y = 0; y < loaded->h; ++y)
    premultiply(
        reinterpret_cast<const std::uint32_t*>(static_cast<const char*>(loaded->pixels) + y * loaded->pitch),
        &pixels.data[std::size_t(y) * width], loaded->w);
  SDL_FreeSurface(loaded);
  return pixels;
}

// The head of a run in `runs`: `empty` transparent pixels to skip, then `full` pixels, whose
// palette indices follow as one byte each.
struct Run {
  std::uint16_t empty, full;
};
constexpr int LONGEST = 0xffff;        // greatest width; wider pictures are read without their palette
constexpr std::size_t MOST = 1 << 26;  // most pixels; larger pictures are read without their palette

}

// Averages blocks of 2 by 2 pixels. Odd sides are rounded up and the last column or row counts
// twice, so 5 becomes 3. Atlas reserves room with the same rounding, so the two must agree.
Pixels halved(const Pixels& full) {
  Pixels half{(full.width + 1) / 2, (full.height + 1) / 2, {}};
  half.data.resize(std::size_t(half.width) * std::size_t(half.height));
  for (int y = 0; y < half.height; ++y) {
    const std::uint32_t* above = &full.data[std::size_t(2 * y) * std::size_t(full.width)];
    const std::uint32_t* below = 2 * y + 1 < full.height ? above + full.width : above;
    std::uint32_t* out = &half.data[std::size_t(y) * std::size_t(half.width)];
    for (int x = 0; x < half.width; ++x) {
      const int left = 2 * x, right = std::min(left + 1, full.width - 1);
      std::uint32_t even = 0x00020002, odd = 0x00020002;  // each sums two channels; the 2 rounds the average
      for (std::uint32_t p : {above[left], above[right], below[left], below[right]}) {
        // Four channels of 255 plus 2 make 1022, which fits into the 16 bits that each channel has
        // here.
        even += p & 0x00ff00ff;
        odd += p >> 8 & 0x00ff00ff;
      }
      out[x] = (even >> 2 & 0x00ff00ff) | (odd << 6 & 0xff00ff00);
    }
  }
  return half;
}

// Returns a picture of an eighth of the size, which makes the blur cheap and wide. Each pass
// averages 5 pixels in one direction; two passes per direction weight the neighbours about 1 2 3 4
// 5 4 3 2 1, softer than a single box.
Pixels blurred(Pixels pixels) {
  for (int i = 0; i < 3; ++i) pixels = halved(pixels);
  constexpr int REACH = 2;
  const int width = pixels.width, height = pixels.height;
  for (const auto& [right, down] : {std::pair{1, 0}, {0, 1}, {1, 0}, {0, 1}}) {
    const auto sharp = std::exchange(pixels.data, {});
    for (int y = 0; y < height; ++y)
      for (int x = 0; x < width; ++x) {
        std::uint32_t sum[4] = {};
        for (int k = -REACH; k <= REACH; ++k) {
          // Beyond the edge, the outermost pixel is repeated, so the borders don't darken.
          const int row = std::clamp(y + k * down, 0, height - 1);
          const auto pixel = sharp[std::size_t(row * width + std::clamp(x + k * right, 0, width - 1))];
          for (int part = 0; part < 4; ++part) sum[part] += pixel >> (8 * part) & 255;
        }
        for (std::uint32_t& part : sum) part /= 2 * REACH + 1;
        pixels.data.push_back(sum[0] | sum[1] << 8 | sum[2] << 16 | sum[3] << 24);
      }
  }
  return pixels;
}

DecodedImage::DecodedImage(const std::string& file, bool isSheet) {
  if (readPalette(file, isSheet)) return;
  plain = readPlain(file);
  width = plain.width, height = plain.height;
}

bool DecodedImage::readPalette(const std::string& file, bool isSheet) {
  png_image png{};
  png.version = PNG_IMAGE_VERSION;
  if (!png_image_begin_read_from_file(&png, file.c_str())) return false;
  // Dividing avoids an overflow of width * height. At a width of 4096, up to 16384 rows pass.
  if (!(png.format & PNG_FORMAT_FLAG_COLORMAP) || png.width > LONGEST || png.height > MOST / png.width) {
    png_image_free(&png);
    return false;
  }
  png.format = PNG_FORMAT_RGBA_COLORMAP;
  std::vector<std::uint8_t> points(PNG_IMAGE_SIZE(png));
  // With all 256 entries, any index byte is valid; entries that the file doesn't define stay 0.
  palette.resize(256);
  // On failure, libpng has already freed `png`.
  if (!png_image_finish_read(&png, nullptr, points.data(), 0, palette.data())) return false;
  premultiply(palette.data(), palette.data(), int(palette.size()));

  width = int(png.width), height = int(png.height);
  if (!isSheet) {
    plain = {width, height, std::vector<std::uint32_t>(points.size())};
    std::ranges::transform(points, plain.data.begin(), [this](auto colour) { return palette[colour]; });
    return true;
  }
  // After premultiply(), a colour is 0 exactly if its alpha is 0.
  const auto isEmpty = [this](std::uint8_t colour) { return palette[colour] == 0; };
  // A gap of at most this many transparent pixels doesn't end a run, because a new run would save no bytes.
  constexpr std::ptrdiff_t GAP = sizeof(Run);
  runs.reserve(points.size() / 2);
  for (auto at = points.cbegin(); at != points.cend();) {
    // Rows differ in length once packed, so part() needs to know where each begins.
    rows.push_back(runs.size());
    const auto rowEnd = at + width;
    while (at != rowEnd) {
      const auto first = std::find_if_not(at, rowEnd, isEmpty);
      auto end = first;
      // `end` stays just behind the last visible pixel. For 3 empty, 2 visible, 6 empty and 1
      // visible pixels, this yields the runs {3, 2} and {6, 1}, 11 bytes in all. A row without
      // visible pixels becomes one run with `full` 0.
      for (auto gap = first; gap != rowEnd && gap - end <= GAP; ++gap)
        if (!isEmpty(*gap)) end = gap + 1;
      const Run run{std::uint16_t(first - at), std::uint16_t(end - first)};
      const auto* bytes = reinterpret_cast<const std::uint8_t*>(&run);
      runs.insert(runs.end(), bytes, bytes + sizeof run);
      runs.insert(runs.end(), first, end);
      at = end;
    }
  }
  runs.shrink_to_fit();
  return true;
}

// The rectangle has to lie within the picture. Pixels that no run covers keep their initial 0,
// which is transparent.
Pixels DecodedImage::part(int left, int top, int w, int h) const {
  Pixels part{w, h, std::vector<std::uint32_t>(std::size_t(w) * std::size_t(h))};
  for (int y = 0; y < h; ++y) {
    std::uint32_t* out = &part.data[std::size_t(y) * std::size_t(w)];
    if (!plain.data.empty()) {
      std::copy_n(&plain.data[std::size_t(top + y) * std::size_t(width) + std::size_t(left)], w, out);
      continue;
    }
    const std::uint8_t* in = &runs[rows[std::size_t(top + y)]];
    // `x` is relative to the left edge of the part, so runs before it have negative positions. In
    // the row {3, 2}, {6, 1} with `left` 4 and `w` 4, the first run starts at -1, so only its
    // second pixel is drawn, at 0.
    for (int x = -left; x < w;) {
      Run run;
      // Copied because a run can begin at any byte, not only at an aligned address.
      std::memcpy(&run, in, sizeof run);
      in += sizeof run;
      x += run.empty;
      for (int i = std::max(0, -x), end = std::min<int>(run.full, w - x); i < end; ++i)
        out[x + i] = palette[in[i]];
      in += run.full, x += run.full;
    }
  }
  return part;
}

}
