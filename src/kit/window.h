// Window and Popup, the base classes of most windows. A Window covers the whole screen with a dark picture, and
// appears when show() is called. A Popup slides in from below as soon as it is created. Nodes behind a Window or
// a Popup get no touches. Derive from one of the two classes, or add the content from outside:
//   auto& w = view.add<kit::Window>(context, kit::WindowStyle{.title = texts["army"]});
//   w.body().add<kit::Button>(...);  // places are relative to the middle of the frame
//   w.show();
#pragma once
#include <array>
#include <vector>

#include "kit/button.h"

namespace kit {

class Modal : public Group {
 public:
  Group& body() { return *bodyGroup; }     // the group for the window's content
  Vec frame() const { return frameSize; }  // size of the frame; its middle is the origin of body()
  virtual void hide() = 0;
  void setTitle(std::string text, float scale = 1);
  const Node* closeButton() const { return cross.get(); }  // the close button; null: there is none
  // Marks a button that costs nothing and decides nothing. A new window ignores taps for a moment, but marked
  // buttons often work sooner. The close button is always marked.
  void markHarmless(const Node& button) { harmless.emplace_back(button); }
  bool isHarmless(Vec onScreen) const;  // whether a marked button is visible at this place

 protected:
  Modal(Parent, Context&);
  Button& addClose(Vec corner, std::string_view picture);
  Context& context;
  Group* bodyGroup = nullptr;
  Label* title = nullptr;
  Vec frameSize;
  Ref<const Node> cross;

 private:
  std::vector<Ref<const Node>> harmless;
};

// Sent on the app's event bus when a Window, a Popup or the army panel opens or closes, but not by a Popup with
// `isSilent`. A Window sends `open` after its animation, the others before theirs.
struct WindowAction {
  enum Action { open, close } action;
  Modal* target = nullptr;  // only set for a Window
};

enum class WindowKind {
  big,
  big_empty,
  small,
  small_empty,
  notice,
  premium,
  gadgets,
  race,
  royal,
  christmas,
  special,
  building,
  clanaward,
  event,
  info,
};

struct WindowStyle {
  WindowKind kind = WindowKind::big;
  std::string title;
  bool disableAutoClose = false;  // a tap beside the window doesn't close it
  bool removeOnClose = true;      // false: hide() keeps the window, so that it can be shown again
  bool hideCloseButton = false;
  bool isSurprise = false;  // opens by itself above another window, so its buttons ignore taps for longer
};

enum class WindowEvent { showingBegan, showingEnded, hidingBegan, hidingEnded };

class Window : public Modal {
 public:
  Window(Parent, Context&, WindowStyle = {});
  virtual void show();  // hide() does nothing in the next 300 ms
  void hide() override;
  engine::Task onWindow(std::function<void(WindowEvent)>);
  // For a caller that shows body() inside another node: removes the dark picture, and body() no longer catches
  // touches.
  void embed();

 private:
  WindowStyle style;
  engine::Bus events;
  std::array<engine::Task, 2> guard;  // touch listeners, so that a tap on the body doesn't close the window
  engine::Picture* backdrop = nullptr;
};

struct PopupStyle {
  std::string frame = "gui/popups/popup-small";
  Vec frameSize = {};  // {}: the picture's own size
  std::string title;
  float titleY = 46;      // from the frame's upper edge to the middle of the title
  bool isSilent = false;  // sends no WindowAction
  bool mayCover = false;  // allowed to open above other windows without a tap, see Windows::windowOpened()
  // The player may have opened the window by mistake, so its buttons ignore taps for longer than usual.
  bool isSurprise = false;
  bool hideCloseButton = false;
};

class Popup : public Modal {  // slides in as soon as it is created
 public:
  Popup(Parent, Context&, PopupStyle = {});
  void hide() override;  // slides out in 300 ms, then removes the window
  bool closing() const { return isClosing; }
  std::function<void()> closed;  // called after the window has disappeared

 private:
  PopupStyle style;
  Group* slider = nullptr;
  bool isClosing = false;
};

}
