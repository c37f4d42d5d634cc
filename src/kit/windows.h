// Opens windows by request. At the start, each part of the game registers the windows that it owns. Then all
// other parts can open them without including their headers:
//   windows.add<open::Shop>([&](Group& view, const open::Shop& request) -> Node* { ... });  // the owner
//   windows.open(open::Shop{open::Shop::medals});                                        // any other part
// Requests that nobody has registered do nothing and return null. kit/open_windows.h declares most requests.
#pragma once
#include <any>
#include <functional>
#include <unordered_map>

#include "engine/app.h"

namespace kit {

struct WindowOpens {};  // sent when a window opens; a lesson that points at a control ends then

class Windows {
 public:
  explicit Windows(engine::App& app) : app(app) {}

  template <class Request>
  using Open = std::function<engine::Node*(engine::Group& view, const Request&)>;

  template <class Request>
  void add(Open<Request> open) {
    openers[&key<Request>] = std::move(open);
  }
  // Opens the window for a request. `view`: its parent; null: currentView(). Returns the window, or null
  // if no window opens or if it opens later.
  template <class Request>
  engine::Node* open(const Request& request = {}, engine::Group* view = nullptr) {
    const auto found = openers.find(&key<Request>);
    if (found == openers.end()) return nullptr;
    return std::any_cast<const Open<Request>&>(found->second)(view ? *view : currentView(), request);
  }
  template <class Request>
  bool has() const {
    return openers.count(&key<Request>) > 0;
  }
  // The parent for new windows: the scene, or the stage before the first scene.
  engine::Group& currentView() const;

  bool isAnyOpen() const;
  int timesOpened() const { return count; }  // grows each time a window opens
  // `mayCover`: the window may cover others although the player hasn't just touched the screen.
  void windowOpened(engine::Node& window, bool mayCover = false);
  void windowClosed(engine::Node& window);
  // After holdSurprises(), whenFree() opens no window until releaseSurprises() is called or `lesson` is
  // removed.
  void holdSurprises(engine::Node& lesson);
  void releaseSurprises(engine::Node& lesson);
  void goodsShown(engine::Node& goods);  // goods that the player has received, shown until `goods` is removed
  bool isShowingGoods() const;
  // Opens a window that the player hasn't asked for. Waits until no window, lesson or received goods are
  // visible, and the player hasn't touched the screen for a second.
  void whenFree(engine::Owner&, std::function<void()> open);
  bool isSurprise() const { return surprise; }  // true while whenFree() opens a window

 private:
  template <class Request>
  static constexpr char key = 0;  // its address identifies the type
  engine::App& app;
  std::unordered_map<const void*, std::any> openers;
  using Nodes = std::vector<engine::Ref<engine::Node>>;
  static void removeFrom(Nodes&, const engine::Node&);  // also removes all destroyed nodes
  static bool isAny(const Nodes&);
  // Logs an error if the window lies below another one, or covers one that it may not cover.
  void reportOverlap(const engine::Node& window, bool mayCover) const;
  Nodes openWindows, lessons, shownGoods;
  int count = 0;
  bool surprise = false;
};

}
