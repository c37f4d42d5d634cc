#include <SDL_image.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <fstream>
#include <nlohmann/json.hpp>

#include "engine/files.h"
#include "engine/images.h"
#include "engine/loop.h"
#include "engine/renderer.h"

namespace engine {

namespace {
constexpr int PAGE_WIDTH = 2048, PAGE_HEIGHT = 1024;  // of a shared texture, in pixels
// Bytes of a background, which gets one, too: a few fill a page that is hard to empty again.
constexpr std::size_t BACKGROUND = 3 << 18;
constexpr int LARGEST_COPIED = 1024;  // larger ones are backgrounds and never drawn small
// Bytes of textures from which unused ones are given up when a scene goes.
constexpr std::size_t ENOUGH = std::size_t(48) << 20;
// Bytes that are decoded before somebody draws them. A sheet that isn't ready appears some frames late, any
// other picture would hold up its frame.
constexpr std::size_t AHEAD = std::size_t(48) << 20, SHEETS_AHEAD = std::size_t(12) << 20;
constexpr std::string_view ROOT = "assets/images/";

std::string plainName(std::string_view name) {
  if (name.starts_with(ROOT)) name.remove_prefix(ROOT.size());
  if (name.ends_with(".png") && !name.starts_with('/')) name.remove_suffix(4);
  return std::string(name);
}

// Half the size in both directions: a picture made for dense screens, on a plain one. Looks better than
// leaving the shrinking to the graphics card and takes a quarter of the memory.
Pixels halved(const Pixels& full) {
  Pixels half{(full.width + 1) / 2, (full.height + 1) / 2, {}};
  half.data.resize(std::size_t(half.width) * std::size_t(half.height));
  for (int y = 0; y < half.height; ++y) {
    const std::uint32_t* above = &full.data[std::size_t(2 * y) * std::size_t(full.width)];
    const std::uint32_t* below = 2 * y + 1 < full.height ? above + full.width : above;
    std::uint32_t* out = &half.data[std::size_t(y) * std::size_t(half.width)];
    for (int x = 0; x < half.width; ++x) {
      const int left = 2 * x, right = std::min(left + 1, full.width - 1);
      std::uint32_t even = 0x00020002, odd = 0x00020002;  // two bytes at a time, rounded
      for (std::uint32_t p : {above[left], above[right], below[left], below[right]}) {
        even += p & 0x00ff00ff;
        odd += p >> 8 & 0x00ff00ff;
      }
      out[x] = (even >> 2 & 0x00ff00ff) | (odd << 6 & 0xff00ff00);
    }
  }
  return half;
}

// Without a branch, so that the compiler takes several points at a time.
void premultiply(const std::uint32_t* in, std::uint32_t* out, int count) {
  for (int i = 0; i < count; ++i) {
    const std::uint32_t a = in[i] >> 24;
    std::uint32_t even = (in[i] & 0x00ff00ff) * a + 0x00800080, odd = (in[i] >> 8 & 0xff) * a + 0x80;
    even = (even + (even >> 8 & 0x00ff00ff)) >> 8 & 0x00ff00ff;  // divided by 255 and rounded
    odd = (odd + (odd >> 8)) & 0xff00;
    out[i] = even | odd | a << 24;
  }
}

Pixels decodeFile(const std::string& file) {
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
  for (int y = 0; y < loaded->h; ++y)
    premultiply(
        reinterpret_cast<const std::uint32_t*>(static_cast<const char*>(loaded->pixels) + y * loaded->pitch),
        &pixels.data[std::size_t(y) * width], loaded->w);
  SDL_FreeSurface(loaded);
  return pixels;
}

// Width and height of a PNG stand at a fixed place.
Vec pngSize(const std::filesystem::path& file) {
  std::ifstream in(file, std::ios::binary);
  unsigned char head[24];
  if (!in.read(reinterpret_cast<char*>(head), 24) || std::memcmp(head + 1, "PNG", 3) != 0) return {};
  const auto number = [&](int at) {
    return float(head[at] << 24 | head[at + 1] << 16 | head[at + 2] << 8 | head[at + 3]);
  };
  return {number(16), number(20)};
}

// An eighth of the size, and each point the mean of those around it: stretched again it shows no edges.
Pixels blurred(Pixels pixels) {
  for (int i = 0; i < 3; ++i) pixels = halved(pixels);
  constexpr int REACH = 2, PASSES = 2;
  const auto smear = [&](int count, int length, std::size_t next, std::size_t step) {
    std::vector<std::uint32_t> line(static_cast<std::size_t>(length));
    for (int n = 0; n < count; ++n) {
      std::uint32_t* start = &pixels.data[std::size_t(n) * next];
      for (int i = 0; i < length; ++i) line[std::size_t(i)] = start[std::size_t(i) * step];
      for (int i = 0; i < length; ++i) {
        std::uint32_t sum[4] = {};
        for (int k = i - REACH; k <= i + REACH; ++k)
          for (int part = 0; part < 4; ++part)
            sum[part] += line[std::size_t(std::clamp(k, 0, length - 1))] >> (8 * part) & 255;
        std::uint32_t& out = start[std::size_t(i) * step] = 0;
        for (int part = 0; part < 4; ++part) out |= sum[part] / (2 * REACH + 1) << (8 * part);
      }
    }
  };
  const std::size_t width = std::size_t(pixels.width);
  for (int pass = 0; pass < PASSES; ++pass) {
    smear(pixels.height, pixels.width, width, 1);
    smear(pixels.width, pixels.height, 1, width);
  }
  return pixels;
}

Pixels placeholder() {  // bright squares that nobody overlooks
  Pixels p{16, 16, {}};
  for (int i = 0; i < 256; ++i) p.data.push_back((i / 8 + i / 128) % 2 ? 0xffff00ff : 0xff00ffff);
  return p;
}
}

// Sizes of the picture and its copies.
static int shrunk(int length, int copy) {
  for (; copy > 0; --copy) length = (length + 1) / 2;
  return length;
}

bool Atlas::place(int w, int h, Place& at) {
  std::size_t best = skyline.size();
  int bestTop = height + 1;
  for (std::size_t i = 0; i < skyline.size(); ++i) {
    if (skyline[i].x + w > width) break;
    int top = 0;
    for (std::size_t k = i; k < skyline.size() && skyline[k].x < skyline[i].x + w; ++k)
      top = std::max(top, skyline[k].y);
    if (top + h <= height && top < bestTop) best = i, bestTop = top;
  }
  if (best == skyline.size()) return false;
  at = {skyline[best].x, bestTop};
  const int right = at.x + w;
  std::size_t end = best;
  while (end < skyline.size() && skyline[end].x + skyline[end].width <= right) ++end;
  if (end < skyline.size()) {
    skyline[end].width -= std::max(0, right - skyline[end].x);
    skyline[end].x = std::max(skyline[end].x, right);
  }
  skyline.erase(skyline.begin() + std::ptrdiff_t(best), skyline.begin() + std::ptrdiff_t(end));
  skyline.insert(skyline.begin() + std::ptrdiff_t(best), {at.x, bestTop + h, w});
  return true;
}

// Around each a border of one pixel repeats its edge: smoothing must not mix in the neighbours.
bool Atlas::place(int w, int h, int copies, std::vector<Place>& places) {
  const auto before = skyline;
  places.clear();
  for (int i = 0; i < copies; ++i) {
    if (place(shrunk(w, i) + 2, shrunk(h, i) + 2, places.emplace_back())) continue;
    skyline = before;
    return false;
  }
  return true;
}

float Pictures::Inner::density() const { return app.ports().screen.pixels().y / app.stage().height; }

std::filesystem::path Pictures::Inner::path(std::string_view name) const {
  if (name.starts_with('/')) return name;
  std::string file(name);
  if (!name.ends_with(".jpg")) file += ".png";
  const auto shipped = app.ports().folders.resources / ROOT / file;
  const auto other = replaced.empty() ? replaced.end() : replaced.find(flatName(std::string(name)));
  if (other == replaced.end()) return shipped;
  std::error_code error;
  const auto brought = std::filesystem::last_write_time(shipped, error);
  return !error && brought > std::filesystem::last_write_time(other->second, error) ? shipped : other->second;
}

void Pictures::Inner::find(Image& image) {
  image.file = path(image.name);
  const auto found = listed.find(image.name);
  if (found != listed.end()) image.size = found->second;
  image.missing = !std::filesystem::exists(image.file);
  image.awaited = image.missing && app.pictures.missing && app.pictures.missing(image.name);
  if (image.missing && !image.awaited) {
    app.log("Failed to find image: " + image.name, Level::error);
  } else if (!image.missing && found == listed.end()) {
    image.size = pngSize(image.file);
    if (!image.size.x) {  // no PNG: only decoding tells
      const Pixels pixels = decodeFile(image.file.string());
      image.size = {float(pixels.width), float(pixels.height)};
    }
  }
  if (!image.size.x) image.size = {64, 64};
  const float pixels = image.size.x * image.size.y * density() * density();
  const Vec stored = image.framed ? pngSize(image.file) : Vec{};  // some are kept small
  image.bytes = std::size_t(stored.x ? std::min(pixels, stored.x * stored.y) : pixels) * 4;
}

std::shared_ptr<Image> Pictures::Inner::get(std::string_view given) {
  const std::string name = plainName(given);
  auto& image = images[name];
  if (image) return image;
  image = std::make_shared<Image>();
  image->name = name;
  image->framed = framed.contains(name);
  find(*image);
  if (!app.ports().screen.blind() && !decode(*image)) waiting.push_back(image);
  return image;
}

void Decoding::run() {
  if (begun.test_and_set()) return;
  Pixels pixels = decodeFile(file.string());
  for (float dense = float(pixels.width) / size.x; dense >= 1.9f * density && pixels.width > 8; dense /= 2)
    pixels = halved(pixels);
  promise.set_value(std::move(pixels));
}

std::shared_ptr<Decoding> Pictures::Inner::makeJob(const Image& image) const {
  auto job = std::make_shared<Decoding>();
  job->file = image.file;
  job->size = image.size;
  job->density = density();
  job->expected = image.bytes;
  return job;
}

void Pictures::Inner::start(Image& image) {
  const auto job = image.decoding = makeJob(image);
  decoding[image.framed] += job->expected;
  workers.add([job] { job->run(); });
}

bool Pictures::Inner::decode(Image& image, bool now) {
  if (image.missing || image.make || image.texture || image.decoding) return true;
  const std::size_t ahead = decoding[image.framed];
  if (!now && ahead > 0 && ahead + image.bytes > (image.framed ? SHEETS_AHEAD : AHEAD)) return false;
  start(image);
  return true;
}

void Pictures::Inner::step() {
  std::erase_if(waiting, [this](const auto& one) {
    const auto image = one.lock();
    return !image || decode(*image);
  });
}

bool Pictures::Inner::ready(Image& image) {
  if (image.texture || image.missing || image.make || app.ports().screen.patient()) return true;
  decode(image, true);
  return image.decoding->result.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

// Frames of a sheet lie so close together that only the first smaller copy keeps them apart.
int Image::copyFor(Vec shown, bool isPart) const {
  const float seen = std::max(shown.x / stored.x, shown.y / stored.y);
  return std::min(seen > 0.52f ? 0 : seen > 0.26f || isPart ? 1 : 2, most - 1);
}

void Pictures::Inner::shrink(Image& image, Vec shown, bool isPart, bool isKept) {
  constexpr int MANY = 60;  // a window that closes grows small, too
  if (!isKept && !app.ports().screen.patient()) {
    if (++image.smallShows < MANY) return;
    if (!image.decoding) return start(image);
    if (image.decoding->result.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
  }
  release(image);
  load(image, shown, isPart);
}

void Pictures::Inner::load(Image& image, Vec shown, bool isPart) {
  if (image.make) return store(image, image.make(), shown, isPart);
  Pixels pixels;
  if (!image.missing) {
    auto job = std::exchange(image.decoding, nullptr);
    if (job)
      decoding[image.framed] -= job->expected;
    else
      job = makeJob(image);
    job->run();
    pixels = job->result.get();
  }
  if (const auto brought = replaced.find(flatName(image.name));
      pixels.data.empty() && brought != replaced.end() && image.file == brought->second) {
    app.log("A damaged picture was brought: " + image.file.string(), Level::warning);
    replaced.erase(brought);
    find(image);
    return load(image, shown, isPart);
  }
  if (pixels.data.empty()) {
    if (!image.missing) app.log("Failed to read image: " + image.name, Level::error);
    image.missing = true;
    pixels = image.awaited ? Pixels{1, 1, {0}} : placeholder();
  }
  store(image, std::move(pixels), shown, isPart);
}

void Pictures::Inner::store(Image& image, Pixels pixels, Vec shown, bool isPart) {
  Screen& screen = app.ports().screen;
  const int w = pixels.width, h = pixels.height;
  image.stored = {float(w), float(h)};
  image.copies = image.most = 1;
  image.bytes = std::size_t(w) * std::size_t(h) * 4;
  const bool isBackground = image.bytes >= BACKGROUND && !image.framed;
  if (w > PAGE_WIDTH - 2 || h > PAGE_HEIGHT - 2 || isBackground) {
    image.texture = screen.texture(w, h, pixels.data.data());
    image.uv[0] = {0, 0, 1, 1};
    image.page = -1;
    ownBytes += image.bytes;
    return;
  }
  if (!image.make && std::max(w, h) <= LARGEST_COPIED)
    while (image.most < 3 && std::min(shrunk(w, image.most - 1), shrunk(h, image.most - 1)) >= 16)
      ++image.most;
  image.copies = image.copyFor(shown, isPart) + 1;
  const auto places = put(image);
  for (std::size_t i = 0; i < places.size(); ++i) {
    if (i > 0) pixels = halved(pixels);
    const std::size_t width = std::size_t(pixels.width) + 2;
    std::vector<std::uint32_t> bordered(width * (std::size_t(pixels.height) + 2));
    for (int row = 0; row < pixels.height + 2; ++row) {
      const std::uint32_t* in =
          &pixels.data[std::size_t(std::clamp(row - 1, 0, pixels.height - 1)) * std::size_t(pixels.width)];
      std::uint32_t* out = &bordered[std::size_t(row) * width];
      out[0] = in[0];
      std::copy_n(in, pixels.width, out + 1);
      out[pixels.width + 1] = in[pixels.width - 1];
    }
    screen.update(image.texture, places[i].x, places[i].y, pixels.width + 2, pixels.height + 2,
                  bordered.data());
  }
}

std::vector<Atlas::Place> Pictures::Inner::put(Image& image) {
  const int w = int(image.stored.x), h = int(image.stored.y);
  std::vector<Atlas::Place> places;
  std::size_t page = 0;
  while (page < pages.size() && !(pages[page] && pages[page]->place(w, h, image.copies, places))) ++page;
  if (page == pages.size()) {
    page = std::size_t(std::find(pages.begin(), pages.end(), nullptr) - pages.begin());
    if (page == pages.size()) pages.emplace_back();
    pages[page] = std::make_unique<Atlas>(PAGE_WIDTH, PAGE_HEIGHT);
    pages[page]->texture = app.ports().screen.texture(PAGE_WIDTH, PAGE_HEIGHT, nullptr);
    pages[page]->place(w, h, image.copies, places);
  }
  float size = 1;
  for (std::size_t i = 0; i < places.size(); ++i, size /= 2)
    image.uv[i] = {float(places[i].x + 1) / PAGE_WIDTH, float(places[i].y + 1) / PAGE_HEIGHT,
                   float(w) * size / PAGE_WIDTH, float(h) * size / PAGE_HEIGHT};
  image.texture = pages[page]->texture;
  image.page = int(page);
  return places;
}

void Pictures::Inner::release(Image& image) {
  if (image.texture && image.page < 0) app.ports().screen.release(image.texture), ownBytes -= image.bytes;
  image.texture = 0;
  image.page = -1;
}

void Pictures::Inner::forget(Image& image) {
  const auto job = std::exchange(image.decoding, nullptr);
  if (!job) return;
  decoding[image.framed] -= job->expected;
  job->begun.test_and_set();  // a worker needn't begin any more
}

std::size_t Pictures::Inner::bytes() const {
  const std::size_t page = std::size_t(PAGE_WIDTH) * PAGE_HEIGHT * 4;
  return ownBytes + page * std::size_t(std::ranges::count_if(pages, [](const auto& p) { return bool(p); }));
}

void Pictures::Inner::trim() {
  if (!std::exchange(roomIsWanted, false) && bytes() < ENOUGH) return;
  std::erase_if(images, [&](auto& entry) {
    if (entry.second.use_count() > 1) return false;
    forget(*entry.second);
    release(*entry.second);
    return true;
  });
  pack();
}

void Pictures::Inner::pack() {
  std::vector<Image*> kept;
  float needed = 0;  // pages
  for (auto& [name, image] : images) {
    if (image->page < 0) continue;
    kept.push_back(image.get());
    for (int i = 0; i < image->copies; ++i)
      needed += float(shrunk(int(image->stored.x), i) + 2) * float(shrunk(int(image->stored.y), i) + 2) /
                (PAGE_WIDTH * PAGE_HEIGHT);
  }
  const auto count = std::ranges::count_if(pages, [](const auto& page) { return bool(page); });
  constexpr float GAPS = 1.2f;  // a page is never quite full
  if (std::ceil(needed * GAPS) >= float(count)) return;

  std::ranges::sort(kept, std::greater{}, [](const Image* image) { return image->stored.y; });
  Screen& screen = app.ports().screen;
  const auto old = std::exchange(pages, {});
  for (Image* image : kept) {
    const unsigned from = image->texture;
    const auto before = image->uv;
    const auto places = put(*image);
    for (std::size_t i = 0; i < places.size(); ++i) {
      const int copy = int(i), x = int(std::lround(before[i].left * PAGE_WIDTH)) - 1,
                y = int(std::lround(before[i].top * PAGE_HEIGHT)) - 1;
      if (screen.copy(from, x, y, shrunk(int(image->stored.x), copy) + 2,
                      shrunk(int(image->stored.y), copy) + 2, image->texture, places[i].x, places[i].y))
        continue;
      release(*image);  // it comes back from its file
      break;
    }
  }
  for (const auto& page : old)
    if (page) screen.release(page->texture);
  ++generation;
}

void Pictures::tidy() {
  inner->roomIsWanted = true;
  inner->app.internals().tidy = true;
}

Pictures::Pictures(App& app) : inner(std::make_unique<Inner>(app)) {
  std::error_code error;
  for (const auto& entry :
       std::filesystem::directory_iterator(app.ports().folders.resources / "assets/lists", error)) {
    if (entry.path().extension() != ".csv") continue;
    std::ifstream in(entry.path());
    for (std::string line; std::getline(in, line);) {
      const auto second = line.rfind(','), first = line.rfind(',', second - 1);
      if (second == std::string::npos || first == std::string::npos) continue;
      const Vec size{std::strtof(&line[first + 1], nullptr), std::strtof(&line[second + 1], nullptr)};
      if (size.x > 0 && size.y > 0) inner->listed[line.substr(0, first)] = size;
    }
  }
}
Pictures::~Pictures() = default;

bool Pictures::exists(std::string_view file) const {
  const std::string name = plainName(file);
  const auto known = inner->images.find(name);
  return known != inner->images.end() ? !known->second->missing : std::filesystem::exists(inner->path(name));
}

Vec Pictures::size(std::string_view file) const {
  const auto image = exists(file) ? inner->get(file) : nullptr;
  return image ? image->size : Vec{};
}

std::size_t Pictures::bytes() const { return inner->bytes(); }

void Pictures::replace(std::string_view given, std::filesystem::path file) {
  const std::string name = flatName(plainName(given));
  inner->replaced[name] = std::move(file);
  for (auto& [known, image] : inner->images) {
    if (flatName(known) != name || image->make) continue;
    inner->forget(*image);
    inner->release(*image);
    inner->find(*image);
    ++inner->generation;
    if (!inner->app.ports().screen.blind() && !inner->decode(*image)) inner->waiting.push_back(image);
  }
}

std::shared_ptr<const Sheet> Pictures::sheet(std::string_view given) {
  const std::string name = plainName(given);
  auto& kept = inner->sheets[name];
  if (kept) return kept;
  auto sheet = std::make_shared<Sheet>();
  const auto file = inner->app.ports().folders.find(std::string(ROOT) + name + ".json");
  try {
    const auto text = readFile(file);
    if (!text) throw std::runtime_error("missing");
    const auto json = nlohmann::json::parse(*text);
    sheet->picture = json.value("picture", name);
    if (!exists(sheet->picture) && exists(name + "-sheet")) sheet->picture = name + "-sheet";
    sheet->size = {json.at("width"), json.at("height")};
    for (const auto& f : json.at("frames")) {
      const std::vector<float> n = f;
      if (n.size() != 4 && n.size() != 8) throw std::runtime_error("a frame has neither 4 nor 8 numbers");
      const Rect stored{n[0], n[1], n[2], n[3]};
      if (n.size() == 4)
        sheet->frames.push_back({stored, {}, {n[2], n[3]}});
      else
        sheet->frames.push_back({stored, {n[4], n[5]}, {n[6], n[7]}});
    }
    int number = 0;
    for (const auto& n : json.value("names", nlohmann::json::array())) sheet->names[n] = ++number;
  } catch (const std::exception& e) {
    inner->app.log("Failed to read sheet: " + name + ": " + e.what(), Level::error);
    *sheet = {name, {64, 64}, {}, {}};
  }
  if (sheet->frames.empty()) sheet->frames.push_back({{0, 0, sheet->size.x, sheet->size.y}, {}, sheet->size});
  // Its natural size is the sheet's, whatever the file's density.
  inner->listed.try_emplace(plainName(sheet->picture), sheet->size);
  inner->framed.insert(plainName(sheet->picture));
  kept = std::move(sheet);
  return kept;
}

void Pictures::blurScreen(Owner& owner, std::function<void(const std::string&)> taken) {
  inner->app.ports().screen.capture(
      [this, whose = Ref<Owner>(owner), taken = std::move(taken)](Pixels screen) mutable {
        if (!whose) return;
        auto image = std::make_shared<Image>();
        image->name = "blurred screen " + std::to_string(++inner->captures);
        image->size = {inner->app.stage().width, inner->app.stage().height};
        image->make = [soft = blurred(std::move(screen))] { return soft; };
        inner->images[image->name] = image;
        // This frame is being drawn; the next one may change the tree. Until then the picture is held.
        whose->after(0, [image, taken = std::move(taken)] { taken(image->name); });
      });
}

int Sheet::find(std::string_view name) const {
  const auto found = names.find(std::string(name));
  return found == names.end() ? 0 : found->second;
}

}
