/*
 * Draws a button from up to two pictures and two labels and turns taps into calls of the listener.
 * A tap goes through tapped(), which starts a short press animation, and the listener runs only
 * when that has ended. Three flags hold taps back: `isPressed` during the animation, `isWaiting`
 * during the style's pause, and `isLocked` for as long as the owner wants. plateButton() prepares
 * a common style, and DebugButton is a plain button that shares none of this.
 */
#include "kit/button.h"

#include "kit/sounds.h"
#include "kit/windows.h"

namespace kit {

using namespace engine;

static Picture& addPicture(Group& group, const ButtonStyle::Image& from, const ButtonStyle& style) {
  auto& picture = group.add<Picture>(from.name, Vec{std::abs(from.width), from.height});
  // A negative width in the style mirrors the picture. The size must be positive when the picture
  // is made, so the sign is applied afterwards, and the constructor takes absolute values for
  // `extent`.
  picture.width *= style.widthScale * (from.width < 0 ? -1.f : 1.f);
  picture.height *= style.heightScale;
  picture.look.hue = style.hue;
  return picture;
}

Button::Button(Parent parent, Context& context, ButtonStyle buttonStyle, std::function<void()> listener)
    : Group(parent), listener(std::move(listener)), context(context), style(std::move(buttonStyle)) {
  if (!style.image.name.empty()) image = &addPicture(*this, style.image, style);
  if (!style.imageOn.name.empty()) imageOn = &addPicture(*this, style.imageOn, style);
  if (image) extent = {std::abs(image->width), std::abs(image->height)};
  const TextStyle text{.font = style.labelFont,
                       .size = style.labelSize,
                       .colour = style.labelColour,
                       .align = style.labelAlign,
                       .shadow = style.labelShadowColour,
                       .shadowShift = {0, 2}};
  const auto write = [&](const std::string& words) {
    auto& made = add<Label>(words, text);
    made.place({style.xShift, style.yShift + 1});
    // Without a width in the style, the label may fill 86% of the button.
    made.fit(style.labelWidth > 0 ? style.labelWidth : extent.x * 0.86f);
    return &made;
  };
  label = write(style.label);
  labelOn = write(style.labelOn);
  isOn = style.isSwitcher && style.isOn;
  showState();
  setActive(style.isActive);

  // A press may replace this button by a new one at the same place, perhaps with another price. The second tap
  // of a double tap mustn't press the new one.
  constexpr Ms DOUBLE_TAP = 600;
  // `isWaiting` is still set on removal only if the last accepted tap was less than `tapPause`
  // ago.
  if (style.tapPause >= DOUBLE_TAP)
    onRemove([this] {
      if (isWaiting) ignoreRepeatedTaps(app(), DOUBLE_TAP);
    });
  onTouch([this](const Touch& touch) {  // darkens the picture while a finger is down, at most 600 ms
    // If the press removes this button, the rest of a touch that has already begun is ignored, too.
    if (touch.phase == Touch::began && isPressed) app().input.focus(touch.id, *this);
    // Any phase but `moved` sets the brightness, so lifting the finger brings the picture back to
    // normal. An inactive or locked button doesn't darken.
    if (touch.phase != Touch::moved && image) {
      const bool isDown = touch.phase == Touch::began && isActive && !isLocked;
      image->to({.brightness = isDown ? -0.08f : 0.f}, {60});
      if (isDown) after(600, [this] { image->to({.brightness = 0}, {60}); });
    }
    return true;
  });
  onTap([this](const Tap&) {
    tapped();
    return true;
  });
}

bool Button::hit(Vec at) const {
  constexpr float FINGER = 56;  // least width and height of the touch area, in units of the screen
  // The scale is the height of one of the button's units on the screen. At scale 0.5, `least` is
  // 112, so a button 40 units high takes touches up to 56 units from its middle. The lower limit
  // of 0.1 prevents a division by zero while the button is shrunk flat.
  const float scale = std::max(toScreen({0, 1}).y - toScreen({}).y, 0.1f), least = FINGER / scale;
  const auto reaches = [least](float way, float size) { return std::abs(way) <= std::max(size, least) / 2; };
  return Group::hit(at) || (reaches(at.x, extent.x) && reaches(at.y, extent.y));
}

void Button::showState() {
  if (image) image->visible = !isOn;
  if (imageOn) imageOn->visible = isOn;
  label->visible = !isOn;
  labelOn->visible = isOn;
}

void Button::tapped() {
  if (!isActive || isLocked || isWaiting || isPressed) return;
  isPressed = true;
  if (style.tapPause > 0) {
    isWaiting = true;
    after(style.tapPause, [this] { isWaiting = false; });
  }
  // Ends a running animation such as pulse(), which would otherwise compete for the scale. The
  // press then ends at scale 1, whatever the scale was before.
  stop();
  const int before = context.windows.timesOpened();
  to({.xScale = 1 - style.xScalePress, .yScale = 1 - style.yScalePress}, {50}, [this, before] {
    to({.scale = 1}, {50}, [this, before] {
      isPressed = false;
      // Ignores the press if a window has opened meanwhile.
      if (context.windows.timesOpened() != before) return;
      // The state changes before the listener runs, so the listener sees the new one.
      if (style.isSwitcher) setOn(!isOn);
      if (listener) listener();
    });
  });
  context.sounds.play("button-1");
}

// Also sets `alpha`, so a fade of the button's own would be overwritten. setLocked() blocks taps,
// too, but leaves the look as it is.
void Button::setActive(bool active) {
  isActive = active;
  alpha = active ? 1 : 0.6f;
}
void Button::setLocked(bool locked) { isLocked = locked; }
void Button::setGrey(bool grey) {
  for (Picture* picture : {image, imageOn})
    if (picture) picture->look.saturation = grey ? 0 : 1;
}
// Doesn't call the listener, so the owner can set the state without causing a press.
void Button::setOn(bool on) {
  if (!style.isSwitcher) return;
  isOn = on;
  showState();
}

ButtonStyle plateButton(std::string label, ButtonColour colour, ButtonSize size) {
  // Both lists are indexed by the enum values and must keep their order. Size 1 with colour 3
  // gives "gui/kit/btn-small-red".
  constexpr std::string_view COLOURS[] = {"green", "orange", "blue", "red", "grey"};
  constexpr std::string_view SIZES[] = {"", "small-", "wide-"};
  ButtonStyle style;
  style.image.name = "gui/kit/btn-" + std::string(SIZES[int(size)]) + std::string(COLOURS[int(colour)]);
  style.label = std::move(label);
  style.labelSize = size == ButtonSize::small ? 24 : 30;
  style.yShift = -4;  // centres the label, as the plate's lower edge is thicker
  style.xScalePress = style.yScalePress = 0.08f;
  return style;
}

DebugButton::DebugButton(Parent parent, Context& context, std::string label, float size,
                         std::function<void()> listener)
    : Group(parent) {
  auto& plate = add<Box>(Vec{size * 2, size}, rgb(0x3c4632), 2);
  plate.stroke = {rgb(0xd8d2a0), 2};
  add<Label>(std::move(label), TextStyle{.size = size * 0.6f}).fit(size * 1.9f);
  // Replaces an empty function, which would throw when called.
  if (!listener) listener = [] {};
  onPress(context, *this, std::move(listener), Press::press);
}

}
