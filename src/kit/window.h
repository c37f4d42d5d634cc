// Windows. Two frames, one life: opening, open, closing, gone.
//
// Window pops up over a backdrop; it may be shown, hidden and shown again. Popup slides in from below and
// leaves upwards for good. Both keep every touch from what lies beneath and announce themselves with
// WindowAction. A window of the game derives from one of them, or is filled from outside:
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
  Group& body() { return *inside; }            // content goes here
  Vec frame() const { return frameSize; }      // body() reaches from -frame()/2 to +frame()/2
  virtual void hide(bool remove = false) = 0;  // the way out for close buttons and actions
  engine::Task onWindow(std::function<void(WindowEvent)>);
  void setTitle(std::string text, float scale = 1);
  const Node* exit() const { return cross.get(); }  // its cross, if it has one
  // A way out that neither pays nor decides: it can be pressed while the window still comes, like the cross.
  void answersAtOnce(const Node& button) { harmless.emplace_back(button); }
  bool isHarmless(Vec onScreen) const;  // such a one lies there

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
  bool removeOnClose = false;     // else it stays, hidden, and can be shown again
  bool hideCloseButton = false;
};

class Window : public Modal {
 public:
  Window(Parent, Context&, WindowStyle = {});
  virtual void show();  // 300 ms; calls of hide() do nothing until the backdrop stands
  void hide(bool remove = false) override;
  // For a window that becomes a part of another: no backdrop, shown at once, touches go through.
  // getBody keeps frame, title and close button; extractContent only what was added. The owner of the body
  // shows and removes it from then on.
  Group& getBody();
  virtual Group& extractContent();

 private:
  void embed();
  WindowStyle style;
  std::array<engine::Task, 2> guard;  // keep touches on the body
  engine::Picture* backdrop = nullptr;
  engine::Picture* frameImg = nullptr;
  Button* exitbtn = nullptr;
};

struct PopupStyle {
  std::string frame = "gui/popups/popup-small";  // its picture
  Vec frameSize = {};                            // {}: natural
  std::string title;
  float titleY = 46;       // below the frame's upper edge
  bool isSilent = false;   // sends no WindowAction
  bool isAnswer = false;   // to something that the player has done, perhaps a while ago
  bool isInHaste = false;  // he may have opened it by mistake, and goes on tapping: it has to be seen first
  bool hideCloseButton = false;
};

class Popup : public Modal {  // slides in by itself as soon as it is made
 public:
  Popup(Parent, Context&, PopupStyle = {});
  void hide(bool remove = true) override;  // always for good; 300 ms
  bool closing() const { return isClosing; }
  std::function<void()> closed;  // called after it has gone

 private:
  PopupStyle style;
  Group* slider = nullptr;
  bool isClosing = false;
};

}
