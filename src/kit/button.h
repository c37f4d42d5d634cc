// The kit's picture button: one or two pictures with one or two labels,
// a short press and a lock against double taps.
#pragma once
#include "kit/press.h"
#include "kit/text.h"

namespace kit {

struct ButtonStyle {
  struct Image {
    std::string name;
    float width = 0, height = 0;  // 0: natural size; a negative width shows it mirrored
  };
  Image onImg;   // shown in state "off"
  Image offImg;  // shown in state "on"
  std::string onLabel, offLabel;
  std::string labelFont;
  float labelSize = 22;
  Colour labelColor, labelShadowColor{0, 0, 0, 0.7f};
  float xShift = 0, yShift = 0;  // of the label
  Align labelAlign = Align::centre;
  float labelWidth = 0;  // a longer label is drawn smaller; 0: 86 % of the picture
  float widthScale = 1, heightScale = 1;
  bool isActive = true;
  bool isSwitcher = false;  // each press changes its state
  bool isOn = false;        // first state of a switcher
  float hue = 0;
  float xScalePress = 0.15f, yScalePress = 0.1f;
  // Time in which further taps are ignored; 0 for controls that are tapped quickly (plus, minus, tabs).
  Ms lock = 2000;
};

// The group's origin is the picture's centre. A press resets the scale to 1: to change the size, set that of
// the picture, or put the button into a group.
class Button : public Group {
 public:
  Button(Parent, Context&, ButtonStyle, std::function<void()> listener = {});

  std::function<void()> listener;  // called after each accepted press, 100 ms after the tap

  void setActive(bool);  // an inactive button is dim and ignores taps
  void setLocked(bool);  // ignores taps, looks as before
  void setGrey(bool);    // looks disabled, but still works
  bool active() const { return isActive; }
  bool on() const { return isOn; }
  void setState(bool on);  // does nothing if the button isn't a switcher

  engine::Picture* onimg = nullptr;  // the first picture; callers may change its look
  TextShadow* label = nullptr;       // the first label
  Vec size() const { return extent; }
  bool hit(Vec) const override;  // small buttons react in an area as large as a finger needs

 private:
  void tapped();
  void show();
  Context& context;
  const ButtonStyle style;
  engine::Picture* offimg = nullptr;
  TextShadow* labelOff = nullptr;
  Vec extent;
  bool isActive = true, isLocked = false, isWaiting = false, isPressed = false, isOn = false;
};

// The standard buttons of windows, from the common pictures: a label on a coloured plate.
enum class ButtonColour { green, orange, blue, red, grey };
enum class ButtonSize { normal, small, wide };  // 240 × 79, 180 × 60, 320 × 79
ButtonStyle plateButton(std::string label, ButtonColour = ButtonColour::green,
                        ButtonSize = ButtonSize::normal);

// A plain labelled button for developer controls: twice as wide as high.
class SimpleButton : public Group {
 public:
  SimpleButton(Parent, Context&, std::string name, float size, std::function<void()> listener = {});
};

}
