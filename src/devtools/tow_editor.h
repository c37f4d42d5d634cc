// A gun behind its tractor, or a wagon behind its locomotive, as battles show them: is the way between them
// right?
#pragma once
#include "devtools/editor_page.h"
#include "devtools/saver.h"

namespace devtools {

struct OpenTowEditor {};

class TowEditor : public EditorPage {
 public:
  TowEditor(engine::Parent, kit::Context&, const OpenTowEditor&);

 private:
  void draw();
  void save();
  Saver saver;
  engine::TextField *number, *distance;
};

}
