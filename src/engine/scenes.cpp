#include "engine/scenes.h"

#include <optional>

#include "engine/app_internals.h"

namespace engine {

struct Scenes::Inner : Owner {
  using Owner::Owner;
  struct Wish {
    Key key;
    std::any parameters;
    Change change;
  };
  std::optional<Wish> next, cover;
  std::optional<Change> uncover;
  bool reload = false;

  Ref<Scene> scene, overlay;
  std::unordered_map<Key, Ref<Scene>> ready;  // scenes made by prepare()
  bool moving = false;                        // a transition runs

  Group& scenes() { return *app().internals().sceneLayer; }
  Group& overlays() { return *app().internals().overlayLayer; }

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
  Inner& now = *inner;
  auto& loop = now.app().internals();
  // The next change waits until the current transition is over.
  if (now.moving) return;

  if (auto wish = std::move(now.next)) {
    now.next.reset();
    const auto maker = makers.find(wish->key);
    if (maker == makers.end()) return now.app().log("No scene for these parameters", Level::error);
    closeOverlay();
    Scene* old = now.scene.get();
    if (old) loop.guard([&] { old->willHide(); });
    before = present;
    present = wish->key;
    Scene* fresh = nullptr;
    if (auto ready = now.ready.extract(wish->key)) fresh = ready.mapped().get();
    if (!fresh) loop.guard([&] { fresh = &maker->second.make(now.scenes(), wish->parameters); });
    if (!fresh) {  // its constructor has failed: stay in the old scene
      present = before;
      if (old) loop.guard([&] { old->willShow(), old->didShow(); });
      return;
    }
    fresh->visible = true;
    now.scene = *fresh;
    loop.guard([&] { fresh->willShow(); });
    now.change(wish->change, old, fresh, [&loop, old, fresh] {
      if (old) {
        loop.guard([&] { old->didHide(); });
        old->remove();
        loop.tidy = true;
      }
      fresh->alpha = 1;
      loop.guard([&] { fresh->didShow(); });
    });
    return;
  }

  if (std::exchange(now.reload, false) && now.scene)
    loop.guard([&] {
      now.scene->willHide();
      now.scene->didHide();
      now.scene->willShow();
      now.scene->didShow();
    });

  if (auto change = std::exchange(now.uncover, {}); change && now.overlay) {
    Scene* old = now.overlay.get();
    loop.guard([&] { old->willHide(); });
    now.change(*change, old, nullptr, [this, &loop, old] {
      loop.guard([&] { old->didHide(); });
      inner->overlay = {};
      above = nullptr;
      if (inner->scene) loop.guard([&] { inner->scene->overlayClosed(); });
      old->remove();
    });
  } else if (auto wish = std::exchange(now.cover, {})) {
    const auto maker = makers.find(wish->key);
    if (maker == makers.end()) return now.app().log("No overlay for these parameters", Level::error);
    closeOverlay();
    above = wish->key;
    Scene* fresh = nullptr;
    loop.guard([&] { fresh = &maker->second.make(now.overlays(), wish->parameters); });
    if (!fresh) {
      above = nullptr;
      return;
    }
    now.overlay = *fresh;
    loop.guard([&] { fresh->willShow(); });
    now.change(wish->change, nullptr, fresh, [this, fresh] {
      fresh->alpha = 1;
      inner->app().internals().guard([&] { fresh->didShow(); });
    });
  }
}

// Closes it without a transition, because the scene beneath leaves, too, or gets another overlay.
void Scenes::closeOverlay() {
  Scene* old = std::exchange(inner->overlay, {}).get();
  above = nullptr;
  if (!old) return;
  inner->app().internals().guard([&] {
    old->willHide();
    old->didHide();
  });
  old->remove();
}

}
