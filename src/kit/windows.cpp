#include "kit/windows.h"

namespace kit {

engine::Group& Windows::present() const {
  if (auto* overlay = app.scenes.overlay()) return *overlay;
  if (auto* scene = app.scenes.current()) return *scene;
  return app.stage();
}

}
