#include "battlefield/sprite_layer.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/painter.h"

namespace battlefield {

Vec SpriteImage::frameSize(int frame) const {
  if (!sheet) return size;
  return sheet->frames[std::size_t(std::clamp(frame, 1, int(sheet->frames.size())) - 1)].full;
}

SpriteImages::SpriteImages(engine::Group& home) : home(home) { home.visible = false; }

const SpriteImage& SpriteImages::picture(const std::string& name) {
  auto& image = made[name];
  if (!image) {
    auto& picture = home.add<engine::Picture>(name);
    image = std::make_unique<SpriteImage>(
        SpriteImage{&picture, nullptr, nullptr, {picture.width, picture.height}, picture.look});
  }
  return *image;
}

const SpriteImage& SpriteImages::sheet(const std::string& name) {
  auto& image = made["sheet " + name];
  if (!image) {
    auto sheet = home.app().pictures.sheet(name);
    auto& picture = home.add<engine::Picture>(sheet);
    image = std::make_unique<SpriteImage>(SpriteImage{&picture, &picture, sheet, {}, picture.look});
  }
  return *image;
}

const SpriteImage& SpriteImages::text(const std::string& words) {
  auto& image = made["text " + words];
  if (!image) {
    engine::TextStyle style{.size = 30, .colour = {1, 0.1f, 0.05f}, .shadow = engine::Colour{0, 0, 0, 0.8f}};
    auto& text = home.add<engine::Text>(words, style);
    image = std::make_unique<SpriteImage>(
        SpriteImage{&text, nullptr, nullptr, {text.width, text.height}, text.look});
  }
  return *image;
}

const SpriteImage& SpriteImages::circle(engine::Colour area, engine::Stroke stroke) {
  auto& circle = home.add<engine::Circle>(50.f, area);
  circle.stroke = stroke;
  return circles.emplace_back(SpriteImage{&circle, nullptr, nullptr, {100, 100}, circle.look});
}
const SpriteImage& SpriteImages::ring(engine::Colour colour, float width) {
  return circle({0, 0, 0, 0}, {colour, width});
}

void SpriteLayer::sortFrom(std::size_t first) {
  std::sort(instances.begin() + std::ptrdiff_t(first), instances.end(),
            [](const SpriteInstance& a, const SpriteInstance& b) {
              return a.depth != b.depth ? a.depth < b.depth : a.order < b.order;
            });
}

// Shows only the part of a sheet's frame above the edge. A wipe refers to the frame without its empty margins.
static engine::Wipe wipeBelow(const Edge& edge, const SpriteInstance& draw, Vec size) {
  const auto& frames = draw.image->sheet->frames;
  const engine::Frame& frame = frames[std::size_t(std::clamp(draw.frame, 1, int(frames.size())) - 1)];
  const float width = frame.stored.width, height = frame.stored.height;
  const Vec middle{frame.offset.x + width / 2 - size.x * draw.anchor.x,
                   frame.offset.y + height / 2 - size.y * draw.anchor.y};
  const Vec to{(edge.at.x - draw.at.x) / draw.scale.x - middle.x,
               (edge.at.y - draw.at.y) / draw.scale.y - middle.y};
  const float reach = std::abs(edge.slope) * width + height;
  return {.kind = engine::Wipe::linear,
          .shown = std::clamp((to.y - edge.slope * to.x) / reach + 0.5f, 0.f, 1.f),
          .angle = 90 + std::atan(edge.slope) * 180 / std::numbers::pi_v<float>};
}

void SpriteLayer::draw(engine::Painter& painter) {
  for (const SpriteInstance& draw : instances) {
    engine::Drawable& drawn = *draw.image->drawn;
    if (draw.image->picture) draw.image->picture->set(draw.image->sheet, draw.frame);
    const Vec size = draw.image->frameSize(draw.frame);
    drawn.width = size.x, drawn.height = size.y;
    drawn.place(draw.at);
    drawn.xScale = draw.scale.x, drawn.yScale = draw.scale.y;
    drawn.rotation = draw.rotation;
    drawn.alpha = draw.alpha;
    drawn.anchor = draw.anchor;
    drawn.look = draw.look ? *draw.look : draw.image->look;
    drawn.look.blend = draw.image->look.blend;
    drawn.wipe = draw.hiddenBelow ? wipeBelow(*draw.hiddenBelow, draw, size) : engine::Wipe{};
    painter.child(drawn);
  }
}

}
