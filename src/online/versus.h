// The versus screen: it covers the game while an opponent is searched for, then introduces both players.
#pragma once
#include "kit/countdown.h"
#include "kit/loading_screen.h"
#include "online/versus_card.h"

namespace online {

// It is added to the stage, not to a scene, so that it stays visible while the battle's scene is loaded.
class Versus : public kit::Group {
 public:
  Versus(kit::Parent, kit::Context&);
  // Starts the search's countdown. `timedOut` is called if it ends without an opponent.
  void wait(int seconds, std::function<void()> timedOut);
  // Shows both players and counts down the seconds to the battle, then calls `over`. If this screen has only
  // just opened, the players appear a moment later.
  void introduce(const Combatant& left, const Combatant& right, bool isHunt, int seconds,
                 std::function<void()> over);
  // Tells that the other player's device hasn't joined the battle, and for how many seconds the game waits for it.
  void waitForOpponent(int seconds);
  void hide();  // with an animation; then removes this screen

 private:
  void tick(std::int64_t left);
  void closed();
  void present();
  enum class Beside : std::uint8_t { nothing, clock, tank };
  void tell(std::string_view text, Beside = Beside::nothing);  // changes the text at the lower edge
  void setTitle(const std::string& picture, bool isFound);

  kit::Context& context;
  kit::LoadingScreen& shutter;
  kit::Group &waiting, &title, &strip;
  kit::Countdown countdown;
  engine::Task music, sway;
  std::function<void()> presentation;
  engine::Ref<kit::Label> clock;  // text of the running countdown
  std::int64_t timeLeft = 0;      // seconds left of the countdown
  std::vector<VersusCard*> shields;
  kit::Group* emblem = nullptr;
  engine::Node* cover = nullptr;  // blocks all touches
  bool isReady = false, isHiding = false, arePartners = false;
};

}
