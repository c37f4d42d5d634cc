// Opens windows by itself when the player comes home: news, rewards, questions and offers.
#pragma once
#include <cstddef>
#include <functional>

#include "base/open_base.h"
#include "base/scene/site.h"

namespace base {

// Opens windows with rewards and questions, one after the other. `over` is called after the last one.
void greetWithNews(Site&, std::function<void()> over = {}, std::size_t next = 0);
// Opens the lobby if `entry` asks for it, else at most one offer.
void greetWithOffer(Site&, const OpenBase& entry, bool hasSeenLesson);

}
