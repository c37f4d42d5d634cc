#pragma once
// scenes.h: the type of the parameters names the scene, so subsystems needn't include each other's scenes
struct Change { enum Kind { cut, fade, crossFade } kind = cut; Ms time = 0; };
class Scene : public Group {                             // is its own view: windows are added to it
 public:
  using Group::Group;                                    // a scene S is made as S(Parent, parameters)
  virtual void willShow() {}
  virtual void didShow() {}
  virtual void willHide() {}
  virtual void didHide() {}
  virtual void overlayClosed() {}
};
class Scenes {
 public:
  template<class P, class S> void add();                 // parameters P open scene S
  template<class P> Scene& prepare(P = {});              // build now, show at the next go<P>
  template<class P> void go(P = {}, Change = {});
  void reload();                                         // hide and show the present scene
  template<class P> void cover(P = {}, Change = {});     // overlay
  void uncover(Change = {});
  template<class P> bool at() const;                     // present scene
  template<class P> bool cameFrom() const;
  Scene* current() const;
};
