// The two kinds of windows of the game. Window appears above a darkened screen, and can be hidden and shown
// again. Popup slides in from below; when it closes, it leaves upwards and is removed. Both keep every touch
// from what lies below, and send WindowAction. Derive from one of them, or fill it from outside:
//   auto& w = view.add<kit::Window>(context, kit::WindowStyle{.title = texts["army"]});
//   w.body().add<kit::Button>(...);  // places are relative to the middle of the frame
//   w.show();
#pragma once
#include <array>
#include <vector>

#include "kit/button.h"
#include "kit/events.h"

namespace kit {

enum class WindowEvent { showingBegan, showingEnded, hidingBegan, hidingEnded };

class Modal : public Group {
 public:
  Group& body() { return *inside; }            // the group for the window's content
  Vec frame() const { return frameSize; }      // body() reaches from -frame()/2 to +frame()/2
  virtual void hide(bool remove = false) = 0;  // closes the window; for close buttons and actions
  engine::Task onWindow(std::function<void(WindowEvent)>);
  void setTitle(std::string text, float scale = 1);
  const Node* exit() const { return cross.get(); }  // its close button; null: it has none
  // Marks a button that neither pays nor decides anything. It works while the window still opens, like the
  // close button.
  void answersAtOnce(const Node& button) { harmless.emplace_back(button); }
  bool isHarmless(Vec onScreen) const;  // is there such a button at this place?

 protected:
  Modal(Parent, Context&);
  void tell(WindowEvent);
  Button& addClose(Vec corner, std::string_view picture);
  Context& context;
  Group* inside = nullptr;
  TextShadow* title = nullptr;
  Vec frameSize;
  Ref<const Node> cross;

 private:
  engine::Bus told;
  std::vector<Ref<const Node>> harmless;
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
  bool removeOnClose = false;     // false: it is only hidden, and can be shown again
  bool hideCloseButton = false;
};

class Window : public Modal {
 public:
  Window(Parent, Context&, WindowStyle = {});
  virtual void show();  // takes 300 ms, during which hide() does nothing
  void hide(bool remove = false) override;
  // For a window that becomes part of another one: it loses its backdrop, is visible now, and lets touches
  // through. getBody() keeps frame, title and close button; extractContent() only what was added. The new
  // owner shows and removes it.
  Group& getBody();
  virtual Group& extractContent();

 private:
  void embed();
  WindowStyle style;
  std::array<engine::Task, 2> guard;  // they keep touches on the body from what lies below
  engine::Picture* backdrop = nullptr;
  engine::Picture* frameImg = nullptr;
  Button* exitbtn = nullptr;
};

struct PopupStyle {
  std::string frame = "gui/popups/popup-small";  // its picture
  Vec frameSize = {};                            // {}: the picture's own size
  std::string title;
  float titleY = 46;      // distance from the frame's upper edge
  bool isSilent = false;  // sends no WindowAction
  bool isAnswer = false;  // answers an action of the player, perhaps late: it may cover other windows
  // The player may have opened it by mistake and go on tapping, so its buttons wait a moment.
  bool isInHaste = false;
  bool hideCloseButton = false;
};

class Popup : public Modal {  // slides in as soon as it is created
 public:
  Popup(Parent, Context&, PopupStyle = {});
  void hide(bool remove = true) override;  // slides out within 300 ms; always removes the window
  bool closing() const { return isClosing; }
  std::function<void()> closed;  // called after it has disappeared

 private:
  PopupStyle style;
  Group* slider = nullptr;
  bool isClosing = false;
};

}
