#include "battlefield/canvas.h"

#include <algorithm>

#include "engine/painter.h"

namespace battlefield {

Vec Stamp::frameSize(int frame) const {
  if (!sheet) return size;
  return sheet->frames[std::size_t(std::clamp(frame, 1, int(sheet->frames.size())) - 1)].full;
}

Stamps::Stamps(engine::Group& home) : home(home) { home.visible = false; }

const Stamp& Stamps::picture(const std::string& name) {
  auto& stamp = made[name];
  if (!stamp) {
    auto& picture = home.add<engine::Picture>(name);
    stamp = std::make_unique<Stamp>(
        Stamp{&picture, nullptr, nullptr, {picture.width, picture.height}, picture.look});
  }
  return *stamp;
}

const Stamp& Stamps::sheet(const std::string& name) {
  auto& stamp = made["sheet " + name];
  if (!stamp) {
    auto sheet = home.app().pictures.sheet(name);
    auto& picture = home.add<engine::Picture>(sheet);
    stamp = std::make_unique<Stamp>(Stamp{&picture, &picture, sheet, {}, picture.look});
  }
  return *stamp;
}

const Stamp& Stamps::text(const std::string& words) {
  auto& stamp = made["text " + words];
  if (!stamp) {
    engine::TextStyle style{.size = 30, .colour = {1, 0.1f, 0.05f}, .shadow = engine::Colour{0, 0, 0, 0.8f}};
    auto& text = home.add<engine::Text>(words, style);
    stamp = std::make_unique<Stamp>(Stamp{&text, nullptr, nullptr, {text.width, text.height}, text.look});
  }
  return *stamp;
}

const Stamp& Stamps::shape(const std::string& name, engine::Colour area, engine::Stroke stroke) {
  auto& stamp = made[name + " " + std::to_string(area.r * 7 + area.g * 5 + area.b * 3 + area.a) + " " +
                     std::to_string(stroke.colour.r * 7 + stroke.colour.g * 5 + stroke.colour.b * 3) + " " +
                     std::to_string(stroke.width)];
  if (!stamp) {
    auto& circle = home.add<engine::Circle>(50.f, area);
    circle.stroke = stroke;
    stamp = std::make_unique<Stamp>(Stamp{&circle, nullptr, nullptr, {100, 100}, circle.look});
  }
  return *stamp;
}
const Stamp& Stamps::ring(engine::Colour colour, float width) {
  return shape("ring", {0, 0, 0, 0}, {colour, width});
}

void Canvas::sortFrom(std::size_t first) {
  std::sort(prints.begin() + std::ptrdiff_t(first), prints.end(), [](const Print& a, const Print& b) {
    return a.depth != b.depth ? a.depth < b.depth : a.order < b.order;
  });
}

void Canvas::draw(engine::Painter& painter) {
  for (const Print& print : prints) {
    engine::Drawn& drawn = *print.stamp->drawn;
    if (print.stamp->picture) print.stamp->picture->set(print.stamp->sheet, print.frame);
    const Vec size = print.stamp->frameSize(print.frame);
    drawn.width = size.x, drawn.height = size.y;
    drawn.place(print.at);
    drawn.xScale = print.scale.x, drawn.yScale = print.scale.y;
    drawn.rotation = print.rotation;
    drawn.alpha = print.alpha;
    drawn.anchor = print.anchor;
    drawn.look = print.look ? *print.look : print.stamp->look;
    drawn.look.blend = print.stamp->look.blend;
    painter.child(drawn);
  }
}

}
