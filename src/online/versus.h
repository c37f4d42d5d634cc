#pragma once
#include "kit/countdown.h"
#include "kit/loading_screen.h"
#include "online/versus_card.h"

namespace online {

// Covers the game while an opponent is searched, then shows who fights whom. It lies on the stage, so that it
// stays closed from the scene in which the search began until the battle stands.
class Versus : public kit::Group {
 public:
  Versus(kit::Parent, kit::Context&);
  // How long the search may take; `timedOut` when nobody was found.
  void wait(int seconds, std::function<void()> timedOut);
  // As soon as the player has seen that a search was on. `over`: the seconds before the battle have run out.
  void introduce(const Combatant& left, const Combatant& right, int gameType, int seconds,
                 std::function<void()> over);
  void hide();  // flies apart and is gone

 private:
  void tick(std::int64_t left);
  void closed();
  void present();
  enum class Beside : std::uint8_t { nothing, clock, prey };
  void tell(std::string_view text, Beside = Beside::nothing);  // changes the strip at the lower edge
  void setTitle(const std::string& picture, bool isFound);

  kit::Context& context;
  kit::LoadingScreen& shutter;
  kit::Group &waiting, &title, &strip;
  kit::Countdown countdown;
  engine::Task music, sway;
  std::function<void()> presentation;
  engine::Ref<kit::TextShadow> clock;  // of the running countdown
  std::int64_t timeLeft = 0;           // on it
  std::vector<VersusCard*> shields;
  kit::Group* emblem = nullptr;
  engine::Node* cover = nullptr;  // no touch gets through
  bool isReady = false, isHiding = false;
};

}
