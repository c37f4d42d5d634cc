// A text field for one line.
#pragma once
#include "engine/widgets.h"
#include "kit/press.h"

namespace kit {

struct InputStyle {
  std::string placeholder;
  bool isPassword = false;
  int limit = 0;  // greatest number of characters; 0: no limit
  float width = 420;
  float size = 30;  // of the letters
};

class InputBox : public Group {
 public:
  InputBox(Parent, Context&, InputStyle = {});
  // Without spaces at its ends, which phones add after a word. A password keeps them.
  std::string value() const;
  void setValue(std::string text) { field->set(std::move(text)); }
  void leadTo(InputBox& next) { field->next = *next.field; }  // see TextField::next
  void leave() { field->leave(); }                            // ends the typing; a phone hides its keyboard
  bool finish();  // calls leave(); if the field is empty, shakes it and returns false
  std::function<void()> changed, submitted;

 private:
  engine::TextField* field;
};

}
