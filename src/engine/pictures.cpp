#include <algorithm>
#include <cmath>

#include "engine/app_internals.h"
#include "engine/images.h"

namespace engine {

namespace {
// Bytes. At the end of a scene, unused textures are kept while all textures together are smaller than this.
constexpr std::size_t ENOUGH = std::size_t(48) << 20;
// Bytes. Within a scene, unused textures are freed when all textures together have grown by more than this
// since the last trim(), and are larger than ENOUGH + GROWTH.
constexpr std::size_t GROWTH = std::size_t(16) << 20;
// Bytes that may be decoded in advance: SHEETS_AHEAD for sprite sheets, AHEAD for all other pictures. Sheets
// get less, because a late sheet only appears some frames later, but any other late picture delays its frame.
constexpr std::size_t AHEAD = std::size_t(48) << 20, SHEETS_AHEAD = std::size_t(12) << 20;
// How long a decoded sheet is kept: NEW_SHEET after the first request, KNOWN_SHEET after an object last
// showed it. Objects outside the screen count, too. Decoding a sheet again takes a frame or two.
constexpr Ms NEW_SHEET = 10'000, KNOWN_SHEET = 60'000;

// A blurred copy with an eighth of the width and height.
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

Pixels placeholder() {  // a bright pattern that is easy to notice
  Pixels p{16, 16, {}};
  for (int i = 0; i < 256; ++i) p.data.push_back((i / 8 + i / 128) % 2 ? 0xffff00ff : 0xff00ffff);
  return p;
}
}

void Pictures::Inner::find(Image& image) {
  image.file = files.find(image.name, image.file.isSheet);
  const Vec size = image.file.isSheet ? image.file.pixels : image.file.naturalSize * density;
  image.bytes = std::size_t(size.x * size.y * (image.file.isSheet ? 0.5f : 4));
}

std::shared_ptr<Image> Pictures::Inner::get(std::string_view given, bool isSheet) {
  const std::string name = PictureFiles::plainName(given);
  auto& image = images[isSheet ? name + " in frames" : name];
  if (image) return image;
  image = std::make_shared<Image>();
  image->name = name;
  image->file.isSheet = isSheet;
  image->wantedUntil = app.now() + NEW_SHEET;
  find(*image);
  if (!app.ports().screen.drawsNothing() && !decode(*image)) waiting.push_back(image);
  return image;
}

// How many times a picture is halved when it is loaded. `pixels`: its width in the file,
// `natural`: its width in units.
static int halvings(float pixels, float natural, float density) {
  int count = 0;
  for (; pixels / natural >= 1.9f * density && pixels > 8; pixels /= 2) ++count;
  return count;
}

Image& Pictures::Inner::frame(Image& picture, const Sheet& sheet, std::size_t index) {
  picture.wantedUntil = app.now() + KNOWN_SHEET;
  // Let a worker decode the sheet now, even if nothing of it is on the screen yet.
  if (!app.ports().screen.waitsForPictures()) decode(picture, true);
  picture.frames.resize(sheet.frames.size());
  auto& frame = picture.frames[index];
  if (frame) return *frame;
  frame = std::make_unique<Image>();
  frame->sheet = &picture;
  // The sheet may be scaled down later. `step` makes the cut begin and end at whole pixels even then.
  const int step = 1 << halvings(picture.file.pixels.x, picture.file.naturalSize.x, density);
  const auto cut = [step](float from, float length, float file, int& first, int& count) {
    constexpr float EXACT = 0.01f;
    const int end = std::max(1, int(file)), to = int(std::ceil((from + length) / float(step) - EXACT)) * step;
    first = std::clamp(int(from / float(step) + EXACT) * step, 0, end - 1);
    count = std::clamp(to, first + 1, end) - first;
  };
  const float x = picture.file.pixels.x / sheet.size.x, y = picture.file.pixels.y / sheet.size.y;
  const Rect& in = sheet.frames[index].stored;
  Image::Cut& c = frame->cut;
  cut(in.left * x, in.width * x, picture.file.pixels.x, c.left, c.width);
  cut(in.top * y, in.height * y, picture.file.pixels.y, c.top, c.height);
  frame->inner = {(in.left * x - float(c.left)) / float(c.width),
                  (in.top * y - float(c.top)) / float(c.height), in.width * x / float(c.width),
                  in.height * y / float(c.height)};
  return *frame;
}

void Decoding::run() {
  if (begun.test_and_set()) return;
  DecodedImage original(file.string(), framed);
  if (!framed && original.width) {
    Pixels pixels = std::move(original).whole();
    for (int i = halvings(float(pixels.width), size.x, density); i > 0; --i) pixels = halved(pixels);
    original = DecodedImage(std::move(pixels));
  }
  promise.set_value(std::move(original));
}

std::shared_ptr<Decoding> Pictures::Inner::makeJob(const Image& image) const {
  auto job = std::make_shared<Decoding>();
  job->file = image.file.path;
  job->size = image.file.naturalSize;
  job->density = density;
  job->framed = image.file.isSheet;
  job->expected = image.bytes;
  return job;
}

void Pictures::Inner::start(Image& image) {
  const auto job = image.decoding = makeJob(image);
  decoding[image.file.isSheet] += job->expected;
  workers.add([job] { job->run(); });
}

bool Pictures::Inner::decode(Image& image, bool now) {
  if (image.file.missing || image.make || image.texture.id || image.original.width || image.decoding)
    return true;
  const std::size_t ahead = decoding[image.file.isSheet];
  if (!now && ahead > 0 && ahead + image.bytes > (image.file.isSheet ? SHEETS_AHEAD : AHEAD)) return false;
  start(image);
  return true;
}

void Pictures::Inner::step() {
  const auto isOld = [now = app.now()](const Image& image) {
    return image.file.isSheet && image.wantedUntil < now;
  };
  std::erase_if(waiting, [&](const auto& one) {
    const auto image = one.lock();
    return !image || isOld(*image) || decode(*image);
  });
  if (app.internals().frame % 60) return;
  for (const auto& [name, image] : images)
    if (isOld(*image)) {
      forget(*image);
      drop(image->original);
    }
  // Drop pictures that were decoded but never drawn, if no object uses them any more. They would leave less
  // memory for decoding other pictures in advance.
  std::erase_if(images, [&](const auto& entry) {
    const auto& image = entry.second;
    if (image.use_count() > 1 || image->file.isSheet || image->texture.id || !image->decoding) return false;
    forget(*image);
    return true;
  });
  giveBack();
  if (atlas.bytes() > std::max(ENOUGH, trimmed) + GROWTH) app.pictures.tidy();
}

bool Pictures::Inner::ready(Image& image) {
  if (image.texture.id || image.original.width || image.file.missing || image.make ||
      app.ports().screen.waitsForPictures())
    return true;
  decode(image, true);
  return image.decoding->result.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

void Pictures::Inner::shrink(Image& image, Vec shown, bool isKept) {
  // A picture gets a smaller copy after it was drawn small this many times. Copies just for the moment in
  // which a window closes would cost too much.
  constexpr int MANY = 60;
  if (!isKept && !app.ports().screen.waitsForPictures()) {
    if (++image.smallShows < MANY) return;
    if (!image.sheet) {
      if (!image.decoding) return start(image);
      if (image.decoding->result.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
    }
  }
  load(image, shown);
}

DecodedImage Pictures::Inner::read(Image& image) {
  DecodedImage original;
  if (!image.file.missing) {
    auto job = std::exchange(image.decoding, nullptr);
    if (job)
      decoding[image.file.isSheet] -= job->expected;
    else
      job = makeJob(image);
    job->run();
    original = job->result.get();
  }
  if (const auto brought = files.replaced.find(flatName(image.name));
      !original.width && brought != files.replaced.end() && image.file.path == brought->second) {
    app.log("A damaged picture was brought: " + image.file.path.string(), Level::warning);
    files.replaced.erase(brought);
    find(image);
    return read(image);
  }
  if (original.width) return original;
  if (!image.file.missing) app.log("Failed to read image: " + image.name, Level::error);
  image.file.missing = true;
  return DecodedImage(image.file.awaited ? Pixels{1, 1, {0}} : placeholder());
}

void Pictures::Inner::load(Image& image, Vec shown) {
  if (image.make) return atlas.put(image.texture, image.make(), shown, Atlas::code);
  if (!image.sheet) return atlas.put(image.texture, read(image).whole(), shown, Atlas::file);
  Image& sheet = *image.sheet;
  if (!sheet.original.width) sheet.original = read(sheet);
  const auto [left, top, width, height] = image.cut;
  const bool isThere = left + width <= sheet.original.width && top + height <= sheet.original.height;
  Pixels pixels = isThere ? sheet.original.part(left, top, width, height) : sheet.original.part(0, 0, 1, 1);
  for (int i = halvings(sheet.file.pixels.x, sheet.file.naturalSize.x, density); i > 0; --i)
    pixels = halved(pixels);
  atlas.put(image.texture, std::move(pixels), shown, Atlas::sheet);
}

void Pictures::Inner::drop(DecodedImage& sheet) {
  if (sheet.width) unwanted.push_back(std::make_shared<DecodedImage>(std::exchange(sheet, {})));
}

// Freeing the sheets of a battle takes as long as a frame, so a worker does it.
void Pictures::Inner::giveBack() {
  if (!unwanted.empty()) workers.add([given = std::exchange(unwanted, {})]() mutable { given.clear(); });
}

void Pictures::Inner::forget(Image& image) {
  auto job = std::exchange(image.decoding, nullptr);
  if (!job) return;
  decoding[image.file.isSheet] -= job->expected;
  job->begun.test_and_set();  // marks the job as begun, so that a worker skips it
  unwanted.push_back(std::move(job));
}

void Pictures::Inner::trim() {
  if (!std::exchange(roomIsWanted, false) && atlas.bytes() < ENOUGH) return;
  std::erase_if(images, [&](auto& entry) {
    if (entry.second.use_count() > 1) return false;
    forget(*entry.second);
    drop(entry.second->original);
    return true;
  });
  if (atlas.pack()) ++generation;
  giveBack();
  trimmed = atlas.bytes();
}

void Pictures::tidy() {
  inner->roomIsWanted = true;
  inner->app.internals().tidy = true;
}

Pictures::Pictures(App& app) : inner(std::make_unique<Inner>(app)) {}
Pictures::~Pictures() = default;

bool Pictures::exists(std::string_view file) const {
  const std::string name = PictureFiles::plainName(file);
  const auto known = inner->images.find(name);
  return known != inner->images.end() ? !known->second->file.missing
                                      : std::filesystem::exists(inner->files.path(name));
}

Vec Pictures::size(std::string_view file) const {
  return exists(file) ? inner->get(file)->file.naturalSize : Vec{};
}

std::shared_ptr<const Sheet> Pictures::sheet(std::string_view name) {
  return inner->files.sheet(PictureFiles::plainName(name));
}

std::size_t Pictures::bytes() const { return inner->atlas.bytes(); }

void Pictures::replace(std::string_view given, std::filesystem::path file) {
  const std::string name = flatName(PictureFiles::plainName(given));
  inner->files.replaced[name] = std::move(file);
  for (auto& [known, image] : inner->images) {
    if (flatName(image->name) != name || image->make) continue;
    inner->forget(*image);
    inner->drop(image->original);
    inner->atlas.remove(image->texture);
    image->frames.clear();
    inner->find(*image);
    ++inner->generation;
    if (!inner->app.ports().screen.drawsNothing() && !inner->decode(*image)) inner->waiting.push_back(image);
  }
}

void Pictures::blurScreen(Owner& owner, std::function<void(const std::string&)> taken) {
  inner->app.ports().screen.capture(
      [this, whose = Ref<Owner>(owner), taken = std::move(taken)](Pixels screen) mutable {
        if (!whose) return;
        auto image = std::make_shared<Image>();
        image->name = "blurred screen " + std::to_string(++inner->captures);
        image->file.naturalSize = {inner->app.stage().width, inner->app.stage().height};
        image->make = [soft = blurred(std::move(screen))] { return soft; };
        inner->images[image->name] = image;
        // The tree must not change while a frame is drawn. So `taken` is called in the next frame, and the
        // picture is kept until then.
        whose->after(0, [image, taken = std::move(taken)] { taken(image->name); });
      });
}

}
