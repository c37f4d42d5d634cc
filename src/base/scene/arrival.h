#pragma once
#include <cstddef>
#include <functional>

#include "base/open_base.h"
#include "base/scene/site.h"

namespace base {

// The windows that open by themselves when the player comes home, each where its moment has come. A window
// that no room owns yet stays away and keeps its moment.
// Rewards and questions, one window after the other; `over`: when the last one has been asked for.
void greetWithNews(Site&, std::function<void()> over = {}, std::size_t next = 0);
void greetWithOffer(Site&, const OpenBase& entry, bool hasSeenLesson);  // at most one

}
