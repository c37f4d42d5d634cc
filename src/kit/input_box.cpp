#include "kit/input_box.h"

#include "kit/animations.h"

namespace kit {

using namespace engine;

InputBox::InputBox(Parent parent, Context& context, InputStyle style) : Group(parent) {
  auto& plate = add<Picture>("gui/kit/input", Vec{style.width, 66});
  field = &add<TextField>(Vec{style.width - 40, 54}, TextStyle{.size = style.size, .colour = rgb(0x33301f)});
  field->hint = std::move(style.placeholder);
  field->secret = style.isPassword;
  field->limit = style.limit;
  field->y = -2;
  field->onEdit([this](TextField::Event event) {
    if (event == TextField::changed && changed) changed();
    if (event == TextField::submitted && submitted) submitted();
  });
  onPress(context, plate, [this] { field->focus(); }, Press::sink, this);
  // A password begins anew at each touch, also beside the letters or if a mouse selects them.
  if (style.isPassword)
    plate.onTouch([this](const Touch& touch) {
      if (touch.phase == Touch::began && field->focused()) {
        field->leave();
        field->focus();
      }
      return true;
    });
}

std::string InputBox::value() const {
  std::string text = field->get();
  if (field->secret) return text;
  text.erase(text.find_last_not_of(' ') + 1);
  return text.erase(0, text.find_first_not_of(' '));
}

bool InputBox::finish() {
  leave();
  if (!value().empty()) return true;
  stop();
  rotation = 0;
  flutter(*this, 150, 2);
  return false;
}

}
