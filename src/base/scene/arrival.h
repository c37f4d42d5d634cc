// Opens windows that the player hasn't asked for, at each arrival in the base: news, rewards, questions and
// offers.
#pragma once
#include <cstddef>
#include <functional>

#include "base/open_base.h"
#include "base/scene/site.h"

namespace base {

// Opens windows with rewards and questions, one after the other. `over` is called after the last one.
void greetWithNews(Site&, std::function<void()> over = {}, std::size_t next = 0);
// Opens the lobby if `entry` asks for it, else at most one offer. Then asks the server for a promo code and for
// friends' gifts.
void greetWithOffer(Site&, const OpenBase& entry, bool hasSeenLesson);

}
