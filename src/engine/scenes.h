// Scenes and the changes between them.
// The type of the parameters names the scene, so a scene can be opened without its header:
//   struct OpenBase { bool isFromBattle = false; };                    in a header that both sides include
//   scenes.add<OpenBase, BaseScene>("base", context);                  once, at the start
//   app().scenes.go(OpenBase{.isFromBattle = true}, {Change::fade});   from anywhere
#pragma once
#include <any>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

#include "engine/node.h"

namespace engine {

struct Change {
  // fade: the old scene fades out, then the new one fades in. crossFade: both at the same time.
  enum Kind { cut, fade, crossFade } kind = cut;
  Ms time = 0;  // 0: the usual 200 ms of a fade, 300 ms of a cross-fade
};

// A scene is a group: its windows and pictures are added to it.
class Scene : public Group {
 public:
  using Group::Group;
  virtual void willShow() {}
  virtual void didShow() {}
  virtual void willHide() {}
  virtual void didHide() {}
  virtual void overlayClosed() {}  // uncover() has closed the overlay above this scene
};

// Changes scenes at the end of a frame; the last go() of a frame wins. From go() until didShow(), only nodes
// on the app's Stage get touches. Order: old willHide, new constructed (unless prepared), new willShow,
// transition, old didHide, old removed, new didShow. `go` to the current scene replaces it by a new one.
class Scenes {
 public:
  explicit Scenes(App&);
  ~Scenes();

  // Parameters P open scene S. `given` is passed to every scene of this kind before the parameters:
  // scenes.add<OpenBase, BaseScene>("base", context) makes BaseScene(Parent, context, const OpenBase&).
  template <class P, class S, class... Given>
  void add(std::string name, Given&... given) {
    makers[&key<P>] = {std::move(name), [&given...](Group& layer, const std::any& p) -> Scene& {
                         return layer.add<S>(given..., std::any_cast<const P&>(p));
                       }};
  }

  template <class P>
  void go(P parameters = {}, Change change = {}) {
    go(&key<P>, std::any(std::move(parameters)), change);
  }
  // Builds a scene now, hidden. The next go<P> shows this scene and ignores the parameters given to go.
  template <class P>
  Scene& prepare(P parameters = {}) {
    return prepare(&key<P>, std::any(std::move(parameters)));
  }
  void reload();  // restarts the current scene: willHide, didHide, willShow, didShow
  template <class P>
  void cover(P parameters = {}, Change change = {}) {  // opens an overlay above the current scene
    cover(&key<P>, std::any(std::move(parameters)), change);
  }
  void uncover(Change = {});

  template <class P>
  bool at() const {
    return present == &key<P>;
  }
  template <class P>
  bool cameFrom() const {
    return before == &key<P>;
  }
  Scene* current() const;  // parent for windows; none before the first scene
  Scene* overlay() const;
  // The name of the overlay, or of the current scene if there is no overlay. Empty before the first scene.
  const std::string& name() const;
  bool changing() const;

 private:
  friend class App;
  friend class Input;
  template <class P>
  static constexpr char key = 0;  // its address names the type
  using Key = const void*;
  struct Maker {
    std::string name;
    std::function<Scene&(Group& layer, const std::any&)> make;
  };
  void go(Key, std::any, Change);
  Scene& prepare(Key, std::any);
  void cover(Key, std::any, Change);
  void step();  // at the end of a frame: carries out what was asked for
  struct Wish;
  void enterScene(const Wish&);
  void reloadScene();
  void openOverlay(const Wish&);
  void closeOverlay(Change);
  void removeOverlay();

  std::unordered_map<Key, Maker> makers;
  Key present = nullptr, before = nullptr, above = nullptr;
  struct Inner;
  std::unique_ptr<Inner> inner;
};

}
