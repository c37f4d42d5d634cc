// An editor for the distance between a gun and its tractor, or between a wagon and its locomotive.
#pragma once
#include "devtools/editor_page.h"
#include "devtools/saver.h"

namespace devtools {

struct OpenTowEditor {};

class TowEditor : public EditorPage {
 public:
  TowEditor(engine::Parent, kit::Context&, const OpenTowEditor&);

 private:
  void rebuild();
  void save();
  Saver saver;
  engine::TextField *number, *distance;
};

}
