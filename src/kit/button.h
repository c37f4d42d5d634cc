// A button with a picture and a label. It can also be a switcher, which has a picture and a label for each of
// its two states.
#pragma once
#include "kit/press.h"
#include "kit/text.h"

namespace kit {

struct ButtonStyle {
  struct Image {
    std::string name;
    float width = 0, height = 0;  // both 0: natural size; a negative width mirrors the picture
  };
  Image image;
  std::string label;
  std::string labelFont;
  float labelSize = 22;
  Colour labelColour, labelShadowColour{0, 0, 0, 0.7f};
  float xShift = 0, yShift = 0;  // of the label
  Align labelAlign = Align::centre;
  float labelWidth = 0;  // greatest width; longer labels get smaller letters; 0: 86 % of the picture
  float widthScale = 1, heightScale = 1;
  bool isActive = true;
  bool isSwitcher = false;  // each press turns it on or off
  bool isOn = false;        // initial state of a switcher
  Image imageOn = {};       // replaces `image` while a switcher is on
  std::string labelOn = {};
  float hue = 0;
  float xScalePress = 0.15f, yScalePress = 0.1f;
  // Time after a tap in which more taps are ignored; 0 for buttons that are tapped many times, such as plus.
  Ms tapPause = 2000;
};

// The origin is the centre of the picture. A press resets the button's scale to 1, so scale the picture
// instead, or a group around the button.
class Button : public Group {
 public:
  Button(Parent, Context&, ButtonStyle, std::function<void()> listener = {});

  std::function<void()> listener;  // called 100 ms after a tap, when the animation has ended

  void setActive(bool);  // an inactive button is dim and ignores taps
  void setLocked(bool);  // ignores taps, looks as before
  void setGrey(bool);    // looks disabled, but still works
  bool active() const { return isActive; }
  bool on() const { return isOn; }
  void setOn(bool on);  // does nothing if the button isn't a switcher

  engine::Picture* image = nullptr;  // callers may change its look
  Label* label = nullptr;
  Vec size() const { return extent; }
  bool hit(Vec) const override;  // small buttons also react to taps beside the picture

 private:
  void tapped();
  void showState();
  Context& context;
  const ButtonStyle style;
  engine::Picture* imageOn = nullptr;
  Label* labelOn = nullptr;
  Vec extent;
  bool isActive = true, isLocked = false, isWaiting = false, isPressed = false, isOn = false;
};

// The standard buttons of windows: a label on a coloured plate.
enum class ButtonColour { green, orange, blue, red, grey };
enum class ButtonSize { normal, small, wide };  // 240 × 79, 180 × 60, 320 × 79 units
ButtonStyle plateButton(std::string label, ButtonColour = ButtonColour::green,
                        ButtonSize = ButtonSize::normal);

// A plain button for developer tools, twice as wide as high.
class DebugButton : public Group {
 public:
  DebugButton(Parent, Context&, std::string label, float size, std::function<void()> listener = {});
};

}
