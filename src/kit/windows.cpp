#include "kit/windows.h"

#include <algorithm>

namespace kit {

engine::Group& Windows::present() const {
  if (auto* overlay = app.scenes.overlay()) return *overlay;
  if (auto* scene = app.scenes.current()) return *scene;
  return app.stage();
}

bool Windows::isAnyOpen() const {
  return std::ranges::any_of(standing, [](const engine::Ref<engine::Node>& window) { return bool(window); });
}

void Windows::stands(engine::Node& window) {
  std::erase_if(standing,
                [&](const engine::Ref<engine::Node>& known) { return !known || known.get() == &window; });
  standing.emplace_back(window);
}

void Windows::leaves(engine::Node& window) {
  std::erase_if(standing,
                [&](const engine::Ref<engine::Node>& known) { return !known || known.get() == &window; });
}

}
