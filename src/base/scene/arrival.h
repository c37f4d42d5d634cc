// The windows that open without a tap when the player comes home. A window that no room has registered yet
// stays due.
#pragma once
#include <cstddef>
#include <functional>

#include "base/open_base.h"
#include "base/scene/site.h"

namespace base {

// Opens windows with rewards and questions, one after the other. `over` is called after the last one.
void greetWithNews(Site&, std::function<void()> over = {}, std::size_t next = 0);
void greetWithOffer(Site&, const OpenBase& entry, bool hasSeenLesson);  // shows at most one offer

}
