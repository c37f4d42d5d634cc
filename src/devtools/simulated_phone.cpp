/*
 * Answers the engine's requests to a phone with made-up results. Most of them go through
 * `answerLater`, which logs what the player supposedly did and calls back after a pause. An advert
 * instead runs on the stage and reports through `over` whether it was watched to the end.
 */
#include "devtools/simulated_phone.h"

namespace devtools {

using namespace engine;

// The answer never arrives inside the call itself, so callers meet the same order as with a real
// service: the request returns first and the callback follows 300 ms later.
void SimulatedPhone::answerLater(std::string action, std::function<void()> answer) {
  constexpr Ms THOUGHT = 300;
  app.log("The player " + action);
  app.stage().after(THOUGHT, std::move(answer));
}

void SimulatedPhone::loadAdvert(bool rewarded) {
  answerLater("has an advert waiting", [this, rewarded] { loaded[rewarded] = true; });
}

// A tap closes the advert early, without a reward.
void SimulatedPhone::showAdvert(bool rewarded, std::function<void(bool)> over) {
  constexpr int SECONDS = 3;
  // Showing an advert uses it up: `advertReady` is false for this kind until `loadAdvert` has
  // answered.
  loaded[rewarded] = false;
  Stage& screen = app.stage();
  Group& advert = screen.add<Group>();
  // The box is twice as wide and high as the stage and centred on it, so it reaches beyond the
  // edges.
  auto& dark = advert.add<Box>(Vec{2 * screen.width, 2 * screen.height}, Colour{0, 0, 0, 1});
  dark.place(screen.centre());
  const auto words = [rewarded](int left) {
    return std::string(rewarded ? "An advert with a reward: " : "An advert: ") + std::to_string(left);
  };
  auto& text = advert.add<Text>(words(SECONDS), TextStyle{.size = 50});
  text.place(screen.centre());
  dark.onTouch([](const Touch&) { return true; });
  dark.onTap([&advert, over](const Tap&) {
    // Without this test, a tap on an advert that is already gone would call `over` a second time.
    if (!advert.removed()) {
      advert.remove();
      over(false);
    }
    return true;
  });
  // The lambda keeps its own count in `left`. It starts at 3, shows 2, 1 and 0 at one-second
  // steps, and at 0 removes the advert and reports it as watched.
  advert.every(1000, [&advert, &text, words, over, left = SECONDS](int) mutable {
    text.set(words(--left));
    if (left) return;
    advert.remove();
    over(true);
  });
}

void SimulatedPhone::gameServices(std::function<void(const Person&)> signedIn) {
  answerLater("signs in at the game services",
              [this, signedIn = std::move(signedIn)] { signedIn({1001, "Alexandra", photo}); });
}
void SimulatedPhone::joinCommunity(std::function<void(bool)> done) {
  answerLater("joins the community", [done = std::move(done)] { done(true); });
}
void SimulatedPhone::tellFriends(std::string message, std::function<void(bool)> done) {
  answerLater("tells friends: " + message, [done = std::move(done)] { done(true); });
}
void SimulatedPhone::networkUser(std::function<void(const Person&)> found) {
  answerLater("is known on the network",
              [this, found = std::move(found)] { found({1002, "Alexandra Sokolova", photo}); });
}

}
