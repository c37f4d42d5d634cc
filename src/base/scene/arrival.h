// Opens windows that the player hasn't asked for, at each arrival in the base: news, rewards, questions and
// offers.
#pragma once
#include <cstddef>
#include <functional>

#include "base/open_base.h"
#include "base/scene/site.h"

namespace base {

// Opens windows with rewards and questions, one after the other. `over` is called when the last one has closed.
void greetWithNews(Site&, std::function<void()> over = {}, std::size_t next = 0);
// Opens the online lobby if `entry` asks for it, otherwise at most one offer. In both cases, the game then asks
// the server for a promo code and for friends' gifts.
void greetWithOffer(Site&, const OpenBase& entry, bool hasSeenLesson);

}
