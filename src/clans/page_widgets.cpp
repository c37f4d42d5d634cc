#include "clans/page_widgets.h"

#include "core/format.h"
#include "kit/animations.h"
#include "kit/window.h"

namespace clans {

using namespace engine;

Pane columns(Group& page) { return {page, {2 * SIDE + COLUMN, BOTTOM - TOP}, {0, (TOP + BOTTOM) / 2}}; }

void addTitle(Group& page, std::string text, const char* picture) {
  auto& title = write(page, std::move(text), 36, {0, TITLE}, CREAM, 560);
  page.add<Picture>(picture, Vec{0, 44}).place({-title.width / 2 - 40, TITLE});
}

Box& addDarkBox(const Pane& where) { return where.add<Box>(where.size(), DARK, 12); }

void addExplanation(Pane where, std::string_view text) {
  where.left(75).add<Picture>("gui/basescene/info-icon", Vec{40, 41});
  where.right(19);
  where.text(text, {.size = 25, .align = Align::left, .colour = CREAM, .highlight = GOLD});
}

void addExplanationPlate(const Pane& where, std::string_view text) {
  where.add<Picture>("gui/kit/plate", where.size());
  addExplanation(where.inside(0, 11), text);
}

void replaceByText(kit::Spinner& spinner, std::string_view text, float width) {
  spinner.clear();
  spinner.add<kit::RichText>(text,
                             kit::RichStyle{.size = 27, .width = width, .height = 120, .colour = CREAM});
}

std::string shortened(App& app, const std::string& name, float size, float width) {
  constexpr float SMALLEST = 0.65f;
  std::string part = name;
  for (int count = engine::letters(name) - 1;
       count > 0 && measure(app, part, TextStyle{.size = size * SMALLEST}).x > width; --count)
    part = std::string(engine::part(name, 0, count)) + "…";
  return part;
}

void confirm(Group& asker, kit::Context& context, std::string_view text, std::string name,
             std::function<void()> action) {
  auto& box = asker.app().stage().add<kit::Window>(
      context, kit::WindowStyle{.kind = kit::WindowKind::info, .title = context.texts["warning"]});
  const core::Placeholder value{"#", std::move(name)};
  box.body()
      .add<kit::RichText>(text,
                          kit::RichStyle{.size = 30, .width = 460, .height = 130, .highlight = rgb(0xAEE579)},
                          std::span(&value, 1))
      .y = -24;
  box.body()
      .add<kit::Button>(context, kit::plateButton(context.texts["yes"]),
                        [&box, action = std::move(action), self = Ref<Group>(asker)] {
                          if (self) action();
                          box.hide();
                        })
      .y = 118;
  box.show();
}

kit::Button& addFightButton(const Pane& where, kit::Context& context, std::string label,
                            std::function<void()> pressed) {
  Group& place = where.add<Group>();
  auto& light = place.add<Picture>("gui/kit/glow", Vec{420, 150});
  kit::pulse(light, {.time = 1500, .range = 0.05f});
  auto& button = place.add<kit::Button>(
      context, kit::plateButton(std::move(label), kit::ButtonColour::green, kit::ButtonSize::wide),
      std::move(pressed));
  for (const float side : {-1.f, 1.f}) {
    auto& laurels = place.add<Picture>("gui/kit/laurels", Vec{76, 64});
    laurels.x = side * (button.size().x / 2 + 30);
    kit::shake(laurels, 1500, {0, 1});
  }
  button.toFront();
  return button;
}

kit::Icon& addPrize(const Pane& where, kit::Context& context, api::ServerPrize::Type type, int id) {
  using api::ServerPrize;
  if (type == ServerPrize::medal) return where.fit<kit::Icon>(context, store::Currency::badges);
  return where.fit<kit::Icon>(context,
                              type == ServerPrize::unit       ? kit::Icon::unit
                              : type == ServerPrize::building ? kit::Icon::building
                                                              : kit::Icon::gadget,
                              id);
}

}
