/*
 * Turns a stored request into a new scene: go() only stores it, step() takes it out once no fade
 * is running, and enter() builds the scene through its maker and swaps it in. During a fade both
 * scenes exist, and isFading holds back the next request until the animation has ended.
 */
#include "engine/scenes.h"

#include <algorithm>
#include <optional>

#include "engine/app_internals.h"

namespace engine {

struct Scenes::Request {  // a scene that the game has asked for
  Key key;
  std::any parameters;
  Change change;
};

struct Scenes::Inner : Owner {
  using Owner::Owner;
  std::optional<Request> next;
  Ref<Scene> scene;
  bool isFading = false;
};

Scenes::Scenes(App& app) : inner(std::make_unique<Inner>(app)) {}
Scenes::~Scenes() = default;

Scene* Scenes::current() const { return inner->scene.get(); }
bool Scenes::changing() const { return inner->isFading || inner->next; }

const std::string& Scenes::name() const {
  static const std::string none;
  const auto found = makers.find(present);
  return found == makers.end() ? none : found->second.name;
}

void Scenes::go(Key key, std::any parameters, Change change) {
  inner->next = {key, std::move(parameters), change};
}

void Scenes::step() {
  if (inner->isFading) return;  // the next scene waits
  // Emptied before enter(), so a go() from willHide, a constructor or didShow is kept for a later
  // step.
  if (const auto request = std::exchange(inner->next, {})) enter(*request);
}

void Scenes::enter(const Request& request) {
  App::Inner& loop = inner->app().internals();
  const auto maker = makers.find(request.key);
  if (maker == makers.end()) return loop.app.log("No scene for these parameters", Level::error);
  const Ref<Scene> old = inner->scene;
  if (old) loop.guard([&] { old->willHide(); });
  // Set before the maker runs, so at() and name() already mean the new scene in its constructor.
  const Key before = std::exchange(present, request.key);
  Scene* fresh = nullptr;
  loop.guard([&] { fresh = &maker->second.make(*loop.sceneLayer, request.parameters); });
  if (!fresh) {  // the new scene's constructor has failed: stay in the old scene
    present = before;
    if (old) loop.guard([&] { old->didShow(); });
    return;
  }
  inner->scene = *fresh;
  const auto show = [&loop, old, fresh] {
    if (old) {
      old->remove();
      loop.app.pictures.internals().endScene();
    }
    loop.guard([&] { fresh->didShow(); });
  };
  if (request.change == Change::cut || !old) return show();
  inner->isFading = true;
  fresh->alpha = 0;
  // At part 0.25 the old scene has alpha 0.5 and the new one 0, at 0.5 both have 0, at 0.75 the
  // new one has 0.5.
  inner->animate(
      {.time = 200},
      [old, fresh](float part) {
        old->alpha = std::max(0.f, 1 - 2 * part);
        fresh->alpha = std::max(0.f, 2 * part - 1);
      },
      [this, show] {
        inner->isFading = false;
        show();
      });
}

}
