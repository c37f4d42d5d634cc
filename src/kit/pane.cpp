#include "kit/pane.h"

namespace kit {

using namespace engine;

Pane::Pane(Group& where, Vec size, Vec middle)
    : Pane(Rect{middle.x - size.x / 2, middle.y - size.y / 2, size.x, size.y}, where) {}
Pane::Pane(ScrollView& list) : Pane(Rect{0, 0, list.size.x, list.size.y}, list.content()) {}

Pane Pane::left(float width, float gap) {
  const Rect strip{at.left, at.top, width, at.height};
  at.left += width + gap, at.width -= width + gap;
  return {strip, *where};
}
Pane Pane::right(float width, float gap) {
  at.width -= width + gap;
  return {Rect{at.right() + gap, at.top, width, at.height}, *where};
}
Pane Pane::top(float height, float gap) {
  const Rect strip{at.left, at.top, at.width, height};
  at.top += height + gap, at.height -= height + gap;
  return {strip, *where};
}
Pane Pane::bottom(float height, float gap) {
  at.height -= height + gap;
  return {Rect{at.left, at.bottom() + gap, at.width, height}, *where};
}

Pane Pane::inside(float sides, float ends) const {
  return {Rect{at.left + sides, at.top + ends, at.width - 2 * sides, at.height - 2 * ends}, *where};
}

Box& Pane::darken(float alpha, float radius) const {
  return add<Box>(size(), Colour{0, 0, 0, alpha}, radius);
}
Box& Pane::frame() const {
  Box& ground = darken(0.28f, 10);
  ground.stroke = {rgb(0x8E8A55, 0.5f), 1.5f};
  return ground;
}

Picture& Pane::bar(double part, std::string_view colour) const {
  add<Picture>("gui/kit/bar-bg", size());
  auto& fill = add<Picture>("gui/kit/bar-" + std::string(colour), size() - Vec{1, 1} * (at.height * 0.3f));
  fill.wipe = {Wipe::linear, float(std::clamp(part, 0., 1.))};
  return fill;
}

Label& Pane::write(std::string words, float size, Colour colour, Align align) const {
  const float x = align == Align::left ? at.left : align == Align::right ? at.right() : at.centre().x;
  return kit::write(*where, std::move(words), size, {x, at.centre().y}, colour, at.width, align);
}

RichText& Pane::text(std::string_view words, RichStyle style,
                     std::span<const core::Placeholder> values) const {
  style.width = at.width;
  if (style.height == 0) style.height = at.height * 0.85f;
  return add<RichText>(words, std::move(style), values);
}

}
