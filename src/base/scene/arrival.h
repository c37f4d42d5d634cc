#pragma once
#include "base/open_base.h"
#include "base/scene/site.h"

namespace base {

// The windows that open by themselves when the player comes home, each where its moment has come. A window
// that no room owns yet stays away and keeps its moment.
void greetWithNews(Site&);  // rewards and questions; several may lie above one another
void greetWithOffer(Site&, const OpenBase& entry, bool hasSeenLesson);  // at most one

}
