#include "kit/window.h"

#include <algorithm>

#include "engine/widgets.h"
#include "kit/preload.h"
#include "kit/windows.h"

namespace kit {

using namespace engine;

// --- common to both kinds

Modal::Modal(Parent parent, Context& context) : Group(parent), context(context) {
  place(this->parent()->toLocal(app().stage().centre()));
}

void Modal::setTitle(std::string text, float scale) {
  if (!title) return;
  title->setText(std::move(text));
  title->scale(scale);
}

Button& Modal::addClose(Vec corner, std::string_view picture) {
  auto& button = bodyGroup->add<Button>(context, ButtonStyle{.image = {std::string(picture), 79, 80}},
                                        [this] { hide(); });
  button.place(corner);
  cross = button;
  markHarmless(button);
  backKeyPresses(context, button, [this] { hide(); });
  return button;
}

bool Modal::isHarmless(Vec onScreen) const {
  return std::ranges::any_of(harmless, [&](const Ref<const Node>& way) {
    return way && way->shown() && way->boundsOnScreen().contains(onScreen);
  });
}

constexpr Vec ANY_SCREEN{4000, 4000};  // larger than every screen

static Box& addShield(Modal& window) {
  auto& shield = window.add<Box>(ANY_SCREEN, Colour{0, 0, 0, 0});
  shield.touchWhenHidden = true;
  return shield;
}

// The window's pictures load before the next frame, which may take long.
static void blockTouchesWhileLoading(Modal& window) {
  auto& shield = addShield(window);
  blockTouches(shield);
  shield.after(0, [&shield] { shield.remove(); });
  ignoreRepeatedTaps(window.app());
}

// For windows that open by themselves. This is shorter than TIME_TO_NOTICE, because whenFree() waits until the
// player rests: hardly any tap is still on its way.
constexpr Ms DELAY_AFTER_REST = 600;

// The player may have aimed at something that was there before the window. So the window ignores taps for
// `time`. Harmless buttons often work sooner.
static void ignoreEarlyTaps(Modal& window, Ms time) {
  constexpr Ms HARMLESS_DELAY = 400;
  const Ms harmlessFrom = window.app().now() + (time < DELAY_AFTER_REST ? HARMLESS_DELAY : DELAY_AFTER_REST);
  const auto isTooEarly = [&window, harmlessFrom](const auto& finger) {
    return window.app().now() < harmlessFrom || !window.isHarmless(finger.at);
  };
  auto& shield = addShield(window);
  shield.onTouch(isTooEarly);
  shield.onTap(isTooEarly);
  shield.after(time, [&shield] { shield.remove(); });
  ignoreRepeatedTaps(window.app(), time);
}

// A late tap may still be meant for the window that has just closed.
static void ignoreLateTaps(const Modal& window) {
  constexpr Ms LATE_TAP_TIME = 300;
  auto& shield = window.parent()->add<Box>(window.frame(), Colour{0, 0, 0, 0});
  shield.place({window.x, window.y});
  shield.touchWhenHidden = true;
  blockTouches(shield);
  shield.after(LATE_TAP_TIME, [&shield] { shield.remove(); });
  ignoreRepeatedTaps(window.app());
}

// --- Window

namespace {

struct Background {
  std::string_view picture;
  Vec size, at;
};
struct WindowLook {
  WindowKind kind;
  std::string_view frame;
  Vec size;
  Background background = {};  // between the frame and the content
  float titleX = 0;
  std::string_view close = "gui/basescene/close";
};
constexpr WindowLook WINDOW_LOOKS[] = {
    {.kind = WindowKind::big,
     .frame = "gui/basescene/popup-914x711",
     .size = {914, 711},
     .background = {.picture = "gui/building/popup-bg", .size = {856, 599}, .at = {0, 32}}},
    {.kind = WindowKind::big_empty, .frame = "gui/basescene/popup-914x711", .size = {914, 711}},
    {.kind = WindowKind::small,
     .frame = "gui/basescene/popup-663x519",
     .size = {663, 519},
     .background = {.picture = "gui/basescene/popup-bg", .size = {614, 304}, .at = {0, -23}},
     .titleX = -23},
    {.kind = WindowKind::small_empty, .frame = "gui/basescene/popup-663x519", .size = {663, 519}},
    {.kind = WindowKind::notice,
     .frame = "gui/popups/popup-small",
     .size = {570, 469},
     .background = {.picture = "gui/popups/popup-small-bg", .size = {522, 252}, .at = {0, -23}}},
    {.kind = WindowKind::premium, .frame = "gui/premium/prem-popup", .size = {917, 507}},
    {.kind = WindowKind::gadgets, .frame = "gui/gadgets/gadgets-popup", .size = {910, 501}},
    {.kind = WindowKind::race, .frame = "gui/gonka/popup", .size = {912, 504}},
    {.kind = WindowKind::royal,
     .frame = "gui/royalbattle/popup",
     .size = {700, 711},
     .close = "gui/royalbattle/close"},
    {.kind = WindowKind::christmas,
     .frame = "gui/store/christmas-popup",
     .size = {700, 711},
     .close = "gui/royalbattle/close"},
    {.kind = WindowKind::special, .frame = "gui/store/spec-popup", .size = {700, 711}},
    {.kind = WindowKind::building, .frame = "gui/building/building-popup", .size = {910, 650}},
    {.kind = WindowKind::clanaward, .frame = "gui/clanwar-award/popup", .size = {658, 711}},
    {.kind = WindowKind::event, .frame = "gui/store/spec-events-popup", .size = {700, 711}},
    {.kind = WindowKind::info,
     .frame = "gui/popups/popups-info",
     .size = {570, 374},
     .background = {.picture = "gui/popups/popups-info-bottom-bg", .size = {522, 156}, .at = {2, -23}}},
};

}

// The text field in which the player types now, if it lies inside `group`.
static TextField* focusedField(Group& group) {
  for (int i = 0; i < group.count(); ++i) {
    if (auto* field = dynamic_cast<TextField*>(&group.child(i)); field && field->focused() && field->shown())
      return field;
    if (auto* inner = dynamic_cast<Group*>(&group.child(i)))
      if (TextField* field = focusedField(*inner)) return field;
  }
  return nullptr;
}

// A `clanaward` window may cover another window, because an award can arrive from the server at any time.
static bool mayCover(const WindowStyle& style) { return style.kind == WindowKind::clanaward; }

Window::Window(Parent parent, Context& context, WindowStyle windowStyle)
    : Modal(parent, context), style(std::move(windowStyle)) {
  context.windows.windowOpened(*this, mayCover(style));
  const WindowLook& look = *std::ranges::find(WINDOW_LOOKS, style.kind, &WindowLook::kind);
  frameSize = look.size;

  backdrop = &add<Picture>("popup-bg.jpg", Vec{app().stage().width, app().stage().height});
  backdrop->alpha = 0;
  backdrop->onTouch([](const Touch&) { return true; });
  backdrop->onTap([this](const Tap&) {
    // On phones, people tap beside a text field to hide the keyboard. They don't want to lose their text.
    if (TextField* field = focusedField(*bodyGroup))
      field->leave();
    else if (!style.disableAutoClose)
      hide();
    return true;
  });

  bodyGroup = &add<Group>();
  bodyGroup->alpha = 0;
  bodyGroup->scale(0.1f);
  guard[0] = bodyGroup->onTouch([](const Touch&) { return true; });
  guard[1] = bodyGroup->onTap([](const Tap&) { return true; });

  bodyGroup->add<Picture>(look.frame, look.size);
  if (const Background& background = look.background; !background.picture.empty())
    bodyGroup->add<Picture>(background.picture, background.size).place(background.at);
  title = &bodyGroup->add<Label>(style.title, TextStyle{.size = 40});
  title->place({look.titleX, 52 - look.size.y / 2});
  const bool hasNarrowTitle = look.size.x > 600 && look.size.x < 700;
  title->fit(look.size.x - (hasNarrowTitle ? 270 : 220));
  if (!style.hideCloseButton) addClose({look.size.x / 2 - 38, 39 - look.size.y / 2}, look.close);
}

void Window::show() {
  events.send(WindowEvent::showingBegan);
  context.windows.windowOpened(*this, mayCover(style));
  toFront();
  const Ms deaf = style.isSurprise ? TIME_TO_NOTICE : context.windows.isSurprise() ? DELAY_AFTER_REST : 300;
  const auto pop = [this, deaf] {
    ignoreEarlyTaps(*this, deaf);
    backdrop->to({.alpha = 1}, {300});
    bodyGroup->to({.alpha = 1}, {400});
    bodyGroup->to({.scale = 1}, {200, 100, ease::outBack}, [this] {
      events.send(WindowEvent::showingEnded);
      app().bus.send(WindowAction{WindowAction::open, this});
    });
  };
  if (bodyGroup->alpha > 0) {
    pop();
  } else {
    backdrop->alpha = FAINTEST;
    bodyGroup->scale(1);
    preloadPictures(*bodyGroup, [this, pop] {
      bodyGroup->scale(0.1f);
      pop();
    });
    blockTouchesWhileLoading(*this);
  }
}

void Window::hide() {
  if (!backdrop || backdrop->alpha < 1) return;
  events.send(WindowEvent::hidingBegan);
  backdrop->to({.alpha = 0}, {300});
  bodyGroup->to({.alpha = 0}, {200}, [this] {
    bodyGroup->scale(0.1f);
    events.send(WindowEvent::hidingEnded);
    context.windows.windowClosed(*this);
    ignoreLateTaps(*this);
    app().bus.send(WindowAction{WindowAction::close, this});
    if (style.removeOnClose) remove();
  });
}

void Window::embed() {
  context.windows.windowClosed(*this);
  if (backdrop) backdrop->remove();
  backdrop = nullptr;
  bodyGroup->stop();
  bodyGroup->alpha = 1;
  bodyGroup->scale(1);
  for (Task& task : guard) task.cancel();
}

Task Window::onWindow(std::function<void(WindowEvent)> listener) {
  return listen<WindowEvent>(events, std::move(listener));
}

// --- Popup

constexpr float SLIDE_DISTANCE = 1000;

Popup::Popup(Parent parent, Context& context, PopupStyle popupStyle)
    : Modal(parent, context), style(std::move(popupStyle)) {
  context.windows.windowOpened(*this, style.mayCover);
  if (!style.isSilent) app().bus.send(WindowAction{WindowAction::open});

  blockTouches(addShield(*this));

  slider = &add<Group>();
  slider->add<Box>(ANY_SCREEN, rgb(0x010b3f, 0.8f));
  bodyGroup = &slider->add<Group>();
  frameSize = style.frameSize;
  if (!style.frame.empty()) {
    auto& frame = bodyGroup->add<Picture>(style.frame, style.frameSize);
    frameSize = {frame.width, frame.height};
  }
  title = &bodyGroup->add<Label>(style.title, TextStyle{.size = 40, .shadowShift = {0, 2}});
  title->y = style.titleY - frameSize.y / 2;
  title->fit(frameSize.x - 190);
  if (!style.hideCloseButton) {
    auto& close = bodyGroup->add<Picture>("gui/basescene/close", Vec{79, 80});
    close.place({frameSize.x / 2 - 38, 39 - frameSize.y / 2});
    cross = close;
    markHarmless(close);
    onPress(context, close, [this] { hide(); }, Press::push);
    backKeyPresses(context, close, [this] { hide(); });
  }

  const Ms deaf = style.isSurprise ? TIME_TO_NOTICE : context.windows.isSurprise() ? DELAY_AFTER_REST : 500;
  preloadPictures(*slider, [this, deaf] {
    ignoreEarlyTaps(*this, deaf);
    slider->y = SLIDE_DISTANCE;
    slider->to({.y = 0, .alpha = 1}, {500, 0, ease::inOutCubic});
  });
  blockTouchesWhileLoading(*this);
}

void Popup::hide() {
  if (isClosing) return;
  isClosing = true;
  slider->stop();  // the popup may still be waiting to slide in
  slider->to({.y = -SLIDE_DISTANCE, .alpha = 0}, {300, 0, ease::inOutCubic}, [this] {
    // `closed` may open another window, so remove this one first.
    App& game = app();
    const bool isSilent = style.isSilent;
    const auto after = std::move(closed);
    ignoreLateTaps(*this);
    remove();
    if (!isSilent) game.bus.send(WindowAction{WindowAction::close});
    if (after) after();
  });
}

}
