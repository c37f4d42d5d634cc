#include "engine/scenes.h"

#include <optional>

#include "engine/app_internals.h"

namespace engine {

// A scene or overlay that the game has asked for.
struct Scenes::Wish {
  Key key;
  std::any parameters;
  Change change;
};

struct Scenes::Inner : Owner {
  using Owner::Owner;
  std::optional<Wish> next, cover;
  std::optional<Change> uncover;
  bool reload = false;

  Ref<Scene> scene, overlay;
  std::unordered_map<Key, Ref<Scene>> ready;  // scenes made by prepare()
  bool moving = false;                        // a transition runs

  Group& scenes() { return *app().internals().sceneLayer; }
  Group& overlays() { return *app().internals().overlayLayer; }
  template <class F>
  void guard(F&& call) {
    app().internals().guard(call);
  }

  // Runs the transition from one scene to another. Either may be missing.
  void change(Change change, Scene* out, Scene* in, std::function<void()> done) {
    const Ms time = change.time > 0 ? change.time : change.kind == Change::fade ? 200 : 300;
    if (change.kind == Change::cut) return done();
    moving = true;
    const Ref<Scene> leaving = out ? Ref<Scene>(*out) : Ref<Scene>(),
                     coming = in ? Ref<Scene>(*in) : Ref<Scene>();
    const bool halves = change.kind == Change::fade && out && in;
    if (in) in->alpha = 0;
    animate(
        {time},
        [leaving, coming, halves](float part) {
          if (leaving) leaving->alpha = halves ? std::max(0.f, 1 - 2 * part) : 1 - part;
          if (coming) coming->alpha = halves ? std::max(0.f, 2 * part - 1) : part;
        },
        [this, done = std::move(done)] {
          moving = false;
          done();
        });
  }
};

Scenes::Scenes(App& app) : inner(std::make_unique<Inner>(app)) {}
Scenes::~Scenes() = default;

Scene* Scenes::current() const { return inner->scene.get(); }
Scene* Scenes::overlay() const { return inner->overlay.get(); }
bool Scenes::changing() const { return inner->moving || inner->next; }

const std::string& Scenes::name() const {
  static const std::string none;
  const auto found = makers.find(above ? above : present);
  return found == makers.end() ? none : found->second.name;
}

void Scenes::go(Key key, std::any parameters, Change change) {
  inner->next = {key, std::move(parameters), change};
  inner->cover.reset();
  inner->uncover.reset();
  inner->reload = false;
}

Scene& Scenes::prepare(Key key, std::any parameters) {
  if (auto old = inner->ready[key]) old->remove();
  Scene& scene = makers.at(key).make(inner->scenes(), parameters);
  scene.visible = false;
  inner->ready[key] = scene;
  return scene;
}

void Scenes::reload() { inner->reload = true; }

void Scenes::cover(Key key, std::any parameters, Change change) {
  inner->cover = {key, std::move(parameters), change};
  inner->uncover.reset();
}

void Scenes::uncover(Change change) {
  inner->cover.reset();
  inner->uncover = change;
}

void Scenes::step() {
  // The next change waits until the current transition is over.
  if (inner->moving) return;
  if (const auto wish = std::exchange(inner->next, {})) return enterScene(*wish);
  if (std::exchange(inner->reload, false) && inner->scene) reloadScene();
  if (const auto change = std::exchange(inner->uncover, {}); change && inner->overlay)
    closeOverlay(*change);
  else if (const auto wish = std::exchange(inner->cover, {}))
    openOverlay(*wish);
}

void Scenes::enterScene(const Wish& wish) {
  const auto maker = makers.find(wish.key);
  if (maker == makers.end()) return inner->app().log("No scene for these parameters", Level::error);
  removeOverlay();
  Scene* old = inner->scene.get();
  if (old) inner->guard([&] { old->willHide(); });
  before = present;
  present = wish.key;
  Scene* fresh = nullptr;
  if (auto ready = inner->ready.extract(wish.key)) fresh = ready.mapped().get();
  if (!fresh) inner->guard([&] { fresh = &maker->second.make(inner->scenes(), wish.parameters); });
  if (!fresh) {  // the new scene's constructor has failed: stay in the old scene
    present = before;
    if (old) {
      inner->guard([&] {
        old->willShow();
        old->didShow();
      });
    }
    return;
  }
  fresh->visible = true;
  inner->scene = *fresh;
  inner->guard([&] { fresh->willShow(); });
  inner->change(wish.change, old, fresh, [this, old, fresh] {
    if (old) {
      inner->guard([&] { old->didHide(); });
      old->remove();
      inner->app().pictures.internals().endScene();
    }
    fresh->alpha = 1;
    inner->guard([&] { fresh->didShow(); });
  });
}

void Scenes::reloadScene() {
  inner->guard([&] {
    inner->scene->willHide();
    inner->scene->didHide();
    inner->scene->willShow();
    inner->scene->didShow();
  });
}

void Scenes::openOverlay(const Wish& wish) {
  const auto maker = makers.find(wish.key);
  if (maker == makers.end()) return inner->app().log("No overlay for these parameters", Level::error);
  removeOverlay();
  above = wish.key;
  Scene* fresh = nullptr;
  inner->guard([&] { fresh = &maker->second.make(inner->overlays(), wish.parameters); });
  if (!fresh) {
    above = nullptr;
    return;
  }
  inner->overlay = *fresh;
  inner->guard([&] { fresh->willShow(); });
  inner->change(wish.change, nullptr, fresh, [this, fresh] {
    fresh->alpha = 1;
    inner->guard([&] { fresh->didShow(); });
  });
}

void Scenes::closeOverlay(Change change) {
  Scene* old = inner->overlay.get();
  inner->guard([&] { old->willHide(); });
  inner->change(change, old, nullptr, [this, old] {
    inner->guard([&] { old->didHide(); });
    inner->overlay = {};
    above = nullptr;
    if (inner->scene) inner->guard([&] { inner->scene->overlayClosed(); });
    old->remove();
  });
}

// Removes the overlay without a transition, because a new scene or overlay follows.
void Scenes::removeOverlay() {
  Scene* old = std::exchange(inner->overlay, {}).get();
  above = nullptr;
  if (!old) return;
  inner->guard([&] {
    old->willHide();
    old->didHide();
  });
  old->remove();
}

}
