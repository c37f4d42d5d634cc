#pragma once

namespace base {

// The home base: app.scenes.go(base::OpenBase{}).
struct OpenBase {
  bool isFromBattle = false;  // no offers on this arrival
};

}
