// Scenes and the changes between them.
// The type of the parameters names the scene, so a scene can be opened without its header:
//   struct OpenBase { bool isFromBattle = false; };                    in a header that both sides include
//   scenes.add<OpenBase, BaseScene>("base", context);                  once, at the start
//   app().scenes.go(OpenBase{.isFromBattle = true}, Change::fade);     from anywhere
#pragma once
#include <any>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

#include "engine/node.h"

namespace engine {

enum class Change { cut, fade };  // fade: the old scene fades out, then the new one fades in

// A scene is a group: its windows and pictures are added to it.
class Scene : public Group {
 public:
  using Group::Group;
  virtual void didShow() {}   // the transition is over
  virtual void willHide() {}  // another scene will replace this one
};

// Changes scenes at the end of a frame; the last go() of a frame wins. From go() until didShow(), only nodes
// on the app's Stage get touches. Order: old willHide, new constructed, transition, old removed, new didShow.
// `go` to the current scene replaces it by a new one.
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
  void go(P parameters = {}, Change change = Change::cut) {
    go(&key<P>, std::any(std::move(parameters)), change);
  }

  template <class P>
  bool at() const {
    return present == &key<P>;
  }
  Scene* current() const;           // parent for windows; none before the first scene
  const std::string& name() const;  // of the current scene; empty before the first one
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
  void step();  // at the end of a frame: carries out what was asked for
  struct Request;
  void enter(const Request&);

  std::unordered_map<Key, Maker> makers;
  Key present = nullptr;
  struct Inner;
  std::unique_ptr<Inner> inner;
};

}
