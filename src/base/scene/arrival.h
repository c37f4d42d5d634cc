// Opens windows that the player hasn't asked for, at each arrival in the base: news, rewards, questions and
// offers.
#pragma once
#include <cstddef>
#include <functional>

#include "base/scene/site.h"

namespace base {

// Opens windows with rewards and questions, one after the other. `over` is called when the last one has closed.
void greetWithNews(Site&, std::function<void()> over = {}, std::size_t next = 0);
// Opens at most one offer, and none if the player comes from a battle or is busy with a lesson or a window. Then
// asks the server for a promo code and for friends' gifts.
void greetWithOffer(Site&, bool isFromBattle, bool isBusy);

}
