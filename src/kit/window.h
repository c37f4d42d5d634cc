// The two kinds of windows of the game. Window appears above a darkened screen, and can be hidden and shown
// again. Popup slides in from below, and is removed when it closes. Nodes behind a window get no touches.
// Derive from one of them, or fill it from outside:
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
  Group& body() { return *inside; }        // the group for the window's content
  Vec frame() const { return frameSize; }  // body() reaches from -frame()/2 to +frame()/2
  virtual void hide(bool remove = false) = 0;
  engine::Task onWindow(std::function<void(WindowEvent)>);
  void setTitle(std::string text, float scale = 1);
  const Node* exit() const { return cross.get(); }  // the close button; null: there is none
  // Marks a button that costs nothing and decides nothing. Like the close button, it works earlier than
  // others while the window opens.
  void answersAtOnce(const Node& button) { harmless.emplace_back(button); }
  bool isHarmless(Vec onScreen) const;  // whether such a button is at this place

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
  bool removeOnClose = false;     // false: hide() keeps the window, so that it can be shown again
  bool hideCloseButton = false;
};

class Window : public Modal {
 public:
  Window(Parent, Context&, WindowStyle = {});
  virtual void show();  // takes 300 ms, during which hide() does nothing
  void hide(bool remove = false) override;
  // For a window that becomes part of another one. Removes the dark background, and no longer catches
  // touches. getBody() keeps the frame and the close button, extractContent() removes them.
  Group& getBody();
  virtual Group& extractContent();

 private:
  void embed();
  WindowStyle style;
  std::array<engine::Task, 2> guard;  // they catch the touches on the body
  engine::Picture* backdrop = nullptr;
  engine::Picture* frameImg = nullptr;
  Button* exitbtn = nullptr;
};

struct PopupStyle {
  std::string frame = "gui/popups/popup-small";
  Vec frameSize = {};  // {}: the picture's own size
  std::string title;
  float titleY = 46;      // distance from the frame's upper edge
  bool isSilent = false;  // sends no WindowAction
  bool isAnswer = false;  // opened at the player's request; may cover others
  // The player may have opened the window by mistake, so its buttons ignore taps for longer than usual.
  bool isInHaste = false;
  bool hideCloseButton = false;
};

class Popup : public Modal {  // slides in as soon as it is created
 public:
  Popup(Parent, Context&, PopupStyle = {});
  void hide(bool remove = true) override;  // slides out in 300 ms; always removes the window
  bool closing() const { return isClosing; }
  std::function<void()> closed;  // called after the window has disappeared

 private:
  PopupStyle style;
  Group* slider = nullptr;
  bool isClosing = false;
};

}
