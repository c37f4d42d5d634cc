#include "engine/pictures_internals.h"

#include <algorithm>
#include <cmath>

#include "engine/app_internals.h"

namespace engine {

namespace {
// How long the pixels of a sheet are kept: NEW_SHEET after the first request, KNOWN_SHEET after an object
// last showed it. Objects outside the screen count, too. Decoding a sheet again takes a frame or two.
constexpr Ms NEW_SHEET = 10'000, KNOWN_SHEET = 60'000;

Pixels placeholder() {  // a bright pattern that is easy to notice
  Pixels p{16, 16, {}};
  for (int i = 0; i < 256; ++i) p.data.push_back((i / 8 + i / 128) % 2 ? 0xffff00ff : 0xff00ffff);
  return p;
}
}

std::shared_ptr<Image> Pictures::Inner::get(std::string_view file, bool isSheet) {
  const std::string name = PictureFiles::plainName(file);
  auto& image = images[isSheet ? name + " in frames" : name];
  if (image) return image;
  image = std::make_shared<Image>(name, PictureFile{.isSheet = isSheet});
  image->wantedUntil = app.now() + NEW_SHEET;
  find(image);
  return image;
}

void Pictures::Inner::find(const std::shared_ptr<Image>& image) {
  image->file = files.find(image->name, image->file.isSheet);
  if (!app.ports().screen.drawsNothing() && !decode(*image)) waiting.push_back(image);
}

void Pictures::Inner::reload(const std::shared_ptr<Image>& image) {
  loader.free(image->job);
  atlas.remove(image->texture);
  image->frames.clear();
  find(image);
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
  const Vec pixels = picture.file.pixels, scale{pixels.x / sheet.size.x, pixels.y / sheet.size.y};
  const Rect& stored = sheet.frames[index].stored;
  const Rect in{stored.left * scale.x, stored.top * scale.y, stored.width * scale.x, stored.height * scale.y};
  // The sheet may be scaled down later. `step` makes the cut begin and end at whole pixels even then.
  const float step = float(1 << loader.halvings(pixels.x, picture.file.naturalSize.x));
  const auto widen = [step](float& from, float& length, float file) {
    constexpr float EXACT = 0.01f;
    const float end = std::max(1.f, std::floor(file)), to = std::ceil((from + length) / step - EXACT) * step;
    from = std::clamp(std::floor(from / step + EXACT) * step, 0.f, end - 1);
    length = std::clamp(to, from + 1, end) - from;
  };
  Rect& cut = frame->cut = in;
  widen(cut.left, cut.width, pixels.x);
  widen(cut.top, cut.height, pixels.y);
  frame->inner = {(in.left - cut.left) / cut.width, (in.top - cut.top) / cut.height, in.width / cut.width,
                  in.height / cut.height};
  return *frame;
}

bool Pictures::Inner::decode(Image& image, bool isUrgent) {
  if (!image.file.missing && !image.texture.id && !image.job) image.job = loader.start(image.file, isUrgent);
  return image.file.missing || image.texture.id || image.job;
}

bool Pictures::Inner::isReady(Image& sheet) {
  if (sheet.file.missing || app.ports().screen.waitsForPictures()) return true;
  decode(sheet, true);
  return sheet.job->done.test();
}

DecodedImage& Pictures::Inner::read(Image& image) {
  DecodedImage& original = loader.finish(image.job, image.file);
  if (original.width) return original;
  if (const auto brought = files.replaced.find(flatName(image.name));
      brought != files.replaced.end() && image.file.path == brought->second) {
    app.log("A damaged picture was brought: " + image.file.path.string(), Level::warning);
    files.replaced.erase(brought);
    image.file = files.find(image.name, image.file.isSheet);
    image.job = nullptr;
    return read(image);
  }
  if (!image.file.missing) app.log("Failed to read image: " + image.name, Level::error);
  image.file.missing = true;
  return original = DecodedImage(image.file.awaited ? Pixels{1, 1, {0}} : placeholder());
}

void Pictures::Inner::load(Image& image, Vec shown) {
  if (image.make) return atlas.put(image.texture, image.make(), shown, Atlas::code);
  if (!image.sheet) {
    atlas.put(image.texture, std::move(read(image)).whole(), shown, Atlas::file);
    image.job = nullptr;
    return;
  }
  const DecodedImage& sheet = read(*image.sheet);
  const Rect cut = int(image.cut.right()) <= sheet.width && int(image.cut.bottom()) <= sheet.height
                       ? image.cut
                       : Rect{0, 0, float(sheet.width), float(sheet.height)};  // the whole placeholder
  Pixels pixels = sheet.part(int(cut.left), int(cut.top), int(cut.width), int(cut.height));
  const PictureFile& file = image.sheet->file;
  for (int i = loader.halvings(file.pixels.x, file.naturalSize.x); i > 0; --i) pixels = halved(pixels);
  atlas.put(image.texture, std::move(pixels), shown, Atlas::sheet);
}

void Pictures::Inner::shrink(Image& image, Vec shown, bool isCached) {
  // A picture gets a smaller copy after it was drawn small this many times. Copies just for the moment in
  // which a window closes would cost too much.
  constexpr int MANY = 60;
  if (!isCached && !app.ports().screen.waitsForPictures()) {
    if (++image.smallShows < MANY) return;
    if (!image.sheet) {
      if (!image.job) image.job = loader.start(image.file, true);
      if (!image.job->done.test()) return;
    }
  }
  load(image, shown);
}

void Pictures::Inner::followWindow() {
  const float now = app.ports().screen.pixels().y / SCREEN_HEIGHT;
  // While the player drags the window's edge, new letters for each size would cost too much.
  if (now != std::exchange(lastPixelsPerUnit, now) || now == pixelsPerUnit) return;
  pixelsPerUnit = now;
  ++generation;
  // Only a larger window needs pictures of more pixels. They take as long as those of a new scene.
  if (now < 1.05f * loader.pixelsPerUnit) return;
  loader.pixelsPerUnit = now;
  freesUnused = true;
  for (auto& [name, image] : images)
    if (image->file.isSheet)
      image->frames.clear();  // they are cut out of the sheet again
    else if (image.use_count() > 1 && !image->make && !image->file.missing)
      reload(image);
}

void Pictures::Inner::beforeDrawing() {
  followWindow();
  if (!std::exchange(freesUnused, false)) return;
  std::erase_if(images, [this](auto& entry) {
    if (entry.second.use_count() > 1) return false;
    loader.free(entry.second->job);
    return true;
  });
  if (atlas.pack()) ++generation;
  usedBytes = atlas.bytes();
}

void Pictures::Inner::afterDrawing() {
  const auto isOld = [now = app.now()](const Image& image) {
    return image.file.isSheet && image.wantedUntil < now;
  };
  std::erase_if(waiting, [&](const auto& held) {
    const auto image = held.lock();
    return !image || isOld(*image) || decode(*image);
  });
  if (app.internals().frame % 60) return;
  // Also frees pictures that were decoded but never drawn, if no object uses them any more. They would leave
  // less memory for decoding other pictures in advance.
  std::erase_if(images, [&](const auto& entry) {
    const auto& image = entry.second;
    const bool isForgotten =
        image.use_count() == 1 && !image->file.isSheet && !image->texture.id && image->job;
    if (isForgotten || isOld(*image)) loader.free(image->job);
    return isForgotten;
  });
  if (atlas.bytes() > std::max(ENOUGH, usedBytes) + GROWTH) freesUnused = true;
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

std::shared_ptr<const Sheet> Pictures::sheet(std::string_view name) { return inner->files.sheet(name); }
std::size_t Pictures::bytes() const { return inner->atlas.bytes(); }
void Pictures::freeUnused() { inner->freesUnused = true; }

void Pictures::replace(std::string_view picture, std::filesystem::path file) {
  inner->files.replaced[flatName(PictureFiles::plainName(picture))] = std::move(file);
  findAgain(picture);
}

void Pictures::findAgain(std::string_view picture) {
  const std::string name = flatName(PictureFiles::plainName(picture));
  for (auto& [known, image] : inner->images) {
    if (flatName(image->name) != name || image->make) continue;
    inner->reload(image);
    ++inner->generation;
  }
}

void Pictures::blurScreen(Owner& owner, std::function<void(const std::string&)> taken) {
  inner->app.ports().screen.capture(
      [this, whose = Ref<Owner>(owner), taken = std::move(taken)](Pixels screen) mutable {
        if (!whose) return;
        auto image = std::make_shared<Image>("blurred screen " + std::to_string(++inner->captures));
        image->file.naturalSize = {inner->app.stage().width, inner->app.stage().height};
        image->make = [soft = blurred(std::move(screen))] { return soft; };
        inner->images[image->name] = image;
        // The tree must not change while a frame is drawn. So `taken` is called in the next frame, and the
        // picture is kept until then.
        whose->after(0, [image, taken = std::move(taken)] { taken(image->name); });
      });
}

}
