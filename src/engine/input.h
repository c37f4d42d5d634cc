// Touches, keys and typed text, and which object gets them.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/node.h"

namespace engine {

struct InputEvent {
  // leave: the window has lost the focus. hide, show: a desktop's window was minimised or restored.
  enum Kind { touch, wheel, key, text, leave, hide, show, suspend, resume, quit } kind = touch;
  int id = 0;                         // number of the finger; the mouse is 0
  Touch::Phase phase = Touch::began;  // key: began = pressed, ended = released
  Vec at = {};                        // place on the screen, which is 768 units high
  std::string name = {};              // name of the key, or the typed text
  float steps = 0;                    // notches of the wheel; above 0 scrolls towards the end of a list

  bool isFromPlayer() const { return kind == touch || kind == wheel || kind == key || kind == text; }
};

class Input {
 public:
  explicit Input(App&);
  ~Input();
  // Gives all further events of this touch to one object. All others that have got "began" get "cancelled".
  // The focus ends with the touch.
  void focus(int touch, Node&);
  void release(int touch);
  Node* holder(int touch) const;
  bool isDown(int touch) const;
  int fingers() const;  // how many are on the screen
  // The newest listener gets each key first, by its name ("back", "menu", "return", "a"). If it returns true,
  // the older listeners don't get the key.
  Task onKey(Owner&, std::function<bool(std::string_view key, bool down)>);
  // The listener gets either typed `text` or the name of a pressed `key`. A new listener replaces the old
  // one: the old one gets the key "back" and ends.
  Task onText(Owner&, std::function<void(std::string_view text, std::string_view key)>);
  // The screen areas of all objects whose middle can be touched now.
  std::vector<Rect> touchable() const;
  bool reaches(const Node&) const;  // whether a touch on its middle would reach it, or an object inside it
  bool reaches(const Node&, Vec at) const;  // the same for another point of the screen
  Ms lastTouch() const;                     // time of the last input; the current time while a finger is down
  // Call this when an object disappears under the player's finger. The next taps on the same place are
  // ignored, because they were meant for that object. This ends when the player hasn't tapped for `pause`,
  // but not before `first` is over. After 1.5 s, 0.24 s without a tap are enough. A tap elsewhere ends this
  // at once.
  void ignoreRepeats(Ms pause, Ms first = 0);

 private:
  friend class App;
  void take(const InputEvent&);
  void cancelAll();
  struct Inner;
  std::unique_ptr<Inner> inner;
};

}
